// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/filters/vcf/VCFTransformer.h"
#include "tests/support/EngineRunner.h"

#include <gtest/gtest.h>

#include <complex>

using namespace halcyne;

namespace
{
constexpr double rate = 48000.0;
constexpr double cutoff = 1000.0;

// The order is that of the "mode" parameter, which is set from these values. The first four also
// index the outputs of the ladder below.
enum Mode
{
    lowPass,
    highPass,
    bandPass,
    notch,
    comb
};

/** The frequency in cutoffs, along an axis that trapezoidal integrators bend by a tangent. */
std::complex<double> warped (double frequency)
{
    const auto bend = [] (double hz) { return std::tan (juce::MathConstants<double>::pi * hz / rate); };
    // At the cutoff this is exactly i, whatever the sample rate.
    return { 0.0, bend (frequency) / bend (cutoff) };
}

// Only the high-pass has a formula of its own, so a band-pass is expected to sound like the
// low-pass here. The resonance is unnamed because one pole has none; it stays in the signature to
// fit the function pointer of the test.
double onePoleGain (int mode, double frequency, double)
{
    const auto s = warped (frequency);
    return std::abs ((mode == highPass ? s : 1.0) / (1.0 + s));
}

double twoPoleGain (int mode, double frequency, double resonance)
{
    const auto s = warped (frequency);
    // The cube keeps the lower half of the knob gentle. At 0 the Q is 0.707, at 0.4 it is 199.3 *
    // 0.064 + 0.707 = 13.5 and at 1 it is 200, while the level falls from 1 to 0.84 and 0.25 to
    // make up for it.
    const double cube = resonance * resonance * resonance;
    const auto denominator = s * s + s / (199.3 * cube + 0.707) + 1.0;
    const double level = 1.0 / (3.0 * cube + 1.0);

    switch (mode)
    {
        case highPass:
            return level * std::abs (s * s / denominator);
        case bandPass:
            return level * std::abs (s / denominator);
        case notch:
            return level * std::abs ((s * s + 1.0) / denominator);
        default:
            return level * std::abs (1.0 / denominator);
    }
}

/** For signals too small to saturate it. */
double ladderGain (int mode, double frequency, double resonance)
{
    // The axis is not bent here, unlike that of the other two circuits: the ladder is held to the
    // plain analogue response.
    const std::complex<double> s (0.0, frequency / cutoff), pole = 1.0 / (1.0 + s);
    // Four poles at the cutoff turn the signal round and leave a quarter of it, so the loop
    // reaches a gain of 1 when 5 * resonance is 4, at a resonance of 0.8. Below that the ladder
    // rings but dies away.
    const auto entrance = 1.0 / (1.0 + 5.0 * resonance * std::pow (pole, 4)); // what the feedback leaves of the input
    const std::complex<double> outputs[] = {
        std::pow (pole, 4), std::pow (s * pole, 4), 4.0 * std::pow (s * pole * pole, 2), (1.0 + s * s) * pole * pole
    };
    return (1.0 + 0.5 * resonance) * std::abs (outputs[mode] * entrance);
}
} // namespace

TEST (VCFTransformer, hasTheResponseOfItsCircuits)
{
    struct Case
    {
        int mode, slope;
        double (*gain) (int mode, double frequency, double resonance);
        double resonance;
    };

    // The notch at slope 0 is checked against two poles, as one pole cannot make a notch. The
    // high-pass beside it has a resonance of 0.5 to show that one pole ignores it.
    for (const auto& c : { Case { lowPass, 0, onePoleGain, 0.0 },
                           Case { highPass, 0, onePoleGain, 0.5 },
                           Case { bandPass, 0, onePoleGain, 0.0 },
                           Case { notch, 0, twoPoleGain, 0.2 },
                           Case { lowPass, 1, twoPoleGain, 0.0 },
                           Case { lowPass, 1, twoPoleGain, 0.4 },
                           Case { highPass, 1, twoPoleGain, 0.4 },
                           Case { bandPass, 1, twoPoleGain, 0.4 },
                           Case { notch, 1, twoPoleGain, 0.0 },
                           Case { lowPass, 2, ladderGain, 0.0 },
                           Case { lowPass, 2, ladderGain, 0.6 },
                           Case { highPass, 2, ladderGain, 0.3 },
                           Case { bandPass, 2, ladderGain, 0.3 },
                           Case { notch, 2, ladderGain, 0.3 } })
    {
        EngineRunner runner ("vcf", rate);
        runner.set ("frequency", (float) cutoff);
        runner.set ("resonance", 100.0f * (float) c.resonance);
        runner.set ("mode", (float) c.mode);
        runner.set ("slope", (float) c.slope);
        auto impulse = signals::impulse ((int) rate);
        // The impulse is made 40 dB quieter to keep the ladder from saturating; the 40 dB are
        // added back below.
        impulse.applyGain (0.01f);
        const auto response = runner.process (impulse);

        for (const double frequency : { 250.0, 700.0, 2000.0, 4000.0 })
            EXPECT_NEAR (signals::magnitudeInDecibels (response, frequency, rate) + 40.0,
                         juce::Decibels::gainToDecibels (c.gain (c.mode, frequency, c.resonance), -200.0),
                         c.slope == 2 ? 0.15 : 0.1)
                << frequency << " Hz, mode " << c.mode << ", slope " << c.slope << ", resonance " << c.resonance;
    }
}

