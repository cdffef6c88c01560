// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/dynamics/compressor/CompressorMeters.h"
#include "engines/dynamics/compressor/CompressorTransformer.h"
#include "tests/engines/dynamics/DynamicsSupport.h"
#include "theme/DynamicModSourceCombo.h"

using namespace halcyne;

namespace
{
signals::Signal steadyAt (float decibels, int numSamples)
{
    return steady (juce::Decibels::decibelsToGain (decibels), numSamples);
}

/** Of a steady input, at the last of so many samples. */
float gainAfter (EngineRunner& runner, float decibels, int numSamples)
{
    // The input is constant, so output over input is the gain at that moment. The runner keeps its
    // state, so each call carries on where the last one stopped.
    return last (runner.process (steadyAt (decibels, numSamples))) / juce::Decibels::decibelsToGain (decibels);
}

float decibelsAfter (EngineRunner& runner, float decibels, int numSamples)
{
    // A gain of zero gives -100 dB, the floor of this JUCE function, and not minus infinity.
    return juce::Decibels::gainToDecibels (gainAfter (runner, decibels, numSamples));
}

// About 0.368, the share of the way still to go after one time constant.
const float oneTimeConstant = std::exp (-1.0f);
} // namespace

TEST (Compressor, hasItsStaticCurve)
{
    struct Case
    {
        float ratio, knee, makeUp, input, gain;
    };

    // The threshold is at -18 dB. An input of -12 is 6 over, and 4:1 takes away 6 * 3/4 = 4.5.
    // With a knee of 6, an input right at the threshold loses 3/4 * 3 * 3 / 12 = 0.5625. At 40:1,
    // 20 over loses 19.5, and 6 of make-up leaves -13.5.
    for (const auto& c : { Case { 4, 0, 0, -12, -4.5f },
                           Case { 4, 0, 0, -18.1f, 0 },
                           Case { 4, 6, 0, -15, -2.25f },
                           Case { 4, 6, 0, -18, -0.5625f },
                           Case { 4, 6, 0, -21, 0 },
                           Case { 40, 24, 6, 2, -13.5f },
                           Case { 1, 6, 9, 0, 9 } })
    {
        EngineRunner runner ("compressor");
        runner.set ({ { "ratio", c.ratio }, { "knee", c.knee }, { "makeup", c.makeUp } });
        EXPECT_NEAR (decibelsAfter (runner, c.input, 9600), c.gain, 0.002f) << c.input;
    }
}

TEST (Compressor, attacksAndReleasesInDecibelsAtEveryRate)
{
    for (const int rate : { 44100, 192000 })
    {
        EngineRunner runner ("compressor", rate);
        // An input of -6 dB is 12 over the threshold, so the reduction heads for 9 dB. After 10
        // ms, one attack constant, 0.632 of those decibels are reached: about 5.7.
        EXPECT_NEAR (decibelsAfter (runner, -6.0f, rate / 100), -9.0f * (1.0f - oneTimeConstant), 0.005f);
        // Called only to let the reduction settle at its full 9 dB before the release.
        decibelsAfter (runner, -6.0f, rate / 4);
        // At -40 dB there is nothing to reduce. After 120 ms, one release constant, 0.368 of the 9
        // dB is left.
        EXPECT_NEAR (decibelsAfter (runner, -40.0f, rate * 12 / 100), -9.0f * oneTimeConstant, 0.005f);
    }
}

