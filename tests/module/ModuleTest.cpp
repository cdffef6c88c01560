// SPDX-License-Identifier: AGPL-3.0-or-later
// The built modules, loaded by the host program.
#include "tests/support/HostProgram.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

using namespace halcyne;

namespace
{
// Each test gets a host of its own for the edition it runs with. Google Test sets the parameter
// before it builds the fixture, which is why a member initialiser may call GetParam().
struct ModuleTest : testing::TestWithParam<Edition>
{
    bool isInstrument() const { return GetParam() == Edition::instrument; }
    HostProgram host { GetParam() };
};

// Turns each bus into one line, such as "audio input aux 'Sidechain' 2 off", so that a mismatch
// can be read in the test's output. The info must hold an array under "buses", since getArray()
// gives null for other values.
std::vector<std::string> busesIn (const juce::var& info)
{
    std::vector<std::string> lines;

    for (const auto& bus : *info["buses"].getArray())
        lines.push_back ((bus["media"].toString() + " " + bus["direction"].toString() + " " + bus["type"].toString() + " '"
                          + bus["name"].toString() + "' " + bus["channels"].toString() + (bus["on"] ? " on" : " off"))
                             .toStdString());

    return lines;
}
}

// The mode word becomes the end of each test's name, so it must differ between the editions and
// hold nothing but letters, digits and underscores.
INSTANTIATE_TEST_SUITE_P (Editions, ModuleTest, testing::Values (Edition::instrument, Edition::effect),
                          [] (auto& info) { return identityOf (info.param).modeWord; });

TEST_P (ModuleTest, publishesItsIdentityAndBuses)
{
    const auto info = host.info();
    const auto plugin = info["classes"][0];
    EXPECT_EQ (plugin["name"].toString(), isInstrument() ? "Halcyne Instrument" : "Halcyne");
    EXPECT_EQ (plugin["subCategories"].toString(), isInstrument() ? "Instrument" : "Fx");
    EXPECT_EQ (plugin["vendor"].toString(), "Brontex");
    EXPECT_EQ (plugin["version"].toString(), "2.17.48");
    EXPECT_EQ (plugin["sdkVersion"].toString(), "VST 3.8.0");

    // "Bntx" and then "BxXi" or "BxXf".
    EXPECT_TRUE (plugin["id"].toString().endsWith (isInstrument() ? "426e747842785869" : "426e747842785866")) << plugin["id"].toString();

    using testing::ElementsAre;
    // ElementsAre checks order and number as well, so an extra bus or a swapped pair fails too.
    // The instrument has an event input where the effect has its main audio input, and both start
    // with the sidechain off.
    if (isInstrument())
        EXPECT_THAT (busesIn (info),
                     ElementsAre ("audio input aux 'Sidechain' 2 off",
                                  "audio output main 'Output' 2 on",
                                  "event input main 'MIDI Input' 16 on"));
    else
        EXPECT_THAT (busesIn (info),
                     ElementsAre ("audio input main 'Input' 2 on",
                                  "audio input aux 'Sidechain' 2 off",
                                  "audio output main 'Output' 2 on"));
}

TEST_P (ModuleTest, keepsItsStateAcrossInstances)
{
    // The value travels through the file "state" from one run of the host to the next, so the
    // second run can't find 0.25 unless the state was both written and read.
    host.run ({ "--set", "Output Level=0.25", "--save-state", "state" });
    const auto info = host.info ({ "--load-state", "state" });

    for (const auto& parameter : *info["parameters"].getArray())
        if (parameter["name"] == "Output Level")
            EXPECT_FLOAT_EQ (parameter["value"], 0.25f);
}

TEST_P (ModuleTest, rendersWithAndWithoutTheSidechain)
{
    host.writeSine ("in.wav", 0.5f);
    const auto plain = host.render ({ "--input", "in.wav", "--length", "0.5" });
    const auto keyed = host.render ({ "--input", "in.wav", "--length", "0.5", "--sidechain", "in.wav" });
    // Half a second at 48 kHz makes 24000 samples. A wrong length has to stop the test here,
    // because the level is then measured over exactly that range.
    ASSERT_EQ (plain.getNumSamples(), 24000);
    ASSERT_EQ (keyed.getNumSamples(), 24000);

    // The instrument has no main input and gets no notes here, so its level is not checked.
    if (! isInstrument())
        EXPECT_GT (plain.getMagnitude (0, 24000), 0.1f);
}

