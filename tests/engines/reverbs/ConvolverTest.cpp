// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/reverbs/convolver/ConvolveTransformer.h"
#include "engines/reverbs/convolver/ResponseFiles.h"
#include "engines/reverbs/convolver/ResponseFitting.h"
#include "plugin/panels/PanelFiles.h"
#include "plugin/panels/TransformerPanel.h"
#include "plugin/panels/TransformerVisualiserPanel.h"
#include "tests/support/AudioFileOnDisk.h"
#include "tests/support/Children.h"
#include "tests/support/EngineRunner.h"
#include "tests/support/MessageLoop.h"
#include "tests/support/Mouse.h"
#include "tests/support/Pictures.h"
#include "tests/support/PlayingProcessor.h"
#include "tests/support/WrittenMemory.h"
#include "theme/DesignSystem.h"

#include <gtest/gtest.h>

using namespace halcyne;
using signals::Signal;

namespace
{
// Long enough, at the rates used here, to be played by the convolver's three parts with their
// higher latency instead of the short form with 256 samples.
constexpr int longLength = 270000;

/** Noise that falls by so many dB over its length. */
Signal makeRoom (int length, float decibels = 30.0f)
{
    auto room = signals::noise (length);

    // 0.115 is about ln (10) / 20, which turns decibels into an exponent: 30 dB end at exp (-3.45)
    // = 0.032.
    for (int i = 0; i < length; ++i)
        room.applyGain (i, 1, std::exp (-0.115f * decibels * (float) i / (float) length));

    return room;
}

// Puts a click of 0.5 on both channels at each place and ends right after the last one, so the
// last place also sets the length. It needs at least one place.
Signal makeClicks (std::initializer_list<int> places)
{
    auto clicks = signals::silence (std::max (places) + 1);

    for (int place : places)
        for (int channel : { 0, 1 })
            clicks.setSample (channel, place, 0.5f);

    return clicks;
}

// The part has to lie within the signal, since growing the buffer would not fill the added
// samples.
Signal partOf (const Signal& signal, int start, int length)
{
    auto part = signals::from (signal, start);
    part.setSize (2, length, true);
    return part;
}

int placeOfPeak (const Signal& signal)
{
    const float* left = signal.getReadPointer (0);
    // Compares signed values in the left channel, and takes the first of equal peaks.
    return (int) (std::max_element (left, left + signal.getNumSamples()) - left);
}

struct Convolver : EngineRunner
{
    explicit Convolver (double sampleRate = 48000.0, int size = 512) : EngineRunner ("convolve", sampleRate, size) {}

    void load (const Signal& response, double sampleRate = 48000.0)
    {
        // The file exists until the end of this statement, so it has to be read within the call. A
        // failed assertion leaves load() but not the test that called it.
        ASSERT_TRUE ((*this)->loadImpulseResponse (AudioFileOnDisk ("Room.wav", response, sampleRate).file));
    }

    /** What a click makes of it, without the latency. */
    Signal respond (int length)
    {
        // The impulse is longer by the latency, so that as many samples as were asked for remain
        // once it is cut off. The latency is read each time because it depends on the response.
        const int latency = engine->getLatencySamples();
        return signals::from (process (signals::impulse (length + latency)), latency);
    }

    ConvolveTransformer* operator->() { return &as<ConvolveTransformer>(); }
};

ConvolveTransformer& convolverOf (const PlayingProcessor& processor)
{
    return dynamic_cast<ConvolveTransformer&> (*processor->getEngine (0, 0));
}

int shapedLength (const ConvolveTransformer& engine)
{
    return engine.getResponse()->processedEnvelope.length;
}
} // namespace

// Without a response the input comes through at 0.125, still 256 samples late, and there is
// nothing to save.
TEST (Convolver, passesAnEighthOfItsInputWithoutAResponse)
{
    Convolver convolver (96000.0);
    auto expected = signals::impulse (1000);
    expected.applyGain (0.125f);

    EXPECT_EQ (convolver->getLatencySamples(), 256);
    EXPECT_LT (signals::difference (convolver.respond (1000), expected), 1.0e-6f);
    EXPECT_EQ (juce::JSON::toString (convolver->getCustomState(), true), "{}");
}

