// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/synth/visualiser/FilterResponse.h"

namespace halcyne
{

namespace
{
using Complex = std::complex<double>;

constexpr double pictureRate = 44100.0; // the picture is the same in every host

// Magnitude of a one-pole low-pass at frequency / cutoff: 1 at zero, about 0.707 at a ratio of 1.
// Multiplied by the ratio it is the magnitude of the matching high-pass, which ladder() uses for
// its mixed shapes.
double onePoleGain (double ratio)
{
    return 1.0 / std::sqrt (1.0 + ratio * ratio);
}
} // namespace

FilterResponse::FilterResponse (const SynthFilterSettings& s)
    : settings (s), coefficients (computeSynthFilterCoefficients (s, pictureRate))
{}

Complex FilterResponse::operator() (double frequency) const
{
    const double ratio = frequency / settings.cutoff, angle = juce::MathConstants<double>::twoPi * frequency / pictureRate;

    switch (settings.structure.model)
    {
        case SynthFilterModel::ladder:
        case SynthFilterModel::zdf:
            return ladder (ratio);

        case SynthFilterModel::comb: // its loop averages two samples, which damps and adds half a sample
            // The loop's delay is pictureRate / cutoff + 0.5 samples, so a cutoff of 441 Hz gives
            // 100.5; the cosine is the loss of the averaging.
            return 1.0
                   / (1.0
                      - coefficients.combFeedback * std::cos (0.5 * angle)
                            * std::polar (1.0, -(pictureRate / settings.cutoff + 0.5) * angle));

        case SynthFilterModel::lpg:
            return onePoleGain (ratio);

        case SynthFilterModel::vowel:
            return vowel (angle);

        // Leaves the switch for the unity gain at the end, a flat line.
        case SynthFilterModel::shift:
            break;
    }

    return 1.0;
}

/** Four analogue one-poles in a loop. */
Complex FilterResponse::ladder (double ratio) const
{
    constexpr double smallestLoop = 1.0e-6; // at full resonance it is 0 at the cutoff
    // high is 1 - low, that is jr / (1 + jr), so the two always add up to the input.
    const auto low = 1.0 / Complex (1.0, ratio), high = 1.0 - low;
    const auto twoLows = low * low, twoHighs = high * high;
    // At the cutoff low to the fourth is -0.25, so the loop comes to 1 - resonance.
    auto loop = 1.0 + 4.0 * settings.resonance * twoLows * twoLows;

    if (std::norm (loop) < smallestLoop * smallestLoop)
        loop = smallestLoop;

    switch (settings.structure.type)
    {
        case SynthFilterType::lowPass:
            return twoLows * twoLows / loop;
        case SynthFilterType::bandPass:
            // At the cutoff twoLows * twoHighs is 0.25; the 4 brings the peak to 1 without
            // resonance.
            return 4.0 * twoLows * twoHighs / loop;
        case SynthFilterType::highPass:
            return twoHighs * twoHighs / loop;
        case SynthFilterType::multi:
            break;
    }

    // Magnitudes alone, without phase or resonance: two low-pass poles and no high-pass ones give
    // 0.5 at the cutoff.
    return std::pow (onePoleGain (ratio), settings.structure.lpPoles) * std::pow (ratio * onePoleGain (ratio), settings.structure.hpPoles);
}

Complex FilterResponse::vowel (double angle) const
{
    const auto& c = coefficients;
    const auto delay = std::polar (1.0, -angle);
    Complex sum;

    // Two-pole sections in parallel. They are added as complex numbers because their phases decide
    // where neighbours reinforce or cancel each other.
    for (size_t i = 0; i < c.numFormants; ++i)
        sum += (double) (c.formantB0[i] * c.formantGain[i]) / (1.0 + delay * ((double) c.formantA1[i] + delay * (double) c.formantA2[i]));

    return (double) (c.vowelGain * c.vowelSmoothing) * sum / (1.0 - (1.0 - c.vowelSmoothing) * delay);
}

} // namespace halcyne
