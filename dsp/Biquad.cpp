// SPDX-License-Identifier: AGPL-3.0-or-later
#include "dsp/Biquad.h"

namespace halcyne
{

namespace
{
using Maker = juce::dsp::IIR::ArrayCoefficients<double>;

/** Both in Hz: at a rate of 1 or 2, every cutoff would be the same. */
double withinRate (double frequency, double sampleRate) noexcept
{
    // The upper limit is applied last and wins if the two conflict. At 48000 Hz the range is 2 to
    // 23952 Hz; at a rate of 1, every frequency would end at 0.499.
    return std::min (std::max (frequency, 2.0), 0.499 * sampleRate);
}

double toGain (double decibels) noexcept
{
    // Divides by 20 because the result is a factor for amplitude, not power: 20 dB gives 10.
    return std::pow (10.0, decibels / 20.0);
}

BiquadCoefficients normalised (const std::array<double, 6>& made) noexcept
{
    // JUCE returns a0 in fourth place. Dividing by it makes it 1, so the section needs to store
    // only five numbers.
    const auto [b0, b1, b2, a0, a1, a2] = made;
    return { b0 / a0, b1 / a0, b2 / a0, a1 / a0, a2 / a0 };
}
} // namespace

BiquadCoefficients BiquadCoefficients::lowPass (double frequency, double q, double rate) noexcept
{
    return normalised (Maker::makeLowPass (rate, withinRate (frequency, rate), q));
}

BiquadCoefficients BiquadCoefficients::highPass (double frequency, double q, double rate) noexcept
{
    return normalised (Maker::makeHighPass (rate, withinRate (frequency, rate), q));
}

BiquadCoefficients BiquadCoefficients::bandPass (double frequency, double q, double rate) noexcept
{
    return normalised (Maker::makeBandPass (rate, withinRate (frequency, rate), q));
}

BiquadCoefficients BiquadCoefficients::peak (double frequency, double q, double decibels, double rate) noexcept
{
    // At 0 dB the gain is 1, numerator and denominator become equal, and the section lets
    // everything pass.
    return normalised (Maker::makePeakFilter (rate, withinRate (frequency, rate), q, toGain (decibels)));
}

BiquadCoefficients BiquadCoefficients::lowShelf (double frequency, double q, double decibels, double rate) noexcept
{
    return normalised (Maker::makeLowShelf (rate, withinRate (frequency, rate), q, toGain (decibels)));
}

BiquadCoefficients BiquadCoefficients::highShelf (double frequency, double q, double decibels, double rate) noexcept
{
    return normalised (Maker::makeHighShelf (rate, withinRate (frequency, rate), q, toGain (decibels)));
}

std::complex<double> BiquadCoefficients::responseAt (double frequency, double rate) const noexcept
{
    // This is a delay of one sample at that frequency. At 0 Hz it is 1, so the response is (b0 +
    // b1 + b2) / (1 + a1 + a2).
    const auto z = std::polar (1.0, -juce::MathConstants<double>::twoPi * frequency / rate);
    return (b0 + z * (b1 + z * b2)) / (1.0 + z * (a1 + z * a2));
}

} // namespace halcyne
