// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/spectral/filament/FilamentAnalysis.h"

#include <numeric>

namespace halcyne
{

namespace
{
// Finds the pitch and the tonal parts of one analysed frame from the mean magnitudes of both
// channels. The constructor makes that mean and finds its strongest bin, on which the silence test
// and the thresholds for peaks rest. A pitch is first found as a whole bin by findBestSeries and
// then refined with the channels' measured frequencies. Those are read through a reference, so the
// channels have to outlive the analysis and stay unchanged until the pitch is asked for.
constexpr size_t numBins = std::tuple_size_v<BinValues>;
constexpr size_t numHarmonics = 5;
} // namespace

FilamentAnalysis::FilamentAnalysis (const Channels& channelsToUse) noexcept : channels (channelsToUse)
{
    for (size_t k = 0; k < numBins; ++k)
        magnitudes[k] = 0.5f * (channels[0].magnitudes[k] + channels[1].magnitudes[k]);

    // Bin 0 is left out, so a constant offset can't pass for the strongest tone.
    strongestBin = (size_t) (std::max_element (magnitudes.begin() + 1, magnitudes.end()) - magnitudes.begin());
}

bool FilamentAnalysis::isSilent() const noexcept
{
    // Negated rather than written with <, so that NaN counts as silence too.
    return ! (magnitudes[strongestBin] >= 0.5e-5f);
}

std::optional<float> FilamentAnalysis::findFundamental (float lowest, float highest) const noexcept
{
    const auto ifInRange = [=] (float frequency) {
        return frequency >= lowest && frequency <= highest ? std::optional (frequency) : std::nullopt;
    };

    if (isSilent())
        return {};

    // A lone tone fits any series that has it as one of its harmonics.
    if (! hasSecondPeak())
        return ifInRange (frequencyIn (strongestBin));

    // The strongest harmonic tells the frequency most exactly.
    const size_t series = findBestSeries (lowest, highest);
    size_t bestHarmonic = 1;

    for (size_t harmonic = 2; harmonic <= numHarmonics && harmonic * series < numBins - 1; ++harmonic)
        if (magnitudes[strongestAround (harmonic * series)] > magnitudes[strongestAround (bestHarmonic * series)])
            bestHarmonic = harmonic;

    // An error in the measured frequency shrinks with the harmonic's number: if series is 10 and
    // the third harmonic was measured at 30.6, the fundamental is 10.2. When this falls outside
    // the range, the whole bin is tried instead.
    const auto exact = ifInRange (frequencyIn (strongestAround (bestHarmonic * series)) / (float) bestHarmonic);
    return exact.has_value() ? exact : ifInRange ((float) series);
}

bool FilamentAnalysis::hasSecondPeak() const noexcept
{
    const float threshold = 0.01f * magnitudes[strongestBin]; // -40 dB

    // With > to the left and >= to the right, a flat top of two bins is a peak at its first bin
    // alone, so the strongest tone can't count as its own second peak.
    for (size_t k = 2; k < numBins - 1; ++k)
        if (k != strongestBin && magnitudes[k] >= threshold && magnitudes[k] > magnitudes[k - 1] && magnitudes[k] >= magnitudes[k + 1])
            return true;

    return false;
}

/** The bin whose first harmonics have the largest product (Schroeder's harmonic product spectrum). */
size_t FilamentAnalysis::findBestSeries (float lowest, float highest) const noexcept
{
    constexpr float lowestSeries = 4.0f; // below, harmonics and their neighbours are nearly all bins, and fit any sound
    const auto limit = [] (float bin) { return std::clamp<size_t> ((size_t) bin, 1, numBins - 2); };
    size_t best = limit (std::max (lowest, lowestSeries));
    double bestProduct = 0.0;

    for (size_t bin = best; bin <= limit (std::ceil (highest)); ++bin)
    {
        double product = 1.0;

        // The small addend keeps one missing harmonic from wiping out a series. Five of them
        // multiply to 1e-60, which a float would round to zero, so the product is a double.
        for (size_t harmonic = 1; harmonic <= numHarmonics && harmonic * bin < numBins; ++harmonic)
            product *= magnitudes[strongestAround (harmonic * bin)] + 1.0e-12;

        if (product > bestProduct)
        {
            best = bin;
            bestProduct = product;
        }
    }

    return best;
}

size_t FilamentAnalysis::strongestAround (size_t bin) const noexcept
{
    size_t strongest = bin;

    // For bin 0 the subtraction wraps to a huge number, which the upper limit turns away.
    for (const size_t neighbour : { bin - 1, bin + 1 })
        if (neighbour > 0 && neighbour < numBins && magnitudes[neighbour] > magnitudes[strongest])
            strongest = neighbour;

    return strongest;
}

/** Each channel counts by its magnitude: a silent one knows no frequency. */
float FilamentAnalysis::frequencyIn (size_t bin) const noexcept
{
    // magnitudes holds half the sum, hence the 2 below. With 3 at 10.0 on the left and 1 at 10.4
    // on the right, this gives 40.4 / 4 = 10.1.
    const auto& [left, right] = channels;
    return (left.magnitudes[bin] * left.frequencies[bin] + right.magnitudes[bin] * right.frequencies[bin])
           / (2.0f * magnitudes[bin] + 1.0e-30f);
}

void FilamentAnalysis::findTonalWeights (BinValues& weights) const noexcept
{
    constexpr std::array shape { 0.6f, 0.9f, 1.0f, 0.9f, 0.6f };
    constexpr size_t reach = 24; // of the surroundings
    constexpr float quietestPeak = 0.001f, leastProminence = 4.0f;

    weights = {};

    if (isSilent())
        return;

    std::array<double, numBins + 1> sumBelow;
    sumBelow[0] = 0.0;
    // sumBelow[i] is the sum of the bins before i, so the sum of a stretch of bins takes one
    // subtraction.
    std::inclusive_scan (magnitudes.begin(), magnitudes.end(), sumBelow.begin() + 1, std::plus<double>(), 0.0);

    for (size_t k = 2; k < numBins - 2; ++k)
    {
        if (magnitudes[k] < quietestPeak * magnitudes[strongestBin] || ! standsOut (magnitudes, k))
            continue;

        const size_t first = k - std::min (k, reach), end = std::min (numBins, k + reach + 1);
        // The peak and two bins on either side are left out: for k = 100 this is the mean of bins
        // 76 to 97 and 103 to 124, 44 in all. Near the ends the stretch is cut short.
        const double surroundings =
            (sumBelow[k - 2] - sumBelow[first] + sumBelow[end] - sumBelow[k + 3]) / (double) (end - first - shape.size());

        // The shapes of close peaks overlap, and the larger weight wins.
        if (magnitudes[k] >= leastProminence * surroundings)
            for (size_t i = 0; i < shape.size(); ++i)
                weights[k - 2 + i] = std::max (weights[k - 2 + i], shape[i]);
    }
}

} // namespace halcyne
