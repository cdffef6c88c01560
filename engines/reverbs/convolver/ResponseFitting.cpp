// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/reverbs/convolver/ResponseFitting.h"

#include <numbers>
#include <numeric>

namespace halcyne
{

namespace
{
using Audio = juce::AudioBuffer<float>;
using Rates = MultiRateConvolver::Rates;

constexpr int longFrom = 262144; // samples

/** Takes what is below -80 dB off both ends. The pre-delay stays. */
void trimSilence (ImpulseResponse& response)
{
    auto* const* channels = response.audio.getArrayOfWritePointers();
    const auto isSilent = [&] (int i) { return std::max (std::abs (channels[0][i]), std::abs (channels[1][i])) < 1.0e-4f; };
    int start = response.preDelay, end = response.length();

    while (end > start + 1 && isSilent (end - 1))
        --end;

    while (start + 1 < end && isSilent (start))
        ++start;

    for (int channel : { 0, 1 })
        std::shift_left (channels[channel] + response.preDelay, channels[channel] + end, start - response.preDelay);

    response.audio.setSize (2, response.preDelay + end - start, true);
}

/** The same room has more samples at a higher rate, and more energy with them. So its energy counts as at 48 kHz. */
double playingGain (const ImpulseResponse& response, bool isLong)
{
    constexpr double referenceRate = 48000.0;
    const double left = energyOf (response.audio, 0), right = energyOf (response.audio, 1);
    const double rateGain = std::sqrt (referenceRate / response.sampleRate);

    if (isLong)
        return left + right > 1.0e-30 ? rateGain / std::sqrt (left + right) : 1.0;

    return std::max (left, right) >= 1.0e-8 ? 0.125 * rateGain / std::sqrt (std::max (left, right)) : 1.0;
}

constexpr int sincReach = 12, sincSteps = 1024; // zero crossings on each side, and entries for each

/** One side of a sinc under a Hann window. */
std::vector<float> makeSinc()
{
    std::vector<float> table ((size_t) (sincReach * sincSteps + 2), 0.0f);
    table[0] = 1.0f;

    for (size_t i = 1; i < sincReach * sincSteps; ++i)
    {
        const double x = std::numbers::pi * (double) i / sincSteps;
        table[i] = (float) (std::sin (x) / x * (0.5 + 0.5 * std::cos (x / sincReach)));
    }

    return table;
}

/** The same filter at another rate: its gain and its timing stay, and what the rate can't hold goes. The step is the
    old rate over the new one. */
Audio convertRate (const Audio& source, double step)
{
    static const auto sinc = makeSinc();
    const double band = std::min (1.0, 1.0 / step), reach = sincReach / band;
    const int last = source.getNumSamples() - 1;
    const float *left = source.getReadPointer (0), *right = source.getReadPointer (1);

    Audio result (2, (int) ((last + reach) / step) + 1);
    auto* const* to = result.getArrayOfWritePointers();

    for (int i = 0; i < result.getNumSamples(); ++i)
    {
        const double place = i * step;
        float sumLeft = 0.0f, sumRight = 0.0f;

        for (int j = std::max (0, (int) (place - reach + 1.0)), end = std::min (last, (int) (place + reach)); j <= end; ++j)
        {
            const float weight = sinc[(size_t) (int) (std::abs (j - place) * band * sincSteps + 0.5)];
            sumLeft += weight * left[j];
            sumRight += weight * right[j];
        }

        to[0][i] = sumLeft;
        to[1][i] = sumRight;
    }

    result.applyGain ((float) (band * step));
    return result;
}
} // namespace

double energyOf (const Audio& audio, int channel) noexcept
{
    const float* samples = audio.getReadPointer (channel);
    return std::inner_product (samples, samples + audio.getNumSamples(), samples, 0.0);
}

std::shared_ptr<MultiRateConvolver> makeConvolver (ImpulseResponse response, int loadedLength, double hostRate)
{
    const juce::ScopedNoDenormals noDenormals;
    const auto rates = response.length() - response.preDelay >= longFrom ? Rates::three : Rates::one;
    const bool isLong = loadedLength >= longFrom;

    if (! isLong)
        trimSilence (response);

    response.audio.applyGain ((float) playingGain (response, isLong));

    if (! juce::approximatelyEqual (response.sampleRate, hostRate))
        response.audio = convertRate (response.audio, response.sampleRate / hostRate);

    return std::make_shared<MultiRateConvolver> (response.audio, hostRate, rates);
}

} // namespace halcyne