TEST (Convolver, equalsDirectConvolutionAlsoAfterAReset)
{
    constexpr int length = 90000;
    const auto room = makeRoom (70000, 6.0f), input = signals::noise (length);
    // Blocks of 61 samples never line up with a power of two, so the engine has to collect its
    // input across calls.
    Convolver convolver (48000.0, 61);
    convolver.load (room);
    // The reference uses the response as the engine holds it after reading the file, not the noise
    // that was written.
    const auto& response = convolver->getResponse()->original->audio;
    // One gain serves both channels and is set by the louder, so the balance between them is kept.
    const double gain = 0.125 / std::sqrt (std::max (energyOf (response, 0), energyOf (response, 1)));

    // The second pass gets the same input after a reset and must match the same sums, which it
    // would not if any of the first were still ringing.
    for (int pass = 0; pass < 2; ++pass)
    {
        const auto output = signals::from (convolver.process (input), 256);

        for (int channel : { 0, 1 })
        {
            const float *x = input.getReadPointer (channel), *h = response.getReadPointer (channel);

            // Summing for each output sample would take far too long, so one in 499 is checked.
            for (int i = 0; i < output.getNumSamples(); i += 499)
            {
                double sum = 0.0;

                for (int k = 0; k <= std::min (i, response.getNumSamples() - 1); ++k)
                    sum += h[k] * x[i - k];

                ASSERT_NEAR (output.getSample (channel, i), gain * sum, 2.0e-5) << i << " in pass " << pass;
            }
        }

        convolver->reset();
    }
}

TEST (Convolver, linesTheThreePartsOfALongResponseUpInTimeAndLevel)
{
    for (const auto& [rate, latency] : { std::pair { 44100, 1041 }, { 48000, 1040 }, { 96000, 1032 } })
    {
        // In each part, and on both seams.
        const auto places = { 100, rate / 5 - 1, rate / 2 + 1, rate, 2 * rate + 3, longLength };
        // The latency of a long response depends on the rate, and respond() takes it off; the
        // places can then be compared directly.
        Convolver convolver (rate, 61);
        convolver.load (makeClicks (places), rate);
        ASSERT_EQ (convolver->getLatencySamples(), latency);
        const auto response = convolver.respond (longLength + 100);

        for (int place : places)
        {
            // A click may be smeared over some samples on its way. Its sum gives its level and its
            // moment its centre, which is 0 when it lands where it should.
            const auto around = partOf (response, place - 100, 200);
            double sum = 0.0, moment = 0.0;

            for (int i = 0; i < around.getNumSamples(); ++i)
            {
                sum += around.getSample (0, i);
                moment += (i - 100) * around.getSample (0, i);
            }

            // Six clicks of 0.5 on two channels have an energy of 3, and 0.5 / sqrt (3) = 0.289 is
            // the level at 48 kHz. At 96 kHz it is lower by the root of two.
            EXPECT_NEAR (sum, std::sqrt (48000.0 / 12.0 / rate), 0.01) << place << " at " << rate;
            EXPECT_NEAR (moment / sum, 0.0, 1.0) << place << " at " << rate;
        }
    }
}

TEST (Convolver, playsALongResponseTheSameInUnevenBlocksAndForgetsItInNoTime)
{
    const auto room = makeRoom (longLength), input = signals::noise (70000);
    Convolver even (48000.0, 256), uneven (48000.0, 7);
    even.load (room);
    uneven.load (room);
    // Fills the uneven convolver with sound, at an odd place within its blocks, so that the reset
    // has something to forget.
    uneven.process (signals::noise (150001));

    // The limit of 262144 is far below the size of the long response's buffers, so a reset may not
    // simply clear them. A second reset right after it must do no harm.
    EXPECT_LT (measureWrittenMemory ([&] { uneven->reset(); }), 1u << 18);
    uneven->reset();

    for (auto* convolver : { &even, &uneven })
        convolver->set ("feedback", 30.0f);

    EXPECT_LT (signals::difference (uneven.process (input), even.process (input)), 1.0e-5f);
}

