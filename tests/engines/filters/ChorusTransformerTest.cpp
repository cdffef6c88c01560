// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/filters/chorus/ChorusTransformer.h"
#include "tests/support/EngineRunner.h"

#include <gtest/gtest.h>

using namespace halcyne;

namespace
{
constexpr double rate = 48000.0;

// Finds the first of the largest samples by signed value, so a negative peak does not count.
int positionOfPeak (const signals::Signal& signal, int channel)
{
    const auto* samples = signal.getReadPointer (channel);
    return (int) (std::max_element (samples, samples + signal.getNumSamples()) - samples);
}
} // namespace

TEST (ChorusTransformer, darkensItsVoicesByTheTone)
{
    struct Case
    {
        float tone;
        double cutoff;
    };

    // The cutoff rises by a power of 18 over the range of the tone, so at half it is 1000 * sqrt
    // (18), about 4243 Hz.
    for (const auto& c : { Case { 0.0f, 1000.0 }, Case { 50.0f, 1000.0 * std::sqrt (18.0) } })
    {
        EngineRunner runner ("chorus", rate);
        runner.set ("depth", 0.0f);
        runner.set ("width", 0.0f);
        runner.set ("tone", c.tone);
        // Half a second of silence lets the new settings arrive before the impulse does.
        runner.process (signals::silence ((int) rate / 2));
        const auto response = runner.process (signals::impulse ((int) rate / 2));

        // Three voices that say the same at the same time add up to the root of three.
        const double level = juce::Decibels::gainToDecibels (std::sqrt (3.0));
        EXPECT_NEAR (signals::magnitudeInDecibels (response, 200.0, rate), level, 0.1);
        EXPECT_NEAR (signals::magnitudeInDecibels (response, c.cutoff, rate), level - 3.01, 0.1);
        EXPECT_EQ (signals::peak (signals::from (response, 0)), signals::peak (signals::from (response, 960)))
            << "nothing comes before 20 ms";
    }
}

TEST (ChorusTransformer, swingsItsVoicesAboutTwentyMilliseconds)
{
    EngineRunner runner ("chorus", rate);
    runner.set ("rate", 0.5f);
    runner.set ("depth", 100.0f);
    runner.set ("width", 100.0f); // of two voices, one is heard on each side
    runner.set ("voices", 0.0f);
    // At 0.5 Hz two seconds are one whole cycle, so the sweep is back at its start when the first
    // impulse comes.
    runner.process (signals::silence ((int) rate * 2));

    for (int step = 0; step < 8; ++step)
    {
        const auto echo = runner.process (signals::impulse ((int) rate / 4));
        // Each run lasts a quarter of a second, an eighth of the cycle. The echo is heard about 20
        // ms later, by which time the sweep has moved on by another hundredth.
        const double turn = 0.125 * step + 0.5 * 0.02;
        // The swing is 10 ms, or 480 samples, each way. At step 2 the turn is 0.26, so the left
        // echo comes near sample 1439 and the right one near 481.
        const double swing = 480.0 * std::sin (juce::MathConstants<double>::twoPi * turn);
        EXPECT_NEAR (positionOfPeak (echo, 0), 960.0 + swing, 12.0) << step;
        EXPECT_NEAR (positionOfPeak (echo, 1), 960.0 - swing, 12.0) << step;
    }
}
