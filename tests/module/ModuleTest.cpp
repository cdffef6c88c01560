// SPDX-License-Identifier: AGPL-3.0-or-later
// The built modules, loaded by the host program.
#include "tests/support/HostProgram.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

using namespace halcyne;

namespace
{
struct ModuleTest : testing::TestWithParam<Edition>
{
    bool isInstrument() const { return GetParam() == Edition::instrument; }
    HostProgram host { GetParam() };
};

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
    if (isInstrument())
        EXPECT_THAT (busesIn (info), ElementsAre ("audio input aux 'Sidechain' 2 off", "audio output main 'Output' 2 on", "event input main 'MIDI Input' 16 on"));
    else
        EXPECT_THAT (busesIn (info), ElementsAre ("audio input main 'Input' 2 on", "audio input aux 'Sidechain' 2 off", "audio output main 'Output' 2 on"));
}

TEST_P (ModuleTest, keepsItsStateAcrossInstances)
{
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
    ASSERT_EQ (plain.getNumSamples(), 24000);
    ASSERT_EQ (keyed.getNumSamples(), 24000);

    if (! isInstrument())
        EXPECT_GT (plain.getMagnitude (0, 24000), 0.1f);
}

#if JUCE_LINUX
TEST_P (ModuleTest, opensItsEditor)
{
    auto brightness = 1.0f;

    // A busy machine may need longer to paint it.
    for (int wait = 1000; wait <= 16000 && brightness > 0.4f; wait *= 4)
    {
        host.runWithDisplay ({ "--editor", "editor.png", "--wait", juce::String (wait) });
        const auto picture = juce::ImageFileFormat::loadFrom (host.file ("editor.png"));
        ASSERT_TRUE (picture.isValid());
        EXPECT_GE (picture.getWidth(), 600);
        brightness = picture.getPixelAt (picture.getWidth() / 2, picture.getHeight() / 2).getBrightness();
    }

    EXPECT_LT (brightness, 0.4f) << "the theme is dark";
}
#endif