TEST (VCFTransformer, makesACombAtItsFrequency)
{
    EngineRunner runner ("vcf", rate);
    // 480 Hz at 48 kHz is a delay of 100 samples, so the echoes are looked for at 100 and 200 and
    // nothing at 150.
    runner.set ("frequency", 480.0f);
    runner.set ("mode", comb);

    // The middle of the knob is no feedback, and the ends are held at 0.98 either way. At 75 the
    // feedback is 0.5 and the level 0.7, so the click and its echoes are 0.7, 0.35 and 0.175.
    for (const auto& [resonance, feedback] :
         { std::pair { 0.0f, -0.98f }, { 50.0f, 0.0f }, { 75.0f, 0.5f }, { 100.0f, 0.98f } })
    {
        runner.set ("resonance", resonance);
        // Starts each pair anew, so that the echoes of the last one do not ring into it.
        runner.engine->prepare (rate, 512);
        const auto response = runner.process (signals::impulse (301));
        const float level = 1.0f - 0.6f * std::abs (feedback);

        EXPECT_NEAR (response.getSample (0, 0), level, 1.0e-4f);
        EXPECT_NEAR (response.getSample (1, 100), level * feedback, 0.01f);
        EXPECT_NEAR (response.getSample (0, 200), level * feedback * feedback, 0.02f);
        EXPECT_NEAR (response.getSample (0, 150), 0.0f, 1.0e-4f);
    }
}

TEST (VCFTransformer, glidesByOctaves)
{
    EngineRunner runner ("vcf", rate);
    const auto& filter = runner.as<VCFTransformer>().getFilter();
    runner.set ("frequency", 100.0f);
    runner.process (signals::silence (100));
    EXPECT_NEAR (filter.getFrequency(), 100.0f, 0.1f) << "starts at its frequency";

    runner.set ("frequency", 10000.0f);
    // 1500 samples, or 1/32 s, are one time constant, after which 63 % of the way is done. Counted
    // in octaves that is 100 * 100^0.632, about 1838 Hz; a glide in hertz would already be near
    // 6360.
    runner.process (signals::silence ((int) rate / 32));
    const double expected = 100.0 * std::pow (100.0, 1.0 - std::exp (-1.0));
    EXPECT_NEAR (filter.getFrequency() / expected, 1.0, 0.02);
}

TEST (VCFTransformer, turnsTheLaddersResonanceWithoutAClick)
{
    // 50 whole periods, so playing the tone twice leaves no bend at the seam.
    const auto tone = signals::sine (100.0, rate, 24000);

    for (const int mode : { lowPass, highPass, bandPass, notch })
    {
        EngineRunner runner ("vcf", rate);
        runner.set ("mode", (float) mode);
        runner.set ("slope", 2.0f);
        runner.process (tone);
        runner.set ("resonance", 60.0f);
        EXPECT_LT (signals::sharpestBend (runner.process (tone)), 0.01f) << "mode " << mode;
    }
}

TEST (VCFTransformer, singsOnlyAtItsCutoff)
{
    // A ladder whose steps are too long makes a tone of its own near the top of the spectrum.
    for (const double sampleRate : { 44100.0, 48000.0, 96000.0 })
        for (const float resonance : { 40.0f, 78.0f })
        {
            EngineRunner runner ("vcf", sampleRate);
            runner.set ("frequency", 20000.0f);
            runner.set ("resonance", resonance);
            runner.set ("slope", 2.0f);
            const auto output = runner.process (signals::impulse ((int) sampleRate));
            // Half a second after the impulse the ringing must be gone; what is left would be a
            // tone that feeds itself.
            EXPECT_LT (signals::peak (signals::from (output, (int) sampleRate / 2)), 1.0e-5f)
                << sampleRate << ", " << resonance;
        }
}
