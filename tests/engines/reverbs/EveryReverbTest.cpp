// SPDX-License-Identifier: AGPL-3.0-or-later
#include "plugin/panels/TransformerVisualiserPanel.h"
#include "tests/engines/reverbs/ReverbMeasures.h"
#include "tests/support/Pictures.h"
#include "theme/DesignSystem.h"

using namespace halcyne;
using namespace reverbMeasures;

namespace
{
// Runs one set of checks over the reverbs by engine id, through the Reverb fixture, which builds
// an engine, applies the settings and plays test signals into it. Two parameterised suites take
// their input from Case lists: one with ordinary settings for decay and repeatability, one with
// extreme settings for stability. The plain tests below them loop over their own cases. Calls on
// one Reverb carry on where the last one stopped, so the order of playing and measuring is part of
// each test.
struct Case
{
    // The name labels the test and has to be unique within a suite, while the id picks the engine.
    // That is why five cases can share "supermassive" and differ only in their mode.
    const char *name, *id;
    // Left empty, nothing is set and the engine keeps the values it starts with.
    Settings settings {};
};

// GoogleTest builds the test's name from this, so a name may hold only letters, digits and
// underscores.
std::string nameOf (const testing::TestParamInfo<Case>& info)
{
    return info.param.name;
}

// GoogleTest finds this through the namespace of Case, so it has to stay beside the struct.
// Without it a failure would print the raw bytes of the case.
void PrintTo (const Case& reverb, std::ostream* stream)
{
    *stream << reverb.name;
}

using EveryReverb = testing::TestWithParam<Case>;
using ReverbAtItsLimit = testing::TestWithParam<Case>;
} // namespace

INSTANTIATE_TEST_SUITE_P (Reverbs,
                          EveryReverb,
                          testing::Values (Case { "nightsky", "nightsky", { { "size", 100.0f } } },
                                           Case { "fdnreverb", "fdnreverb" },
                                           Case { "blackhole", "blackhole" },
                                           Case { "gem", "supermassive" },
                                           Case { "hyd", "supermassive", { { "mode", 1.0f } } },
                                           Case { "sag", "supermassive", { { "mode", 2.0f }, { "delay", 50.0f } } },
                                           Case { "aqu", "supermassive", { { "mode", 3.0f } } },
                                           Case { "ple", "supermassive", { { "mode", 4.0f } } },
                                           Case { "lustre", "lustre" }),
                          nameOf);

// Compares two neighbouring seconds of the tail at 44.1 and 192 kHz. A filter or delay that was
// set in samples instead of seconds would pull the two rates apart.
TEST_P (EveryReverb, diesAwayAlikeAtTheLowestAndTheHighestRate)
{
    const auto measure = [] (double sampleRate) {
        Reverb reverb (GetParam().id, GetParam().settings, sampleRate);
        reverb.playChord (500.0);
        // Braces evaluate from left to right, so the first value is the first second after the
        // chord and the second value the one after it. A call with parentheses would leave that
        // order open.
        return std::pair { reverb.decibelsOfNext (1.0), reverb.decibelsOfNext (1.0) };
    };
    const auto [early, late] = measure (44100.0);
    const auto [earlyAtHighRate, lateAtHighRate] = measure (192000.0);

    // Keeps the comparisons below from being made on a tail that is next to nothing.
    EXPECT_GT (early, -55.0f);
    EXPECT_LT (late, early - 2.0f);
    EXPECT_NEAR (earlyAtHighRate, early, 1.5f);
    // Twice as wide as for the first second, since a small difference in decay grows with each
    // round of the loop.
    EXPECT_NEAR (lateAtHighRate, late, 3.0f);
}

// The first noise leaves a tail and moves the random sources on. Only a prepare that clears the
// one and restarts the other gives exactly the same samples again.
TEST_P (EveryReverb, soundsTheSameAfterEveryPrepare)
{
    Reverb reverb (GetParam().id, GetParam().settings);

    for (const auto* chance : { "shimmer", "wander", "drift" })
        reverb.set (chance, 100.0f);

    const auto first = reverb.playNoise (0.6);
    reverb.engine->prepare (reverb.sampleRate, 512);
    EXPECT_EQ (signals::difference (reverb.playNoise (0.6), first), 0.0f);
}

// Short lines, so that a loop which gains has run away within seconds.
INSTANTIATE_TEST_SUITE_P (
    Reverbs,
    ReverbAtItsLimit,
    testing::Values (
        Case { "nightsky",
               "nightsky",
               { { "size", 0.0f },
                 { "decay", 100.0f },
                 { "shimmer", 100.0f },
                 { "tone", 0.0f },
                 { "low", 9.0f },
                 { "high", 9.0f } } },
        Case { "fdnreverb", "fdnreverb", { { "size", 0.0f }, { "decay", 100.0f }, { "shimmer", 100.0f } } },
        Case { "blackhole",
               "blackhole",
               { { "size", -10.0f },
                 { "feedback", 110.0f },
                 { "gravity", -100.0f },
                 { "moddepth", 100.0f },
                 { "modrate", 100.0f } } },
        Case { "hyd", "supermassive", { { "mode", 1.0f }, { "delay", 10.0f }, { "feedback", 100.0f }, { "density", 100.0f } } },
        Case { "pleWithOpenHighs",
               "supermassive",
               { { "mode", 4.0f }, { "delay", 10.0f }, { "feedback", 100.0f }, { "high", 20000.0f } } },
        Case { "lustreWithUnshiftedShimmer",
               "lustre",
               { { "size", 0.0f }, { "decay", 0.0f }, { "shimmer", 100.0f }, { "shift1", 0.0f }, { "shift2", 0.0f } } }),
    nameOf);