TEST (Convolver, feedsBack256SamplesLaterWithoutRunningAwayOrHowling)
{
    Convolver convolver (48000.0, 100);
    convolver.set ("feedback", 80.0f);
    // The click comes out at 0.125, goes back in at 0.8 after 256 samples and needs the latency of
    // 256 again. That puts it at 512, with 0.125 * 0.8 * 0.125 = 0.0125.
    EXPECT_NEAR (convolver.respond (1000).getSample (0, 512), 0.125f * 0.8f * 0.125f, 1.0e-6f);

    // A sine as the response delays the same sine by a quarter period. With the 3.75 periods that
    // fit in 512 samples this makes four whole ones, so each round adds to the last.
    const double resonance = 3.75 * 48000.0 / 512.0; // comes back in step, with a gain of 2.8
    convolver.load (signals::sine (resonance, 48000.0, 1024));
    convolver.set ("feedback", 95.0f);
    // A loop gain of 2.8 * 0.95 would grow without end, so a bounded peak shows that something
    // holds it; the silence afterwards shows that it also dies down.
    EXPECT_NEAR (signals::peak (convolver.process (signals::sine (resonance, 48000.0, 50000))), 2.6f, 0.2f);
    EXPECT_LT (signals::peak (signals::from (convolver.process (signals::silence (100000)), 90000)), 0.1f);
}

TEST (Convolver, changesItsResponseWithoutAClick)
{
    Convolver convolver;
    const auto tone = signals::sine (110.0, 48000.0, 60000);
    Signal output (2, tone.getNumSamples());

    // Each response puts its second click elsewhere, at 6000, 8857 and 11714, so every load really
    // changes the sound. The parts are joined and measured as one, which includes the moments of
    // the change.
    for (int start : { 0, 20000, 40000 })
    {
        convolver.load (makeClicks ({ 0, 6000 + start / 7 }));
        const auto part = convolver.process (partOf (tone, start, 20000));
        output.copyFrom (0, start, part, 0, 0, 20000);
        output.copyFrom (1, start, part, 1, 0, 20000);
    }

    EXPECT_LT (signals::sharpestBend (signals::from (output, 10000)), 1.0e-4f);
}

TEST (Convolver, keepsThePreDelayButNotTheSilenceBeforeAShortResponse)
{
    // 500 ms are 24000 samples. The short response loses the 300 samples before its first click,
    // the long one keeps them. The short level is 0.125 * 0.5 / sqrt (0.5) = 0.0884; the long one
    // divides 0.5 by the root of the energy of both channels, which is 1.
    for (const auto& [last, onset, level] : { std::tuple { 2000, 24000, 0.0884f }, { longLength, 24300, 0.5f } })
    {
        Convolver convolver;
        convolver.load (makeClicks ({ 300, last }));
        convolver.set ("pre", 500.0f);
        // A knob alone reshapes the response later, from a timer; preparing does it at once.
        convolver->prepare (48000.0, 512);
        const auto response = convolver.respond (25000);
        EXPECT_NEAR (placeOfPeak (response), onset, 1);
        EXPECT_NEAR (signals::peak (response), level, 0.001f); // with all its treble
    }
}

TEST (Convolver, keepsTheDirectSoundOfAStretchedResponse)
{
    for (const auto& [length, reverse] : { std::pair { 1500, 0.0f }, { 10000, 0.0f }, { 10000, 1.0f }, { 86000, 1.0f } })
        for (float stretch : { 98.0f, 102.0f, 300.0f })
        {
            auto cabinet = makeClicks ({ 0, length });
            // The second click is left at 0.01, so nearly all the energy is in the first and the
            // level should stay at 0.125 whatever the stretch does to the distance between them.
            cabinet.applyGain (length, 1, 0.02f);

            Convolver convolver;
            convolver.load (cabinet);
            convolver.set ("stretch", stretch);
            convolver.set ("reverse", reverse);
            convolver.set ("pre", 100.0f); // which turns none of them into a long one
            convolver->prepare (48000.0, 512);
            // Reversed, the loud click comes last, up to three lengths and the pre-delay into the
            // response, so four lengths are needed to hear it.
            EXPECT_NEAR (signals::peak (convolver.respond (4 * length)), 0.125f, 0.0005f) << stretch << " of " << length;
        }
}

TEST (Convolver, keepsItsLevelWhenAKnobMakesItLongOrShort)
{
    // 260000 samples stretched to 110 % become 286000 and go from short to long; 270000 at 90 %
    // become 243000 and go back to short. The changed latency proves the switch.
    for (const auto& [length, knob, value] : { std::tuple { 260000, "stretch", 110.0f }, { longLength, "size", 90.0f } })
    {
        Convolver convolver;
        convolver.load (makeClicks ({ 300, length }));
        // 6000 samples hold the first click and not the second, so the spectrum at 100 Hz shows
        // the level of one click alone.
        const auto level = [&] { return signals::magnitudeInDecibels (convolver.respond (6000), 100.0, 48000.0); };
        const int latency = convolver->getLatencySamples();
        const double before = level();

        convolver.set (knob, value);
        convolver->prepare (48000.0, 512);
        EXPECT_NE (convolver->getLatencySamples(), latency);
        EXPECT_NEAR (level(), before, 1.7) << knob; // before SIZE comes a low-pass, which takes some of a click's energy
    }
}

