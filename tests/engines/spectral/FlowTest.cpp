// SPDX-License-Identifier: AGPL-3.0-or-later
#include "tests/engines/spectral/SpectralSignals.h"

using namespace halcyne;
using namespace spectralTests;

// Checks how a spectral effect sustains sound: its level, its decay, its stereo width and a frozen
// chord. The usual pattern is to play a sound, change a setting, go on with silence and compare
// what is left with what was there before. The last test does the same for freeze in several
// engines, with the switch already on before the first sound arrives.
TEST (Flow, keepsTheLevelAndHoldsItAsLongAsDecayOrFreezeSay)
{
    struct Case
    {
        Settings afterwards;
        float shareLeft;
    };

    for (const auto& [afterwards, shareLeft] :
         { Case { {}, 0.0f }, Case { { { "decay", 53.5f } }, 0.7f }, Case { { { "freeze", 1.0f } }, 1.0f } })
    {
        EngineRunner runner ("flow");
        const auto input = signals::noise (24000);
        const float level = lastRms (runner.process (input));
        EXPECT_NEAR (level / signals::rms (input), 1.0f, 0.1f);

        runner.set (afterwards);
        // Only the last 9600 of the 36000 silent samples are measured. Where nothing should be
        // left the tolerance shrinks to 1.0e-6, so a faint tail fails too.
        EXPECT_NEAR (lastRms (runner.process (signals::silence (36000))) / level, shareLeft, shareLeft > 0.0f ? 0.15f : 1.0e-6f);
    }
}

TEST (Flow, isMonoWithoutWidth)
{
    for (const float width : { 0.0f, 100.0f })
    {
        auto output = play ("flow", { { "width", width }, { "mode", 1.0f } }, tones ({ 440.0, 1234.0, 3000.0 }, 30000));
        // Taking the right channel from the left leaves their difference, which is silent only if
        // both are the same.
        output.addFrom (0, 0, output, 1, 0, output.getNumSamples(), -1.0f);
        EXPECT_EQ (lastRms (output) > 1.0e-4f, width > 0.0f);
    }
}

TEST (Flow, holdsAChordInTuneWhenMelodic)
{
    EngineRunner runner ("flow");
    runner.set ("mode", 1.0f);
    runner.process (tones ({ 220.0, 330.0, 1385.0 }, 48000));
    runner.set ("freeze", 1.0f);
    const auto held = runner.process (signals::silence (48000));

    for (const double frequency : { 220.0, 330.0, 1385.0 })
        EXPECT_NEAR (levelAt (held, frequency, 4800), 0.2, 0.025) << frequency;

    // The partials fade when the mode changes, and when they end.
    runner.set ("mode", 0.0f);
    const auto phasing = runner.process (signals::silence (4800));
    // The straight line through the last two held samples predicts the next: 0.28 and 0.30 would
    // give 0.32. A jump at the mode change would miss that by more than the tolerance.
    EXPECT_NEAR (phasing.getSample (0, 0), 2.0f * held.getSample (0, 47999) - held.getSample (0, 47998), 0.015f);

    runner.set ({ { "mode", 1.0f }, { "freeze", 0.0f } });
    const auto ending = runner.process (signals::silence (30000));
    EXPECT_LT (signals::sharpestBend (ending), 0.04f);
    EXPECT_LT (lastRms (ending), 1.0e-6f);
}

/** A stop or an undo resets the engines, and leaves their switches on. */
TEST (Freeze, holdsTheNextSoundWhenItHasNone)
{
    constexpr int second = 48000;
    const auto music = tones ({ 261.6, 523.3, 1046.5 }, second, 0.1f), silence = signals::silence (second);

    // The last two engines get music as their first input in the final run too, and only their
    // modifier falls silent.
    for (const auto& [id, settings, carrier] : { std::tuple<const char*, Settings, signals::Signal> { "flow", {}, silence },
                                                 { "flow", { { "mode", 1.0f } }, silence },
                                                 { "resonance_field", { { "decay", 100.0f } }, silence },
                                                 { "crosssynthesis", { { "mode", 1.0f }, { "morph", 100.0f } }, music },
                                                 { "spectralstyle", { { "depth", 100.0f } }, music } })
    {
        EngineRunner runner (id);
        runner.set (settings);
        runner.set ("freeze", 1.0f);
        // Freeze is on while there is only silence, so an engine that held this first run would
        // stay silent and fail the level check below.
        runner.process (silence, silence);
        const float level = lastRms (runner.process (music, music));
        EXPECT_GT (level, 0.05f) << id;
        EXPECT_NEAR (lastRms (runner.process (carrier, silence)) / level, 1.0f, 0.3f) << id;
    }
}
