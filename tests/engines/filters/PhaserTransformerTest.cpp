// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/filters/phaser/PhaserTransformer.h"
#include "tests/support/EngineRunner.h"

#include <gtest/gtest.h>

#include <complex>

using namespace halcyne;

namespace
{
constexpr double rate = 48000.0;
constexpr double twoPi = juce::MathConstants<double>::twoPi;

/** The answer of one section, a second-order all-pass with a Q of a half, at a point of the unit circle. */
std::complex<double> sectionAnswer (double notch, std::complex<double> z)
{
    const double w = twoPi * notch / rate;
    // A Q of a half makes the usual sin (w) / (2 Q) plain sin (w). The numerator has the
    // denominator's coefficients in reverse, which keeps the gain at 1 and turns the phase by half
    // a turn at the notch.
    const double a1 = -2.0 * std::cos (w) / (1.0 + std::sin (w)), a2 = (1.0 - std::sin (w)) / (1.0 + std::sin (w));
    return (a2 + a1 / z + 1.0 / (z * z)) / (1.0 + a1 / z + a2 / (z * z));
}

/** The gain of a phaser whose sweep stands still, which puts both banks around the middle of 40 Hz and 12 kHz. */
double expectedGain (double frequency, int numSections, double feedback, double spread, double stereo)
{
    const auto z = std::polar (1.0, twoPi * frequency / rate);
    const int bankSize = numSections / 2;
    std::complex<double> cascade = 1.0;

    for (int i = 0; i < numSections; ++i)
    {
        // A bank of one section sits in the middle; the test also keeps the division from being
        // one by zero.
        const double place = bankSize > 1 ? (double) (i % bankSize) / (bankSize - 1) - 0.5 : 0.0;
        // Neighbouring sections move apart in opposite directions with stereo. Four sections with
        // spread and stereo at 0.5 lie at -1 + 0.4 and 1 - 0.4 octaves from the middle of 693 Hz,
        // so at about 457 and 1050 Hz, each twice.
        const double octaves = 4.0 * spread * place + (i % 2 == 0 ? 0.8 : -0.8) * stereo;
        cascade *= sectionAnswer (std::sqrt (40.0 * 12000.0) * std::exp2 (octaves), z);
    }

    // Closes the feedback loop around the whole cascade, with one sample of delay and at most 0.95
    // of the signal coming back.
    cascade /= 1.0 - 0.95 * feedback * cascade / z;
    // Half of the dry signal is added. Without feedback the cascade has a gain of 1, so the sum
    // ranges from 0.5 / 1.2 = 0.42 in a notch to 1.5 / 1.2 = 1.25.
    return std::abs (cascade + 0.5) / 1.2;
}
} // namespace

TEST (PhaserTransformer, hasTheNotchesOfItsSections)
{
    struct Case
    {
        float stages, feedback, spread, stereo;
    };

    for (const auto& c : { Case { 0.0f, 0.0f, 50.0f, 0.0f },
                           Case { 1.0f, 0.0f, 50.0f, 50.0f },
                           Case { 1.0f, 60.0f, 20.0f, 0.0f },
                           Case { 2.0f, -80.0f, 100.0f, 100.0f } })
    {
        EngineRunner runner ("phaser", rate);
        runner.set ("depth", 0.0f);
        runner.set ("stages", c.stages);
        runner.set ("feedback", c.feedback);
        runner.set ("spread", c.spread);
        runner.set ("stereo", c.stereo);
        // A tenth of a second for the knobs to arrive, so that the impulse meets a filter at rest.
        runner.process (signals::silence ((int) rate / 10));

        auto impulse = signals::impulse ((int) rate);
        impulse.applyGain (0.01f);
        const auto response = runner.process (impulse);
        // The stages 0, 1 and 2 stand for 2, 4 and 6 sections.
        const int numSections = 2 + 2 * (int) c.stages;

        for (const double frequency : { 200.0, 500.0, 900.0, 2500.0 })
            for (const int channel : { 0, 1 })
                EXPECT_NEAR (100.0 * signals::magnitudeAt (response, frequency, rate, channel),
                             expectedGain (frequency,
                                           numSections,
                                           0.01 * c.feedback,
                                           0.01 * c.spread,
                                           channel == 0 ? 0.0 : 0.01 * c.stereo),
                             0.02)
                    << frequency << " Hz, stages " << c.stages << ", channel " << channel;
    }
}

TEST (PhaserTransformer, risesForLongerThanItFalls)
{
    EngineRunner runner ("phaser", rate);
    runner.set ("rate", 1.0f);
    runner.set ("depth", 100.0f);
    // Without spread the first notch follows the sweep itself, so its range can be compared with
    // 40 Hz and 12 kHz.
    runner.set ("spread", 0.0f);
    const auto& core = runner.as<PhaserTransformer>().getCore();
    int rising = 0, falling = 0;
    float last = 0.0f, lowest = 1.0e6f, highest = 0.0f;

    // 200 steps of 10 ms are two turns at 1 Hz. The first is for settling, and the 100 steps of
    // the second are shared out between rising and falling, so the counts read as percent.
    for (int i = 0; i < 200; ++i)
    {
        runner.process (signals::silence ((int) rate / 100));
        const float now = core.getNotch (0);

        if (i >= 100) // the second turn
        {
            ++(now > last ? rising : falling);
            lowest = std::min (lowest, now);
            highest = std::max (highest, now);
        }

        last = now;
    }

    EXPECT_NEAR (rising, 65, 3);
    EXPECT_NEAR (falling, 35, 3);
    EXPECT_NEAR (lowest / 40.0f, 1.0f, 0.1f);
    EXPECT_NEAR (highest / 12000.0f, 1.0f, 0.1f);
}