TEST (Convolver, playsARoomAsLoudlyFromAFileOfAnyRateAtAnyRate)
{
    // The response is a tenth of a second of a 1 kHz tone, whatever the file's rate. It has more
    // samples at a higher rate, and more energy in their sum, which the level must not follow.
    const auto levelAt = [] (double fileRate, double hostRate) {
        Convolver convolver (hostRate);
        convolver.load (signals::sine (1000.0, fileRate, (int) (0.1 * fileRate), 0.5f), fileRate);
        return signals::magnitudeInDecibels (convolver.respond ((int) (0.2 * hostRate)), 1000.0, hostRate);
    };

    const double expected = levelAt (48000.0, 48000.0);

    for (double rate : { 44100.0, 96000.0, 192000.0 })
    {
        EXPECT_NEAR (levelAt (rate, 48000.0), expected, 0.1) << rate;
        EXPECT_NEAR (levelAt (48000.0, rate), expected, 0.1) << rate;
        EXPECT_NEAR (levelAt (rate, rate), expected, 0.1) << rate;
    }
}

TEST (Convolver, reportsATailAsLongAsItsResponse)
{
    Convolver convolver (8000.0);
    // Ten seconds are reported while there is no response.
    EXPECT_EQ (convolver->getTailLengthSeconds(), 10.0);
    convolver.load (makeClicks ({ 0, 25 * 8000 }), 8000.0);
    EXPECT_NEAR (convolver->getTailLengthSeconds(), 25.0, 0.01);
}

TEST (Convolver, followsItsKnobsInABounceWithoutTheTimer)
{
    PlayingProcessor processor;
    processor.setEngines (0, { "convolve" });
    auto& engine = convolverOf (processor);
    ASSERT_TRUE (engine.loadImpulseResponse (AudioFileOnDisk ("Hall.wav", makeClicks ({ 0, 9999 }), 48000.0).file));
    // Offline, the blocks must pick the knobs up themselves; no message loop runs here that could
    // fire the timer.
    processor->setNonRealtime (true);

    processor.setEngineParameter (0, 0, "size", 50.0f);
    processor.play();
    // The first change is taken up within one block: half of 10000 samples.
    EXPECT_NEAR (shapedLength (engine), 5000, 1);

    processor.setEngineParameter (0, 0, "size", 150.0f);
    int numSamples = 0;

    // The next change waits until 12000 samples have been played, a quarter of a second at 48 kHz.
    // The limit of 48000 ends the loop if the change never comes.
    for (; numSamples < 48000 && shapedLength (engine) < 14000; numSamples += processor.blockSize)
        processor.play();

    EXPECT_NEAR (numSamples, 12000, 2 * processor.blockSize);
}

TEST (Convolver, hasItsModulationBackABlockAfterALoad)
{
    PlayingProcessor processor;
    processor.setEngines (0, { "convolve" });
    auto& engine = convolverOf (processor);
    auto& modulation = processor->getModulation();
    // The bindings of the macros come after those of two other kinds of modulator.
    constexpr int firstMacro = 2 * numModulatorsOfAKind;
    processor.set (modulation.getBinding (firstMacro).allocation.start, 1.0f);
    modulation.addRoute ({ .sourceKind = ModulationKind::macro, .targetSlot = processor.slotOf (0, 0, "pre"), .depth = 0.5f });

    // Modulation reaches the engine with a block, so one has to be played before the value can be
    // read.
    processor.play();
    const float before = engine.getParameter ("pre");
    ASSERT_GT (before, 100.0f);

    // A load puts the knobs back to their defaults, and the route has to be applied again by the
    // very next block.
    ASSERT_TRUE (engine.loadImpulseResponse (AudioFileOnDisk ("Hall.wav", makeClicks ({ 0, 9999 }), 48000.0).file));
    processor.play();
    EXPECT_EQ (engine.getParameter ("pre"), before);
}

