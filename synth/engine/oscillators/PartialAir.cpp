// SPDX-License-Identifier: AGPL-3.0-or-later
#include "synth/engine/oscillators/PartialAir.h"

namespace halcyne
{

void PartialAir::reset (size_t oscillator) noexcept
{
    constexpr juce::uint32 seeds[] { 0x12345671, 0x9e3779b9, 0x2545f491, 0x853c49e6, 0xc2b2ae35, 0x27d4eb2f };
    // Each oscillator takes its own pair of seeds, so the index must be below 3. Left and right
    // differ, which makes the noise wide.
    noise = { seeds[2 * oscillator], seeds[2 * oscillator + 1] };
    designedFor.reset();
}

void PartialAir::designBands (const PartialTable& table, double sampleRate) noexcept
{
    constexpr double q = 2.744; // neighbours meet at about half their power

    for (size_t band = 0; band < numBands; ++band)
    {
        const double centre = table.bandCentres[band];
        // A gain of 0 marks a band that render leaves silent, so a band that is skipped below
        // can't keep its former gain.
        gains[band] = 0.0f;

        if (! table.bandActive[band] || centre <= 10.0 || centre >= 0.47 * sampleRate)
            continue;

        const auto coefficients = BiquadCoefficients::bandPass (centre, q, sampleRate);
        Biquad<double> probe;
        probe.setCoefficients (coefficients);
        double energy = 0.0;

        // The summed squares of the impulse response say by how much the filter scales the power
        // of white noise. One over the root of this sum undoes it.
        for (int i = 0; i < 1024; ++i)
            energy += juce::square (probe.process (i == 0 ? 1.0 : 0.0));

        gains[band] = energy > 1.0e-12 ? (float) (1.0 / std::sqrt (energy)) : 0.0f;
        filters[band].setCoefficients (coefficients);
        filters[band].reset();
    }
}

void PartialAir::render (const PartialTable& table, juce::uint32 generation, double sampleRate, int numSamples) noexcept
{
    // An empty design differs from any generation, so the first call after a reset designs too.
    if (std::exchange (designedFor, generation) != generation)
        designBands (table, sampleRate);

    for (size_t i = 0; i < (size_t) numSamples; ++i)
    {
        const auto white = makeStereo (noise[0].nextBipolar(), noise[1].nextBipolar());

        for (size_t band = 0; band < numBands; ++band)
        {
            // Silent bands are still written, as zeros, because the voices read the same buffers
            // in every span.
            const auto filtered = gains[band] > 0.0f ? filters[band].process (white) * gains[band] : StereoSample (0.0f);
            const auto limited = StereoSample::min (StereoSample::max (filtered, -4.0f), 4.0f);
            bands[0][band][i] = leftOf (limited);
            bands[1][band][i] = rightOf (limited);
        }
    }
}

} // namespace halcyne
