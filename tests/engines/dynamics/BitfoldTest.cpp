// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/dynamics/bitfold/BitfoldCore.h"
#include "tests/engines/dynamics/DynamicsSupport.h"

using namespace halcyne;

// Checks the curve itself against fixed numbers first, and then holds the running folder to that
// curve.
TEST (Bitfold, foldsSlowSoundAlongItsCurveWithEveryStage)
{
    for (const auto& [numStages, expected] : { std::pair { 1, 0.7f * std::sin (0.3f * std::numbers::pi_v<float>) }, { 2, 0.54375f } })
        EXPECT_NEAR (BitfoldFolder::curveAt (0.05f, 1.0f, 0.5f, numStages), expected, 1.0e-4f);

    BitfoldFolder folder;

    for (int i = 0; i < 40000; ++i)
    {
        // Moves by at most 0.00005 a sample, so whatever the folder carries over from one sample
        // to the next can hardly show. The 40000 samples cover two radians: up to the crest at 1
        // and some way down again.
        const float input = std::sin (5.0e-5f * (float) i);
        ASSERT_NEAR (folder.process (input, 0.6f, 0.0f, 4), BitfoldFolder::curveAt (input, 0.6f, 0.0f, 4), 1.0e-3f) << i;
    }
}

TEST (Bitfold, foldsSilenceToSilenceFromTheStartAndFromAnotherMode)
{
    EngineRunner runner ("bitfold");
    runner.set ({ { "amount", 70.0f }, { "shape", 100.0f }, { "extra", 100.0f } });

    // The first pass starts from a new engine, the second from one that has just been full of
    // noise. Only a reset that clears everything passes the second.
    for (int pass = 0; pass < 2; ++pass)
    {
        EXPECT_LT (signals::peak (runner.process (signals::silence (1000))), 1.0e-6f);
        runner.process (signals::noise (1000));
        runner.engine->reset();
    }

    // Crush is left out because it adds dither and so makes noise even from silence, as the next
    // test uses. The modes change without a reset in between.
    for (const auto& [mode, name] : { std::pair { 2.0f, "reduce" }, { 0.0f, "fold" } })
    {
        runner.set ("mode", mode);
        EXPECT_LT (signals::peak (runner.process (signals::silence (1000))), 1.0e-6f) << name;
    }
}

TEST (Bitfold, crushesToItsStepsAndPushesTheErrorUp)
{
    const auto errorAt = [] (float noiseShaping, double frequency) {
        EngineRunner runner ("bitfold");
        runner.set ({ { "mode", 1.0f }, { "amount", 50.0f }, { "shape", 100.0f }, { "extra", noiseShaping } });
        // With silence going in, the output is nothing but the error. The 9600 samples last 0.2
        // seconds, which makes frequencies 5 Hz apart independent of each other.
        const auto output = runner.process (signals::silence (9600));
        double power = 0.0;

        // The power of noise at one frequency varies a lot, so 40 neighbours, 200 Hz in all, are
        // averaged. For evenly spread noise the result equals its mean square, here 0.75 / 256 or
        // about -25.3 dB.
        for (int bin = 0; bin < 40; ++bin)
            power += juce::square (signals::magnitudeAt (output, frequency + 5.0 * bin, 48000.0)) / (40 * 9600);

        return 10.0 * std::log10 (power);
    };

    // Four bits, so steps of 1/16. The dither has 2/3 of a step's square, and the rounding 1/12.
    EXPECT_NEAR (errorAt (24.0f, 1000.0), 10.0 * std::log10 (0.75 / 256.0), 2.0);
    // At 25 the error is fed back once, which scales it by 2 sin (pi f / rate). Around 1100 Hz
    // that is 0.144, or -16.9 dB. The 24 above still counts as no shaping, so the knob works in
    // steps.
    EXPECT_NEAR (errorAt (25.0f, 1000.0) - errorAt (0.0f, 1000.0), -16.9, 1.0);
    // Shaping twice doubles the decibels.
    EXPECT_NEAR (errorAt (75.0f, 1000.0) - errorAt (0.0f, 1000.0), -33.7, 1.5);
}