TEST (Convolver, trimsAResponseOnceWhateverItsFormat)
{
    for (const auto* name : { "Room.wav", "Room.aiff", "Room.flac", "Room.ogg" })
    {
        Convolver loaded, reopened;
        ASSERT_TRUE (loaded->loadImpulseResponse (AudioFileOnDisk (name, makeRoom (20000, 100.0f), 44100.0).file)) << name;
        const int length = shapedLength (loaded.as<ConvolveTransformer>());
        // The noise falls by 100 dB over 20000 samples and is cut about halfway, 50 dB down.
        EXPECT_NEAR (length, 10000, 300) << name;

        // The state goes through text and back, as it does in a saved patch.
        const auto state = juce::JSON::parse (juce::JSON::toString (loaded->getCustomState()));
        reopened->setCustomState (state);
        EXPECT_EQ (shapedLength (reopened.as<ConvolveTransformer>()), length) << name;

        // The mark says that the stored audio has been trimmed already. Without it the response is
        // trimmed a second time and gets shorter, and the mark stays away when the state is read
        // again.
        state.getDynamicObject()->removeProperty ("irTrimmed");
        reopened->setCustomState (state);
        EXPECT_LT (shapedLength (reopened.as<ConvolveTransformer>()), length) << name;
        EXPECT_FALSE (reopened->getCustomState().hasProperty ("irTrimmed"));
    }
}

TEST (Convolver, reshapesOnceItsKnobsRest)
{
    Convolver convolver;
    convolver.load (makeRoom (8000));
    const int length = shapedLength (convolver.as<ConvolveTransformer>());
    convolver.set ("size", 200.0f);
    convolver.set ("seed", 3.0f);
    // The knobs have been set but no message loop has run, so the old shape is still there.
    // comesTrue() then waits for the timer to bring the new one.
    EXPECT_EQ (shapedLength (convolver.as<ConvolveTransformer>()), length);

    EXPECT_TRUE (comesTrue ([&] { return shapedLength (convolver.as<ConvolveTransformer>()) != length; }));
    EXPECT_EQ (shapedLength (convolver.as<ConvolveTransformer>()), 2 * length);
}

TEST (Convolver, soundsTheSameAtOnceWhenReopenedAtAnotherRate)
{
    Convolver first (44100.0);
    first.set ("tilt", -6.0f); // a load takes it back
    auto clicks = makeClicks ({ 0, 700, 5000 });
    // The right channel loses its middle click, so swapped or mixed channels would show in the
    // spectra.
    clicks.clear (1, 700, 1);
    first.load (clicks, 44100.0);
    EXPECT_EQ (first->getParameter ("tilt"), 0.0f);
    const auto state = juce::JSON::parse (juce::JSON::toString (first->getCustomState()));

    const auto reopen = [&] (double rate) {
        Convolver convolver (rate);
        // These are set before the state comes in. The state must not take them back as a load
        // would, and no prepare() follows, so the response has to be shaped at once.
        convolver.set ("pre", 100.0f);
        convolver.set ("tilt", -6.0f);
        convolver->setCustomState (state);
        // The stored audio must come out unchanged, not resampled to the new rate and encoded
        // again.
        EXPECT_EQ (convolver->getCustomState()["irAudio"], state["irAudio"]);
        return convolver.respond ((int) (0.25 * rate));
    };

    const auto expected = reopen (44100.0);

    for (double rate : { 32000.0, 48000.0, 96000.0 })
    {
        const auto response = reopen (rate);
        // The pre-delay puts the first click at 0.1 s. The next follows 16 ms later, so the first
        // 0.11 s hold just the one.
        EXPECT_NEAR (placeOfPeak (partOf (response, 0, (int) (0.11 * rate))), 0.1 * rate, 1.0);

        for (int channel : { 0, 1 })
            for (double frequency : { 100.0, 1003.0, 12000.0 })
                EXPECT_NEAR (signals::magnitudeAt (response, frequency, rate, channel),
                             signals::magnitudeAt (expected, frequency, 44100.0, channel),
                             0.002)
                    << rate << " " << channel;
    }
}