// The input stops after 0.2 seconds, so what is measured is only what the loop makes of it. A loop
// of 10 ms goes round 400 times in 4 seconds, where a gain of just 1.02 per round would grow to
// about 2700.
TEST_P (ReverbAtItsLimit, staysBounded)
{
    Reverb reverb (GetParam().id, GetParam().settings, 44100.0);
    reverb.playNoise (0.2, 0.5f);
    EXPECT_LT (signals::peak (reverb.ring (4.0)), 8.0f);
}

TEST (Reverbs, doNotLiveOnTheirBoostsOrTheirShimmer)
{
    for (const auto& [name, id, settings] :
         { Case { "low", "nightsky", { { "low", 9.0f } } },
           Case { "high", "nightsky", { { "high", 9.0f }, { "tone", 0.0f } } },
           Case { "backwards", "nightsky", { { "decay", 80.0f }, { "shimmer", 100.0f }, { "moddepth", 0.0f } } },
           Case { "unshifted", "lustre", { { "decay", 0.0f }, { "shimmer", 100.0f }, { "shift1", 0.0f }, { "shift2", 0.0f } } } })
    {
        Reverb reverb (id, settings, 44100.0);
        // Set after the case's own settings, so it holds for each of them. Short lines mean more
        // rounds, which brings out a loop that feeds itself.
        reverb.set ("size", 0.0f);
        reverb.playNoise (0.2);
        reverb.ring (1.5);
        // The two measured stretches start 2 seconds apart, so the tail has to lose more than 3 dB
        // per second. A tail already at the floor of -300 dB would fail too, as it can't fall any
        // further.
        const float early = reverb.decibelsOfNext (0.5);
        reverb.ring (1.5);
        EXPECT_LT (reverb.decibelsOfNext (0.5), early - 6.0f) << name;
    }
}

TEST (Reverbs, changeTheirGainsAndPreDelaysWithoutAClick)
{
    for (const auto& [id, parameter, value] : { std::tuple { "nightsky", "decay", 100.0f },
                                                { "fdnreverb", "skew", 100.0f },
                                                { "fdnreverb", "reverse", 1.0f },
                                                { "fdnreverb", "low", 9.0f },
                                                { "blackhole", "predelay", 33.0f },
                                                { "blackhole", "low", 400.0f },
                                                { "blackhole", "freeze", 1.0f },
                                                { "supermassive", "width", -100.0f },
                                                { "lustre", "predelay", 33.0f },
                                                { "lustre", "bloom", 100.0f },
                                                { "lustre", "freeze", 1.0f } })
    {
        Reverb reverb (id);
        // A period is 480 samples and 24120 is 50.25 periods. At a crest a jump in gain makes its
        // largest step, while at a zero crossing it would go unseen.
        auto tone = signals::sine (100.0, reverb.sampleRate, 24120, 0.1f); // ends at a crest
        // Fades the tone in, so that its own start doesn't leave a click in the tail.
        tone.applyGainRamp (0, 12000, 0.0f, 1.0f);
        reverb.process (tone);
        reverb.set (parameter, value);
        // Starting 120 samples in, a quarter of a period, the second sine goes on exactly where
        // the first one ended. What bends sharply then comes from the changed parameter.
        EXPECT_LT (
            signals::sharpestBend (reverb.process (signals::from (signals::sine (100.0, reverb.sampleRate, 16000, 0.1f), 120))),
            0.002f)
            << id << " " << parameter;
    }
}

TEST (Reverbs, showTheirSound)
{
    DesignSystem theme;
    PictureSheet sheet ("reverbs");

    for (const auto& [name, id, settings] : { Case { "aurora", "nightsky", { { "shimmer", 60.0f } } },
                                              Case { "woven", "fdnreverb" },
                                              Case { "separate", "fdnreverb", { { "weave", 10.0f } } },
                                              Case { "disc", "blackhole" },
                                              Case { "sparks", "supermassive" },
                                              Case { "ridges", "lustre" } })
    {
        // Both get the same settings, but only one is ever played, so sound is the only difference
        // between the two pictures.
        Reverb silent (id, settings), sounding (id, settings);
        // Declared after the engines and the theme, so the visualisers are destroyed before what
        // they were made from.
        const auto still = silent.engine->createVisualiser (theme), lively = sounding.engine->createVisualiser (theme);

        for (int frame = 0; frame < 60; ++frame)
        {
            // Three frames of noise in every twenty, which is 0.1 seconds in each two thirds of a
            // second. The last burst ends with frame 42, so the picture is taken 17 frames into
            // its tail.
            sounding.playNoise (1.0 / 30.0, frame % 20 < 3 ? 0.5f : 0.0f);
            // Both move on by the same number of frames, so that motion which runs without sound
            // doesn't count as a difference.
            still->showNextFrame();
            lively->showNextFrame();
        }

        const auto lightOf = [&] (juce::Component& visualiser) {
            const auto picture = sheet.add (visualiser, 600, 200);
            float sum = 0.0f;

            // Every other pixel in both directions is enough for a sum. The pixels are
            // premultiplied, so a transparent one counts as dark.
            for (int y = 0; y < picture.getHeight(); y += 2)
                for (int x = 0; x < picture.getWidth(); x += 2)
                    sum += picture.getPixelAt (x, y).getPixelARGB().getGreen();

            return sum;
        };

        // Measured in a statement of its own, so the silent picture always comes first on the
        // sheet.
        const float inSilence = lightOf (*still);
        EXPECT_GT (lightOf (*lively), 1.05f * inSilence) << name;
    }
}
