// SPDX-License-Identifier: AGPL-3.0-or-later
#include "modulation/RouteMath.h"

#include "modulation/ModulationScales.h"

#include <gtest/gtest.h>

using namespace halcyne;

namespace
{
// Short names for the kinds that the tables below use, so that each case fits on one line.
constexpr auto lfo = ModulationKind::lfo;
constexpr auto macro = ModulationKind::macro;
constexpr auto voice = ModulationKind::voice;
constexpr int voiceLfo = 0;
constexpr int voiceEnvelope = 2;
constexpr int major = 2;
} // namespace

// Each source goes through polarity first and is then snapped, and only the end result is
// compared. Of the sources with a polarity flag, the macro ignores it: 0.4 stays 0.4 with or
// without it.
TEST (RouteMath, shapesASourcesValue)
{
    // Unipolar steps round down and stop at n - 1: with 4 steps, 0.99 gives 3.96 and so 3/4, and
    // 1.0 gives 3/4 too. Bipolar steps round to the nearest: 0.37 gives 1.48 and so 1/4, and -0.9
    // gives -3.6 and so -1. On a scale, 0.5 of an octave is 6 semitones, midway between 5 and 7,
    // and the lower note wins; downwards that is -7, not -5.
    const struct
    {
        const char* description;
        ModulationRoute route;
        float source;
        float expected;
        // Full fade unless a case says otherwise. The case with fade 0 expects 0, where a raw 0 at
        // full fade would be lifted to 0.5.
        float fade = 1.0f;
    } cases[] {
        { "unipolar at the bottom", {}, -1.0f, 0.0f },
        { "unipolar at the top", {}, 1.0f, 1.0f },
        { "bipolar", { .bipolar = true }, -1.0f, -1.0f },
        { "macro", { .sourceKind = macro }, 0.4f, 0.4f },
        { "macro, bipolar", { .sourceKind = macro, .bipolar = true }, 0.4f, 0.4f },
        { "voice LFO", { .sourceKind = voice, .sourceIndex = voiceLfo }, 0.5f, 0.75f },
        { "voice LFO before its fade-in", { .sourceKind = voice, .sourceIndex = voiceLfo }, 0.0f, 0.0f, 0.0f },
        { "voice envelope", { .sourceKind = voice, .sourceIndex = voiceEnvelope }, 0.25f, 0.25f },
        { "voice envelope, bipolar", { .sourceKind = voice, .sourceIndex = voiceEnvelope, .bipolar = true }, 0.25f, -0.5f },

        { "the last step is n - 1", { .sourceKind = macro, .quantiseSteps = 4 }, 0.99f, 0.75f },
        { "also at the top", { .sourceKind = macro, .quantiseSteps = 4 }, 1.0f, 0.75f },
        { "a step itself", { .sourceKind = macro, .quantiseSteps = 4 }, 0.25f, 0.25f },
        { "bipolar steps go to the nearest", { .bipolar = true, .quantiseSteps = 4 }, 0.37f, 0.25f },
        { "and reach the end", { .bipolar = true, .quantiseSteps = 4 }, -0.9f, -1.0f },
        { "steps win over a scale", { .sourceKind = macro, .quantiseSteps = 2, .scale = major }, 0.6f, 0.5f },

        { "the lower of two near notes", { .sourceKind = macro, .scale = major }, 0.5f, 5.0f / 12.0f },
        { "two octaves", { .sourceKind = macro, .scale = major, .scaleOctaves = 2 }, 0.5f, 1.0f / 2.0f },
        { "downwards", { .bipolar = true, .scale = major }, -0.5f, -7.0f / 12.0f },
        { "no such scale", { .sourceKind = macro, .scale = numQuantiserScales }, 0.3f, 0.3f },
        { "a pitch slot is two spans wide", { .sourceKind = macro, .scale = major, .pitchSpan = 36.0f }, 0.5f, 5.0f / 72.0f },
        { "a voice moves by its span",
          { .sourceKind = voice, .sourceIndex = voiceEnvelope, .scale = major, .pitchSpan = 36.0f },
          0.5f,
          5.0f / 36.0f },
        { "no further than the span", { .sourceKind = macro, .scale = major, .pitchSpan = 1.0f }, 1.0f, 0.0f },
    };

    // A pitch span changes only the unit of the result: 5 semitones are 5/72 for a macro, measured
    // against two spans of 36, and 5/36 for a voice.
    for (const auto& c : cases)
        EXPECT_NEAR (routeMath::snap (c.route, routeMath::applyPolarity (c.route, c.source, c.fade)), c.expected, 1.0e-6f)
            << c.description;
}