TEST (Convolver, comesBackShapedAfterAnUndo)
{
    PlayingProcessor processor;
    processor.setEngines (0, { "convolve" });
    ASSERT_TRUE (convolverOf (processor).loadImpulseResponse (AudioFileOnDisk ("Hall.wav", makeClicks ({ 0, 9999 }), 48000.0).file));
    const auto stored = convolverOf (processor).getResponse()->stored;
    // The knob is turned before the undo state is taken, so the undo has to bring back both the
    // response and its shaping.
    processor.setEngineParameter (0, 0, "size", 50.0f);
    processor->pushUndoState();
    processor.setEngines (0, {});

    ASSERT_TRUE (processor->undo());
    // The engine is looked up again, since the one from before was removed from the patch.
    EXPECT_NEAR (shapedLength (convolverOf (processor)), 5000, 1);
    EXPECT_EQ (convolverOf (processor).getResponse()->stored, stored);
}

TEST (Convolver, keepsItsResponseWhenAFileOrAStateIsDamaged)
{
    Convolver convolver;
    const AudioFileOnDisk hall ("Hall.Large.wav", makeRoom (2000), 48000.0);
    ASSERT_TRUE (convolver->loadImpulseResponse (hall.file));
    convolver.set ("tilt", 3.0f);
    const auto before = convolver->getResponse();
    EXPECT_EQ (before->irDisplayName, "Hall.Large");

    // 601000 samples at 1 kHz last just over ten minutes, which is too long; the other file has no
    // samples at all.
    const AudioFileOnDisk endless ("Endless.flac", signals::silence (601000), 1000.0), empty ("Empty.wav", Signal (2, 0), 48000.0);
    const auto text = hall.folder.getChildFile ("Text.wav");
    text.replaceWithText ("RIFF and nothing else");

    // Each of these must be refused: too long, empty, not audio in spite of its name, and a
    // folder.
    for (const auto& file : { endless.file, empty.file, text, hall.folder })
        EXPECT_FALSE (convolver->loadImpulseResponse (file)) << file.getFileName();

    const auto damaged = juce::JSON::parse (
        R"({ "irAudio": "AAAA", "lastIRDir": "gone", "neuralGenerated": true, "neuralSeed": 7, "neuralDepth": 12 })");
    convolver->setCustomState (damaged);
    const auto after = convolver->getResponse();
    // Audio and folder that cannot be used leave the old ones in place, while the entries that can
    // be read are taken over, so the name now comes from the seed.
    EXPECT_EQ (after->processed, before->processed);
    EXPECT_EQ (after->lastIRDir, hall.folder);
    EXPECT_EQ (after->irDisplayName, "Neural [7]");
    EXPECT_EQ ((int) convolver->getCustomState()["neuralDepth"], 12);
    EXPECT_EQ (convolver->getParameter ("tilt"), 3.0f);

    Convolver reopened;
    // An engine with nothing to fall back on hands the damaged state out again as it came, so
    // saving the patch does not lose it.
    reopened->setCustomState (damaged);
    EXPECT_EQ (juce::JSON::toString (reopened->getCustomState()), juce::JSON::toString (damaged)) << "there may only be no memory for it";
}

TEST (Convolver, savesWhatItPlaysWithoutClipping)
{
    Convolver convolver;
    const AudioFileOnDisk target ("Saved.wav", makeRoom (50000), 48000.0);
    EXPECT_FALSE (convolver->saveImpulseResponse (target.file));

    const auto clicks = makeClicks ({ 0, 3000 });
    // The file keeps the response's own rate of 44.1 kHz and its length, though the engine runs at
    // 48 kHz.
    convolver.load (clicks, 44100.0);
    ASSERT_TRUE (convolver->saveImpulseResponse (target.file));
    EXPECT_EQ (readImpulseResponse (target.file)->sampleRate, 44100.0);
    ASSERT_EQ (readImpulseResponse (target.file)->length(), clicks.getNumSamples());
    EXPECT_LT (signals::difference (readImpulseResponse (target.file)->audio, clicks), 1.0e-6f);

    convolver.set ("tilt", 24.0f);
    // Nothing has reshaped the response since the tilt was set, so saving must first bring it up
    // to date.
    ASSERT_TRUE (convolver->saveImpulseResponse (target.file));
    auto expected = convolver->getResponse()->processed->audio;
    ASSERT_GT (signals::peak (expected), 2.0f);
    // A peak above 1 is scaled down to 1 as a whole, which keeps the shape; the quieter clicks
    // above were saved as they were.
    expected.applyGain (1.0f / signals::peak (expected));
    EXPECT_LT (signals::difference (readImpulseResponse (target.file)->audio, expected), 1.0e-6f);
    EXPECT_FALSE (convolver->saveImpulseResponse (target.file.getChildFile ("Below.wav")));
}

