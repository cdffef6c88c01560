// SPDX-License-Identifier: AGPL-3.0-or-later
#include "dsp/ThreeBandEqualiser.h"

#include <juce_dsp/juce_dsp.h>

#include <complex>

namespace halcyne
{

namespace
{
constexpr double glideSeconds = 0.005;
constexpr double lowestFrequency = 20.0;
constexpr double highestFrequencyInRate = 0.49; // as a share of the sample rate
constexpr double lowestQ = 0.1;
} // namespace

double ThreeBandEqualiser::Memory::process (double input, const Coefficients& c) noexcept
{
    const double output = c[0] * input + first;
    first = c[1] * input - c[3] * output + second;
    second = c[2] * input - c[4] * output;
    return output;
}

ThreeBandEqualiser::BandCoefficients ThreeBandEqualiser::makeCoefficients (const Settings& settings, double rate) noexcept
{
    using Maker = juce::dsp::IIR::ArrayCoefficients<double>;

    const auto make = [&] (const Band& band, double decibels, auto maker) -> Coefficients
    {
        const auto [b0, b1, b2, a0, a1, a2] =
            maker (rate,
                   juce::jmin (juce::jmax (lowestFrequency, (double) band.frequency), highestFrequencyInRate * rate),
                   juce::jmax (lowestQ, (double) band.q),
                   juce::Decibels::decibelsToGain (decibels));
        return { b0 / a0, b1 / a0, b2 / a0, a1 / a0, a2 / a0 };
    };

    const auto& [low, mid, high] = settings;
    return { make (low, 0.5 * low.gain, Maker::makeLowShelf),
             make (mid, mid.gain, Maker::makePeakFilter),
             make (high, 0.5 * high.gain, Maker::makeHighShelf) };
}

//==============================================================================
void ThreeBandEqualiser::prepare (double newSampleRate) noexcept
{
    sampleRate = newSampleRate;
    reset();
}

void ThreeBandEqualiser::reset() noexcept
{
    memories = {};
    isStarting = true;
}

void ThreeBandEqualiser::glideTowards (const Settings& settings, int numSamples) noexcept
{
    const auto share = (float) (1.0 - std::exp (-numSamples / (glideSeconds * sampleRate)));

    for (size_t i = 0; i < current.size(); ++i)
    {
        current[i].frequency += share * (settings[i].frequency - current[i].frequency);
        current[i].q += share * (settings[i].q - current[i].q);
        current[i].gain += share * (settings[i].gain - current[i].gain);
    }
}

void ThreeBandEqualiser::process (const Settings& settings, float* left, float* right, int numSamples) noexcept
{
    if (std::exchange (isStarting, false))
    {
        current = settings;
        coefficients = makeCoefficients (current, sampleRate);
    }

    glideTowards (settings, numSamples);
    const auto target = makeCoefficients (current, sampleRate);
    const bool isMoving = target != coefficients;
    BandCoefficients step;

    for (size_t band = 0; band < step.size(); ++band)
        for (size_t i = 0; i < step[band].size(); ++i)
            step[band][i] = (target[band][i] - coefficients[band][i]) / numSamples;

    for (int i = 0; i < numSamples; ++i)
    {
        if (isMoving)
            for (size_t band = 0; band < step.size(); ++band)
                for (size_t k = 0; k < step[band].size(); ++k)
                    coefficients[band][k] += step[band][k];

        double l = left[i], r = right[i];

        for (size_t s = 0; s < memories.size(); ++s)
        {
            const auto& c = coefficients[bandOfSection[s]];
            l = memories[s][0].process (l, c);
            r = memories[s][1].process (r, c);
        }

        left[i] = (float) l;
        right[i] = (float) r;
    }

    coefficients = target;
}

//==============================================================================
double ThreeBandEqualiser::gainAt (double frequency, const Settings& settings, double rate) noexcept
{
    const auto bands = makeCoefficients (settings, rate);
    const auto z = std::polar (1.0, -juce::MathConstants<double>::twoPi * frequency / rate);
    double gain = 1.0;

    for (const auto band : bandOfSection)
    {
        const auto& c = bands[band];
        gain *= std::abs ((c[0] + z * (c[1] + z * c[2])) / (1.0 + z * (c[3] + z * c[4])));
    }

    return gain;
}

} // namespace halcyne