// The factor is 1 - amount * (1 - level). With amount 0.5 and level 0.5 that is 0.75, and with
// amount 0 it stays 1 whatever the level.
TEST (RouteMath, scalesTheDepthByAViaSource)
{
    const struct
    {
        ModulationRoute route;
        // The raw value of the via source, before viaLevel brings it to 0..1: a raw 0 is level 0.5
        // for an LFO. A voice envelope reads as 0 only when the route's own source is a voice too;
        // from an LFO route the same 0 gives 0.5.
        float via;
        float expected;
    } cases[] {
        { { .viaKind = macro, .viaAmount = 1.0f }, 0.5f, 0.5f },
        { { .viaKind = macro, .viaAmount = 0.5f }, 0.5f, 0.75f },
        { { .viaKind = macro, .viaAmount = 0.0f }, 0.0f, 1.0f },
        { { .viaKind = lfo, .viaAmount = 1.0f }, 0.0f, 0.5f },
        { { .sourceKind = lfo, .viaKind = voice, .viaIndex = voiceEnvelope, .viaAmount = 1.0f }, 0.0f, 0.5f },
        { { .sourceKind = voice, .viaKind = voice, .viaIndex = voiceEnvelope, .viaAmount = 1.0f }, 0.0f, 0.0f },
        { { .sourceKind = voice, .viaKind = voice, .viaIndex = voiceLfo, .viaAmount = 1.0f }, 0.0f, 0.5f },
    };

    for (const auto& c : cases)
        EXPECT_FLOAT_EQ (routeMath::depthFactor (c.route, routeMath::viaLevel (c.route, c.via)), c.expected)
            << (int) c.route.sourceKind << " via " << (int) c.route.viaKind;
}

TEST (RouteMath, slewsAtTheSameSpeedWhateverTheBlockSize)
{
    const struct
    {
        ModulationKind via;
        float amount;
        float from, to;
        // The time constant that the row expects. For smooth, half the amount takes a quarter of
        // the time, 0.125 instead of 0.5 seconds. For slow, the rise at full amount takes 0.01
        // seconds, but the fall at half amount takes 1 second.
        float seconds;
    } cases[] { { ModulationKind::smooth, 1.0f, 0.0f, 1.0f, 0.5f },
                { ModulationKind::smooth, 0.5f, 1.0f, 0.0f, 0.125f },
                { ModulationKind::slow, 1.0f, 0.0f, 1.0f, 0.01f },
                { ModulationKind::slow, 0.5f, 1.0f, 0.0f, 1.0f } };

    // This is 1 - 1/e, the share of the way that an exponential approach covers in one time
    // constant.
    constexpr float wayAfterOneTimeConstant = 0.632121f;

    for (const auto& c : cases)
    {
        // The same time is run as one block and as 100. A coefficient of simply time / constant
        // would land on the target in the single block instead of at 0.632.
        for (const int numBlocks : { 1, 100 })
        {
            const ModulationRoute route { .viaKind = c.via, .viaAmount = c.amount };
            float state = c.from;

            // The result of each block is the state of the next, so only the split of the time
            // differs between the two runs.
            for (int i = 0; i < numBlocks; ++i)
                state = routeMath::slew (route, c.to, state, c.seconds / (float) numBlocks);

            EXPECT_NEAR (state, c.from + (c.to - c.from) * wayAfterOneTimeConstant, 1.0e-4f) << c.seconds << ' ' << numBlocks;
        }
    }

    // With the amount left at its default, the target is reached at once, even in the kind that is
    // slow to fall.
    EXPECT_FLOAT_EQ (routeMath::slew ({ .viaKind = ModulationKind::slow }, 0.3f, 1.0f, 0.01f), 0.3f) << "no amount, no slew";
}