TEST (ConvolverShaping, movesAClickAndSetsTheLength)
{
    struct Case
    {
        Shaping shaping;
        int length, place, tolerance = 1;
    };

    auto response = signals::silence (40001);
    response.setSample (0, 10000, 1.0f);

    // The click sits a quarter of the way in. An offset of 0.1 takes 4000 samples off its front,
    // and reversed it lands at 36000 - 6000. A warp of 1 takes the root of its place, 0.25 to 0.5,
    // and -1 the square, 0.0625 or sample 2500. The pre-delay of a second adds 8000 samples to
    // both numbers. Stretching smears the click, hence the wider tolerances.
    for (const auto& [shaping, length, place, tolerance] : std::vector<Case> {
             { {}, 40001, 10000 },
             { { .offset = 0.1f }, 36001, 6000 },
             { { .offset = 1.0f, .size = 0.01f, .stretch = 4.0f, .warp = 1.0f, .decay = 0.0f }, 1, 0 },
             { { .offset = 0.1f, .reverse = true }, 36001, 30000 },
             { { .size = 0.5f }, 20000, 5000 },
             { { .stretch = 2.0f }, 80002, 20000, 1400 },
             { { .warp = 1.0f }, 40001, 20000 },
             { { .warp = -1.0f }, 40001, 2500 },
             { { .decay = 0.5f }, 26696, 10000 },
             { { .decay = 0.0f }, 3684, 0 },
             { { .size = 2.0f, .preDelayMilliseconds = 1000.0f }, 88002, 28000 },
             { { .size = 2.0f, .stretch = 4.0f, .warp = -1.0f }, 240000, 20000, 2500 }, // cut at 30 s
         })
    {
        const auto shaped = shapeImpulseResponse ({ response, 8000.0 }, shaping);
        EXPECT_EQ (shaped.length(), length);
        EXPECT_NEAR (placeOfPeak (shaped.audio), place, tolerance) << length;
        EXPECT_TRUE (signals::isFinite (shaped.audio));
    }
}

TEST (ConvolverShaping, foldsNothingDownWhereItReadsFaster)
{
    // A size of 0.32 reads 3.1 times as fast, so 15 kHz would land at 47 kHz, fold at 24 kHz and
    // be heard; 3 kHz becomes 9.4 kHz and stays. A warp also removes its tone where it reads
    // slowly.
    for (const auto& [shaping, frequency, passes] : { std::tuple { Shaping { .size = 0.32f }, 15000.0, false },
                                                      { Shaping { .size = 0.32f }, 3000.0, true },
                                                      { Shaping { .warp = 1.0f }, 20000.0, false },
                                                      { Shaping { .warp = -1.0f }, 20000.0, false } })
    {
        const auto shaped = shapeImpulseResponse ({ signals::sine (frequency, 48000.0, 48000, 1.0f), 48000.0 }, shaping).audio;
        // The middle three quarters are measured, away from the edges of the tone.
        const float level = signals::rms (partOf (shaped, shaped.getNumSamples() / 8, shaped.getNumSamples() * 3 / 4));
        EXPECT_NEAR (level, passes ? 0.7f : 0.0f, passes ? 0.1f : 0.001f) << frequency;
    }
}

TEST (ConvolverShaping, shapesWhatItKeepsOfAnOverlongResponseAsIfItKeptAll)
{
    const auto room = makeRoom (100000);

    for (float warp : { -1.0f, 0.0f, 1.0f })
    {
        const Shaping shaping { .size = 0.9f, .stretch = 3.0f, .warp = warp, .decay = 0.8f };
        // At 1 kHz the 270000 shaped samples are cut at 30 s, which is 30000; at 48 kHz they all
        // fit. The kept part must be the same, so the warp and the decay have to count from the
        // full length.
        const auto cut = shapeImpulseResponse ({ room, 1000.0 }, shaping), whole = shapeImpulseResponse ({ room, 48000.0 }, shaping);
        EXPECT_LT (signals::difference (cut.audio, partOf (whole.audio, 0, 30000)), 1.0e-5f) << warp;
    }

    ImpulseResponse overlong { signals::silence (2000000), 1000.0 };
    const auto stretch = [&] { shapeImpulseResponse (std::move (overlong), { .stretch = 4.0f }); };
    // Stretched in full, this would be 8 million samples on two channels, or 64 million bytes of
    // floats, against a limit of 16.8 million. The cut has to come before the work.
    EXPECT_LT (measureWrittenMemory (stretch), 1u << 24);
}