TEST (Compressor, joinsABassWhereItWouldBe)
{
    EngineRunner runner ("compressor");
    runner.set ({ { "thresh", -30.0f }, { "ratio", 8.0f }, { "attack", 100.0f }, { "release", 50.0f } });
    const auto bass = signals::sine (50.0, 48000.0, 9600);
    float settled = 0.0f;
    // Each run holds ten whole periods of 50 Hz, so the bass goes on without a break. Only the
    // last level is kept, after a full second.
    for (int i = 0; i < 5; ++i)
        settled = signals::rms (runner.process (bass));

    runner.engine->reset();
    // Comes after the reset, which would otherwise wipe it out. The first run must then be about
    // as loud as the settled one, though the attack alone takes 100 ms.
    runner.engine->joinSound();
    EXPECT_NEAR (juce::Decibels::gainToDecibels (signals::rms (runner.process (bass)) / settled), 0.0f, 0.5f);

    runner.engine->reset();
    runner.engine->joinSound();
    // Half a second of silence ends the joining, so the next sound counts as new. It is 24 over
    // the threshold, 8:1 takes 21 dB of that, and 4800 samples are one attack constant.
    runner.process (signals::silence (25000));
    EXPECT_NEAR (decibelsAfter (runner, -6.0f, 4800), -21.0f * (1.0f - oneTimeConstant), 0.01f) << "a new sound has its attack";
}

TEST (Compressor, turnsBothChannelsDownAlikeAndNotesIt)
{
    EngineRunner runner ("compressor", 48000.0, 48);
    auto input = steadyAt (-6.0f, 9600);
    // The left channel is now 40 dB lower, at -46 dB and far below the threshold. It must still be
    // turned down by 9 dB, because the right one is loud.
    input.applyGain (0, 0, 9600, 0.01f);
    EXPECT_NEAR (last (runner.process (input)) / last (input), juce::Decibels::decibelsToGain (-9.0f), 0.001f);

    // The 9600 samples make 50 entries of 4 ms each. The oldest place was never filled and stays
    // zero, the next already shows the attack, and the newest has the full 9 dB.
    std::array<float, 51> history; // one entry more than 200 ms make
    runner.as<CompressorTransformer>().getCore().getDisplay().reduction.readLatest (history);
    EXPECT_EQ (history[0], 0.0f);
    EXPECT_GT (history[1], 2.0f);
    EXPECT_NEAR (history.back(), 9.0f, 0.01f);
}

TEST (Compressor, holdsItsDeepestReductionForThirtyFrames)
{
    CompressorMeters meters;
    meters.advance (0.0f, 0.0f, 12.0f);

    for (int frame = 1; frame <= 31; ++frame)
    {
        meters.advance (-100.0f, -100.0f, 0.0f);
        // The bar falls step by step from 12 and reaches exactly zero in the sixteenth frame.
        EXPECT_EQ (meters.reduction == 0.0f, frame >= 16) << frame;
        // The mark stays for thirty frames and only then begins to sink, by half a decibel in its
        // first step.
        EXPECT_EQ (meters.heldReduction, frame <= 30 ? 12.0f : 11.5f) << frame;
    }
}

TEST (NoiseGate, closesThreeDecibelsBelowWhereItOpensAndAfterItsHold)
{
    EngineRunner runner ("noisegate");
    runner.set ("release", 10.0f);
    EXPECT_LT (gainAfter (runner, -44.0f, 9600), 1.0e-6f);
    // Between the closing level of -43 and the opening level of -40 the gate keeps its state. It
    // is shut here, so -41 leaves it shut, while further down -42 leaves it open.
    EXPECT_LT (gainAfter (runner, -41.0f, 4800), 1.0e-6f);
    // 48 samples are 1 ms, one attack constant.
    EXPECT_NEAR (gainAfter (runner, -39.0f, 48), 1.0f - oneTimeConstant, 0.001f);
    EXPECT_NEAR (gainAfter (runner, -42.0f, 9600), 1.0f, 1.0e-6f);

    // Shorter than the hold of 2400 samples, so the gate is still open after it.
    gainAfter (runner, -44.0f, 2000);
    gainAfter (runner, -42.0f, 1); // starts the hold anew
    // A whole hold passes again and the gate is still open. Without the one louder sample it would
    // have begun to close 2000 samples earlier.
    EXPECT_NEAR (gainAfter (runner, -44.0f, 2400), 1.0f, 1.0e-6f);
    // 480 samples are 10 ms, one release constant, and the fall starts right after the hold.
    EXPECT_NEAR (gainAfter (runner, -44.0f, 480), oneTimeConstant, 0.0002f);

    runner.set ("range", 50.0f);
    // With a range of 50 a closed gate lets half of the sound through.
    EXPECT_NEAR (gainAfter (runner, -44.0f, 9600), 0.5f, 0.001f);
}

