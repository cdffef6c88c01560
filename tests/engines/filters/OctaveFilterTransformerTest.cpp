// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/filters/octave/OctaveFilterTransformer.h"
#include "tests/support/EngineRunner.h"

#include <gtest/gtest.h>

using namespace halcyne;

namespace
{
/** The gain at a frequency of three band-pass stages in a row, tuned to another; 12 dB at the most. */
double bandGain (double frequency, double centre, double q, double rate)
{
    // A digital filter tuned through a tangent is squeezed towards half the sample rate. Both
    // frequencies go through the same bend, so w is exactly 1 at the centre at each rate.
    const auto warp = [rate] (double hz) { return std::tan (juce::MathConstants<double>::pi * hz / rate); };
    const double w = warp (frequency) / warp (centre);
    // One stage gains as much as its peak at w = 1, so three gain its cube. A q of 0.2 gives 1.56
    // and a cube of 3.8, still left alone; a q of 1 gives 15 and 3375, which the last factor
    // brings down to 4, or 12 dB.
    const double peak = 1.0 + 14.0 * q * q;
    return std::pow (w / std::hypot (1.0 - w * w, w / peak), 3.0) * std::min (1.0, 4.0 / std::pow (peak, 3.0));
}

signals::Signal respond (EngineRunner& runner, double rate)
{
    return runner.process (signals::impulse ((int) rate));
}
} // namespace

TEST (OctaveFilterTransformer, sweepsFromBandToBand)
{
    struct Case
    {
        float position, q;
        double centre;
    };

    for (double rate : { 44100.0, 192000.0 })
    {
        // The position runs in percent over ten bands an octave apart, so a third of the way is
        // three of the nine steps: 31.5 Hz becomes 250 Hz.
        for (const auto& c : { Case { 0.0f, 0.0f, 31.5 }, Case { 100.0f / 3.0f, 20.0f, 250.0 }, Case { 100.0f, 100.0f, 16000.0 } })
        {
            EngineRunner runner ("octave_filter", rate);
            runner.set ("freq", c.position);
            runner.set ("Q", c.q);
            const auto response = respond (runner, rate);

            for (double frequency : { 0.5 * c.centre, c.centre })
                EXPECT_NEAR (signals::magnitudeInDecibels (response, frequency, rate),
                             juce::Decibels::gainToDecibels (bandGain (frequency, c.centre, 0.01 * c.q, rate)),
                             0.1)
                    << frequency << " Hz at " << rate;
        }
    }
}

TEST (OctaveFilterTransformer, playsTheWholeBankAtTheLevelsOfItsBands)
{
    EngineRunner runner ("octave_filter");
    runner.set ("mode", 1.0f);
    runner.set ("Q", 60.0f);

    // Each band is closed first, so that what is heard at 4 kHz can come from nothing but the
    // skirt of the 1 kHz band, which is opened halfway.
    for (const auto& band : OctaveFilterTransformer::bandNames)
        runner.set (band.parameterId, 0.0f);

    runner.set ("b1k", 50.0f);
    const auto response = respond (runner, 48000.0);
    EXPECT_NEAR (signals::magnitudeAt (response, 1000.0, 48000.0), 0.5 * bandGain (1000.0, 1000.0, 0.6, 48000.0), 0.1);
    EXPECT_NEAR (signals::magnitudeAt (response, 4000.0, 48000.0), 0.5 * bandGain (4000.0, 1000.0, 0.6, 48000.0), 0.001);
}

TEST (OctaveFilterTransformer, boundsItsOutputByTheClip)
{
    EngineRunner runner ("octave_filter");
    runner.set ("Q", 100.0f);
    runner.set ("clip", 100.0f);
    // Five of nine steps put the band on the 1 kHz tone, where a full Q lifts it by 12 dB into the
    // clip. The bound is 1 / tanh (4), about 1.0007.
    runner.set ("freq", 100.0f * 5.0f / 9.0f);
    EXPECT_NEAR (signals::peak (runner.process (signals::sine (1000.0, 48000.0, 24000))), 1.0 / std::tanh (4.0), 0.001);
}

TEST (OctaveFilterTransformer, changesWithoutAClick)
{
    const auto tone = signals::sine (125.0, 48000.0, 24000, 0.1f);

    for (const auto* parameter : { "freq", "drive", "clip", "mode", "Q" })
    {
        EngineRunner runner ("octave_filter");
        runner.set ("freq", 100.0f * 2.0f / 9.0f);
        runner.set ("Q", 0.0f);
        // The first run lets the filter settle on the tone, so the bend measured in the second
        // comes from the changed parameter.
        runner.process (tone);
        // The mode is a switch and takes 1; the knobs go to 40. The name is made a string because
        // comparing two char pointers would compare addresses.
        runner.set (parameter, std::string (parameter) == "mode" ? 1.0f : 40.0f);
        EXPECT_LT (signals::sharpestBend (runner.process (tone)), 0.002f) << parameter;
    }
}