TEST (ConvolverShaping, decaysTiltsAndTrimsByTheDecibel)
{
    const auto clicks = shapeImpulseResponse ({ makeClicks ({ 5000, 9999 }), 48000.0 }, { .decay = 0.5f });
    // A decay of 0.5 reaches -60 dB halfway, which leaves 0.0005 of a click of 0.5.
    EXPECT_NEAR (clicks.audio.getSample (0, 5000), 0.0005f, 1.0e-5f);

    const auto tilted = shapeImpulseResponse ({ signals::impulse (4000), 96000.0 }, { .tiltDecibels = 24.0f });
    // The tilt turns so that 1 kHz gets half of the 24 dB.
    EXPECT_NEAR (signals::magnitudeInDecibels (tilted.audio, 1000.0, 96000.0), 12.0, 0.1);

    // At least 20 ms are kept, 960 samples at 48 kHz, even of a lone click, and a response shorter
    // than that keeps its length.
    for (const auto& [audio, length] :
         { std::pair { makeRoom (20000, 100.0f), 10000 }, { signals::impulse (5000), 960 }, { signals::impulse (1), 1 } })
    {
        ImpulseResponse response { audio, 48000.0 };
        trimImpulseResponseTail (response);
        EXPECT_NEAR (response.length(), length, length / 50);
    }
}

TEST (ConvolverViews, takeADroppedFileAndShowIt)
{
    PlayingProcessor processor;
    processor.setEngines (0, { "convolve" });
    DesignSystem theme;
    const auto panel = processor->createEnginePanel (0, 0, theme);
    const auto visualiser = processor->createEngineVisualiser (0, 0, theme);
    auto& engine = convolverOf (processor);
    auto* reloadKey = findButton (*panel, "RELOAD");
    EXPECT_FALSE (reloadKey->isEnabled());

    // Moves each knob away from its default, so that the check after the drop can tell that the
    // load has put it back.
    for (const auto& parameter : engine.getParameterDescriptors())
        processor.set (processor.slotOf (0, 0, parameter.id), 0.9f);

    runFrames (2);
    processor.play();
    const AudioFileOnDisk hall ("Hall.Large.flac", makeRoom (60000, 40.0f), 48000.0);
    // The text file comes first in the list, so the panel has to look past it for one that it can
    // load.
    dynamic_cast<FileDropTarget&> (*panel).filesDropped (
        { hall.folder.getChildFile ("Notes.txt").getFullPathName(), hall.file.getFullPathName() }, 0, 0);
    processor.play();

    for (const auto& parameter : engine.getParameterDescriptors())
        EXPECT_NEAR (engine.getParameter (parameter.id), parameter.defaultValue, 0.001f) << parameter.id;

    PictureSheet sheet ("convolve_loaded");
    EXPECT_TRUE (visualiser->showNextFrame());
    sheet.add (*panel, 326, 226);
    sheet.add (*visualiser, 300, 150);

    ASSERT_TRUE (reloadKey->isEnabled());
    // The file is overwritten with a longer room under the same name, so a longer response proves
    // that RELOAD reads the disk again.
    hall.write (makeRoom (100000, 40.0f), 48000.0);
    reloadKey->onClick();
    EXPECT_GT (shapedLength (engine), 90000);

    processor.setEngineParameter (0, 0, "stretch", 150.0f);
    processor.setEngineParameter (0, 0, "decay", 90.0f);
    processor.setEngineParameter (0, 0, "pre", 200.0f);
    processor.play();
    // Applies the three knobs now instead of waiting for the timer, so the next picture shows
    // them.
    engine.prepare (48000.0, 512);
    const auto noise = signals::noise (20 * processor.blockSize);

    // Plays the noise twice. Its length is a whole number of blocks, so the wrapped start leaves
    // room for a full block.
    for (int start = 0; start < noise.getNumSamples() * 2; start += processor.blockSize)
    {
        const auto* block = noise.getReadPointer (0, start % noise.getNumSamples());
        processor.play ({ block, block + processor.blockSize });
        visualiser->showNextFrame();
    }

    sheet.add (*visualiser, 700, 260);
    // The last picture shows the visualiser while the mouse is held down on it.
    Mouse (*visualiser).press();
    sheet.add (*visualiser, 700, 260);
}