TEST (NoiseGate, startsShutInTheMiddleOfASoundAndOpensAtOnce)
{
    EngineRunner runner ("noisegate");
    runner.set ("attack", 50.0f);
    runner.engine->joinSound();
    EXPECT_EQ (gainAfter (runner, -60.0f, 1), 0.0f);
    // 960 samples are 20 ms. An attack of 50 ms would only have brought the gain to about 0.33, so
    // the first opening after joining skips it.
    EXPECT_GT (gainAfter (runner, -20.0f, 960), 0.99f);
}

TEST (NoiseGate, listensToItsSourceOrElseToItsInput)
{
    // The context gets bare pointers to these, so they must outlive every runner in the loop.
    const std::vector loud (512, 1.0f), silent (512, 0.0f);

    // Source numbers count layers from 1, so 2 reads layerLeft[1] and 9 the sidechain. Layer 3
    // isn't there and 1 is the gate's own layer, so both fall back to the input, whose level then
    // decides.
    for (const auto& [source, input, isOpen] :
         { std::tuple { 2, -60.0f, true }, { 9, -10.0f, false }, { 3, -10.0f, true }, { 3, -60.0f, false }, { 1, -10.0f, true } })
    {
        EngineRunner runner ("noisegate");
        runner.context.layerLeft[0] = silent.data(); // its own, while it is shut
        runner.context.layerLeft[1] = loud.data();
        runner.context.sidechainLeft = silent.data();
        runner.set ({ { "detectorSource", (float) source }, { "release", 5.0f } });
        EXPECT_NEAR (gainAfter (runner, input, 9600), isOpen ? 1.0f : 0.0f, 0.001f) << source;
    }
}

TEST (NoiseGate, offersTheSourcesThatExistAndKeepsAChosenSidechain)
{
    const auto listItems = [] (const juce::ComboBox& box) {
        juce::StringArray items;

        for (int i = 0; i < box.getNumItems(); ++i)
            items.add (box.getItemText (i));

        return items.joinIntoString (",");
    };

    struct Case
    {
        float stored;
        const char *items, *shown;
        float kept;
    };

    // The gate sits in the second of three layers, so Layer 2 is missing from its menu. A stored
    // 2, its own layer, and a stored 5, which doesn't exist, both fall back to the input. A stored
    // 9 stays although there is no sidechain now.
    for (const auto& c : { Case { 3, "Input,Layer 1,Layer 3", "Layer 3", 3 },
                           Case { 2, "Input,Layer 1,Layer 3", "Input", 0 },
                           Case { 5, "Input,Layer 1,Layer 3", "Input", 0 },
                           Case { 9, "Input,Layer 1,Layer 3,Sidechain", "Sidechain", 9 } })
    {
        EngineOnStage stage ("noisegate");
        stage.set ("detectorSource", c.stored);
        // Comes before the panel is made, so that the menu is first filled from these layers. The
        // first number counts from zero: 1 is Layer 2.
        stage.engine().layerContextChanged (1, 3, false);
        const auto panel = stage.makePanel();
        auto& box = *findChildren<DynamicModSourceCombo> (*panel).at (0);
        EXPECT_EQ (listItems (box), c.items);
        EXPECT_EQ (box.getText(), c.shown);
        EXPECT_EQ (stage.get ("detectorSource"), c.kept);

        stage.engine().layerContextChanged (0, 2, true);
        box.populate();
        EXPECT_EQ (listItems (box), "Input,Layer 2,Sidechain") << "as the menu opens";

        // The second item is Layer 2, and what is stored is the layer's number, not the item's
        // place in the menu. The message is sent at once, so the value is there for the next line.
        box.setSelectedItemIndex (1, juce::sendNotificationSync);
        EXPECT_EQ (stage.get ("detectorSource"), 2.0f);
    }
}