TEST_P (ModuleTest, takesLayersFromTheCommandLine)
{
    host.writeSine ("in.wav", 0.5f);
    host.file ("notes").replaceWithText ("0 0.25 60 100");
    // Semicolons part the layers and commas the entries within one, which gives L1 the phaser and
    // chorus, L2 the sample and vocoder, and L3 the noise. The patch names in.wav, so that file is
    // written first.
    const juce::StringArray patch { "--patch", "phaser,chorus; sample=in.wav,vocoder=1; noise" };
    EXPECT_GT (host.render ({ patch[0], patch[1], "--notes", "notes" }).getMagnitude (0, 12000), 0.01f);

    // The parameters are flattened to one text so that a name can be looked for as a substring.
    // The space after "L2 Sample " and its like keeps a longer word from matching.
    const auto names = juce::JSON::toString (host.info (patch)["parameters"]);

    for (const auto* name : { "L1 Phaser Mix", "L1 Chorus Mix", "L2 Sample ", "L2 Vocoder Mix", "L3 Noise " })
        EXPECT_TRUE (names.contains (name)) << name;

    // The patch doesn't ask for a synth in layer 1, yet the instrument has one there and the
    // effect does not.
    EXPECT_EQ (names.contains ("L1 Synth "), isInstrument());
    EXPECT_FALSE (names.contains ("(unused)"));
}

TEST (HostProgram, rendersAllOfAFileAtItsPitch)
{
    HostProgram host (Edition::effect);
    host.writeSine ("in.wav", 0.5f, 22050);

    // Without a rate option the render keeps the file's 22050 Hz, and with one it has to resample.
    // Passing the samples on unchanged at 44100 Hz would give half the expected number.
    for (const auto& [options, rate] : { std::pair (juce::StringArray { "--input", "in.wav" }, 22050),
                                         std::pair (juce::StringArray { "--input", "in.wav", "--rate", "44100" }, 44100) })
    {
        const auto audio = host.render (options);
        int numCycles = 0;

        // Counts the steps from below zero to zero or above, one for each cycle of a sine. It
        // starts at 1 because each sample is compared with the one before it.
        for (int i = 1; i < audio.getNumSamples(); ++i)
            numCycles += audio.getSample (0, i - 1) < 0.0f && audio.getSample (0, i) >= 0.0f ? 1 : 0;

        // Both renders last one second, so the number of samples is close to the rate and the
        // number of cycles is the pitch in hertz.
        EXPECT_NEAR (audio.getNumSamples(), rate, 2);
        EXPECT_NEAR (numCycles, 440, 4);
    }
}

#if JUCE_LINUX
TEST (HostProgram, opensTheEditorAtItsOwnSizeOrAtTheOneAskedFor)
{
    HostProgram host (Edition::effect);
    // Opens the editor in a fresh run and reads the size back from the picture that it leaves. The
    // text is x, y, width and height, hence the two zeros in front.
    const auto sizeWith = [&] (const juce::StringArray& options) {
        juce::StringArray all { "--editor", "editor.png" };
        all.addArray (options);
        host.runWithDisplay (all);
        return juce::ImageFileFormat::loadFrom (host.file ("editor.png")).getBounds().toString();
    };

    // This run has to come first, since it writes the state from which the next one takes its size
    // without being given "--size".
    EXPECT_EQ (sizeWith ({ "--size", "1000x700", "--save-state", "state" }), "0 0 1000 700");
    EXPECT_EQ (sizeWith ({ "--load-state", "state" }), "0 0 1000 700");
}

TEST_P (ModuleTest, opensItsEditor)
{
    // Starts bright so that the loop is entered at least once.
    auto brightness = 1.0f;

    // A busy machine may need longer to paint it.
    for (int wait = 1000; wait <= 16000 && brightness > 0.4f; wait *= 4)
    {
        host.runWithDisplay ({ "--editor", "editor.png", "--wait", juce::String (wait) });
        const auto picture = juce::ImageFileFormat::loadFrom (host.file ("editor.png"));
        // An image that failed to load has no size and no pixel to look at, so the test must end
        // here.
        ASSERT_TRUE (picture.isValid());
        EXPECT_GE (picture.getWidth(), 600);
        // One pixel in the middle stands for the whole window. If it is still bright after the
        // longest wait, the check below the loop fails.
        brightness = picture.getPixelAt (picture.getWidth() / 2, picture.getHeight() / 2).getBrightness();
    }

    EXPECT_LT (brightness, 0.4f) << "the theme is dark";
}
#endif
