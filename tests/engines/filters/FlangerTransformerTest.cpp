// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/filters/flanger/FlangerTransformer.h"
#include "tests/support/EngineRunner.h"

#include <gtest/gtest.h>

#include <complex>

using namespace halcyne;

namespace
{
constexpr double rate = 48000.0;
constexpr double twoPi = juce::MathConstants<double>::twoPi;

/** The delay in samples while the sweep has no range. */
double fixedDelay (double manual)
{
    // The delay runs from 0.3 to 14 ms on an exponential scale, of which the knob covers 0.15 to
    // 0.85. In the middle it is 0.3 * sqrt (14 / 0.3) = 2.05 ms, about 98.4 samples.
    return 0.001 * rate * 0.3 * std::pow (14.0 / 0.3, 0.15 + 0.7 * manual);
}

/** What a one-pole low-pass that goes this share of the way in a sample answers. */
std::complex<double> lowPass (double share, std::complex<double> z)
{
    // Comes from y += share * (x - y), where dividing by z is a delay of one sample. At zero
    // frequency z is 1 and so is the answer.
    return share / (1.0 - (1.0 - share) / z);
}
} // namespace

TEST (FlangerTransformer, makesTheCombOfItsLoop)
{
    struct Case
    {
        float manual, colour, tone;
    };

    for (const auto& c : { Case { 0.0f, 0.0f, 60.0f }, Case { 50.0f, 50.0f, 100.0f }, Case { 100.0f, 90.0f, 0.0f } })
    {
        EngineRunner runner ("flanger", rate);
        // Without a range the sweep cannot move the delay, so a single impulse response describes
        // the engine.
        runner.set ("range", 0.0f);
        runner.set ("manual", c.manual);
        runner.set ("color", c.colour);
        runner.set ("tone", c.tone);
        auto impulse = signals::impulse ((int) rate);
        // These 40 dB are added back where the response is measured.
        impulse.applyGain (0.01f);
        const auto response = runner.process (impulse);

        for (const double frequency : { 60.0, 300.0, 1000.0, 3000.0 })
        {
            const auto z = std::polar (1.0, twoPi * frequency / rate);
            const auto delay = std::polar (1.0, -twoPi * frequency / rate * fixedDelay (0.01 * c.manual));
            // The tone scales the share of a 7 kHz low-pass from 0.35 to 1. A tone of 60 gives
            // 0.74.
            const double tone = (1.0 - std::exp (-twoPi * 7000.0 / rate)) * (0.35 + 0.0065 * c.tone);
            // What goes round the loop loses its lows below about 120 Hz and some of its highs. At
            // colour 90 the factor is 0.98 * 0.9^0.75, about 0.906, and it has to stay under 1 or
            // the loop would grow.
            const auto loop = 0.98 * std::pow (0.01 * c.colour, 0.75)
                              * (1.0 - lowPass (1.0 - std::exp (-twoPi * 120.0 / rate), z)) * lowPass (tone, z);
            // The output is the delayed signal plus all its returns, a geometric series. With
            // colour 0 the loop is zero and the expected level is 0 dB at every frequency.
            EXPECT_NEAR (signals::magnitudeInDecibels (response, frequency, rate) + 40.0,
                         juce::Decibels::gainToDecibels (std::abs (delay / (1.0 - loop * delay))),
                         0.15)
                << frequency << " Hz, manual " << c.manual << ", colour " << c.colour;
        }
    }
}

TEST (FlangerTransformer, sweepsWithTheHostAndStopsForTheMatrix)
{
    EngineRunner runner ("flanger", rate);
    // A reference, so each later run shows in it without asking again.
    const auto& display = runner.as<FlangerTransformer>().getCore().getDisplay();
    runner.set ("sync", 1.0f);
    runner.set ("beatdiv", 11.0f); // a quarter note
    runner.context.tempo = 120.0;
    // A quarter note at 120 BPM lasts half a second, so an eighth of a second is a quarter of the
    // sweep.
    runner.process (signals::silence ((int) rate / 8));
    EXPECT_NEAR (display.phase, 0.25f, 0.001f);

    runner.set ("matrix", 1.0f);
    runner.process (signals::silence ((int) rate / 8));
    EXPECT_NEAR (display.phase, 0.25f, 0.001f);

    // A reset must not send the frozen sweep back to its start.
    runner.engine->reset();
    runner.process (signals::silence (100));
    EXPECT_NEAR (display.phase, 0.25f, 0.001f) << "the comb was found by ear";

    EngineRunner reopened ("flanger", rate);
    reopened.engine->setCustomState (runner.engine->getCustomState());
    // The restored phase has to hold through these samples, although "matrix" is still off.
    reopened.process (signals::silence (100)); // an engine that plays on gets its parameters a little later
    reopened.set ("matrix", 1.0f);
    reopened.process (signals::silence (100));
    EXPECT_EQ (reopened.as<FlangerTransformer>().getCore().getDisplay().phase, display.phase);

    runner.set ("width", 100.0f);
    runner.process (signals::silence (4800));
    EXPECT_GT (std::abs (display.milliseconds[1] - display.milliseconds[0]), 0.5f) << "the right side is ahead";
    runner.set ("width", 0.0f);
    // The two sides need time to come together after the width is turned down.
    runner.process (signals::silence (24000));
    EXPECT_NEAR (display.milliseconds[1], display.milliseconds[0], 0.001f);

    runner.set ("matrix", 0.0f);
    runner.context.tempo = 0.0; // the host has none: the free rate of 0.4 Hz
    // From the frozen 0.25 the sweep goes on at 0.4 Hz, which adds 0.4 * 0.125 = 0.05.
    runner.process (signals::silence ((int) rate / 8));
    EXPECT_NEAR (display.phase, 0.3f, 0.001f);
    // With the sweep moving again there is no phase to keep, so the state is empty.
    EXPECT_TRUE (runner.engine->getCustomState().isVoid());
}