TEST (Bitfold, reducesTheRateSoThatToneIsMirrored)
{
    const auto mirrorWith = [] (float smoothing) {
        EngineRunner runner ("bitfold", 40000.0);
        runner.set ({ { "mode", 2.0f }, { "amount", 50.0f }, { "shape", smoothing } }); // a clock of 2 kHz
        // Dropping the first 2000 samples leaves 4000, a tenth of a second, in which both 200 Hz
        // and 1800 Hz fit a whole number of times. Neither leaks into the other's reading.
        const auto output = signals::from (runner.process (signals::sine (200.0, 40000.0, 6000)), 2000);
        return signals::magnitudeInDecibels (output, 1800.0, 40000.0) - signals::magnitudeInDecibels (output, 200.0, 40000.0);
    };

    // The clock of 2 kHz mirrors 200 Hz to 1800 Hz. Held steps weaken a frequency in proportion to
    // its height, so the mirror is 200 / 1800 of the tone, which is -19.1 dB.
    EXPECT_NEAR (mirrorWith (0.0f), -19.0, 1.0);
    // Full smoothing must give at least twice the decibels of bare steps.
    EXPECT_LT (mirrorWith (100.0f), -38.0);
}

TEST (Bitfold, reducesMonoToMonoAgainAfterJitter)
{
    EngineRunner runner ("bitfold");
    runner.set ({ { "mode", 2.0f }, { "amount", 50.0f }, { "shape", 100.0f } });
    const auto tone = signals::sine (200.0, 48000.0, 9600);

    for (const auto& [jitter, isMono] : { std::pair { 50.0f, false }, { 0.0f, true } })
    {
        runner.set ("extra", jitter);
        // This run is thrown away so that the new jitter has settled before the channels are
        // compared.
        runner.process (tone);
        const auto output = runner.process (tone);
        // Compared bit for bit. Both settings use one engine, so channels that jitter has pulled
        // apart must come together completely.
        EXPECT_EQ (std::equal (output.getReadPointer (0), output.getReadPointer (0) + 9600, output.getReadPointer (1)), isMono);
    }
}

TEST (Bitfold, isAsLateAsItSaysAndNeverPassesItsCeiling)
{
    EngineRunner runner ("bitfold");
    runner.set ({ { "mode", 2.0f }, { "amount", 100.0f } });
    EXPECT_EQ (runner.engine->getLatencySamples(), 239);
    // The impulse sits at sample 0, so it must come out at exactly the latency the engine reports.
    EXPECT_GT (runner.process (signals::impulse (1000)).getSample (0, 239), 0.9f);

    const auto limited = runner.process (signals::sine (1000.0, 48000.0, 9600, 50.0f));
    EXPECT_LE (signals::peak (limited), CeilingLimiter::ceiling);
    // A sine that just touches the ceiling has 0.707 of it as its level. The first 4800 samples
    // are left out while the limiter settles.
    EXPECT_NEAR (signals::rms (signals::from (limited, 4800)), CeilingLimiter::ceiling * 0.707f, 0.3f); // turned down, not clipped
}

TEST (Bitfold, stepsThroughItsModesAndRenamesItsKnobs)
{
    EngineOnStage stage ("bitfold");
    const auto panel = stage.makePanel();
    // Found once by its first name and kept, since its text changes with every click.
    auto& key = *findButton (*panel, "FOLD");

    // Three clicks go once round, so the last case checks the way back from the third mode to the
    // first.
    for (const auto& [mode, name, label] : { std::tuple { 1.0f, "CRUSH", "BITS" }, { 2.0f, "REDUCE", "RATE" }, { 0.0f, "FOLD", "DRIVE" } })
    {
        key.onClick();
        EXPECT_EQ (stage.get ("mode"), mode);
        EXPECT_EQ (key.getButtonText(), name);
        EXPECT_EQ (findChildren<juce::Label> (*panel).front()->getText(), label);
    }
}
