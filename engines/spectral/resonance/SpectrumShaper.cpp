// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/spectral/resonance/SpectrumShaper.h"

#include "dsp/pitch/Pitches.h"

#include <juce_audio_basics/juce_audio_basics.h>

namespace halcyne
{

namespace
{
// Works out a number per bin for the filter, the gate and the blur, and applies them to a frame in
// polar form. update() remakes a table only when its own settings or the grid have changed, and
// process() just reads the tables. They fit the grid that update() last got, so it has to run
// before process() whenever anything changes.
constexpr float referenceFrequency = 1000.0f; // of gate and shift
constexpr float gateSlope = -3.0f;            // dB in each octave above it, like pink noise
} // namespace

void SpectrumShaper::update (const Settings& newSettings, const ResonanceGrid& newGrid) noexcept
{
    const auto old = std::exchange (settings, newSettings);
    const bool isNewGrid = std::exchange (grid, newGrid) != newGrid;

    if (isNewGrid || settings.filter != old.filter)
        findFilterGains();

    if (isNewGrid || ! juce::exactlyEqual (settings.gate, old.gate))
        findGateThresholds();

    if (isNewGrid || settings.blur != old.blur)
        findBlurWeights();
}

void SpectrumShaper::findOctavesAbove (float frequency, BinValues& values) const noexcept
{
    const auto octaves = std::span (values).first (grid.getNumBins());
    const float step = grid.getBinWidth() / frequency;

    for (int k = 0; k < (int) octaves.size(); ++k)
        octaves[(size_t) k] = (float) k * step;

    // tinyMagnitude keeps bin 0 finite. The factor below turns natural logarithms into octaves: at
    // twice the frequency, 0.693 * 1.443 = 1.
    spectrum::logarithms (octaves, tinyMagnitude, octaves.data());
    juce::FloatVectorOperations::multiply (octaves.data(), std::numbers::log2e_v<float>, octaves.size());
}

void SpectrumShaper::findFilterGains() noexcept
{
    constexpr float steepest = 0.001f; // a rectangle has the same weight at its rim, and would let everything pass
    // At 0.001 only the table's last entry falls to 0, so the slope becomes a cliff at its foot.
    filterShape.setShape (std::max (settings.filter.shape, steepest));
    findOctavesAbove (settings.filter.frequency, filterGains);

    for (size_t k = 1; k < grid.getNumBins(); ++k)
        filterGains[k] = filterShape (settings.filter.depthAt (12.0f * filterGains[k]));

    // Bin 0 lies at no pitch, so it passes whatever the type, even a high-pass.
    filterGains[0] = 1.0f;
}

void SpectrumShaper::findGateThresholds() noexcept
{
    const auto thresholds = std::span (gateThresholds).first (grid.getNumBins());
    findOctavesAbove (referenceFrequency, gateThresholds);

    // Flat up to 1 kHz, then falling: a gate of -40 dB is -46 dB at 4 kHz, or -5.296 nepers, which
    // becomes an amplitude of 0.005.
    for (auto& value : thresholds)
        value = (settings.gate + gateSlope * std::max (value, 0.0f)) * nepersPerDecibel;

    spectrum::exponentials (thresholds, thresholds.data());
    thresholds[0] = 0.0f;
}

void SpectrumShaper::findBlurWeights() noexcept
{
    BinValues ones;
    ones.fill (1.0f);
    blurShape.setShape (settings.blur.shape);
    // Summing ones gives the total weight that each bin gathers, which is less near the ends.
    // Dividing by it in process() keeps a flat spectrum flat up to its edges.
    sumNeighbours (ones, blurTotals);
}

//==============================================================================
void SpectrumShaper::process (PolarSpectrum& bins) const noexcept
{
    const size_t numBins = grid.getNumBins();
    auto& magnitudes = bins.magnitudes;

    if (settings.filter.isActive())
        juce::FloatVectorOperations::multiply (magnitudes.data(), filterGains.data(), numBins);

    if (settings.gate > gateOff + 0.01f)
        for (size_t k = 0; k < numBins; ++k)
            magnitudes[k] = magnitudes[k] < gateThresholds[k] ? 0.0f : magnitudes[k];

    // An octave up is 1000 Hz, which at 11.72 Hz per bin makes 85 bins. Phases and heard move
    // along, so that they still belong to their magnitudes.
    if (const auto offset =
            (int) std::lround ((ratioOfSemitones (settings.shift) - 1.0f) * referenceFrequency / grid.getBinWidth());
        offset != 0)
        for (auto* values : { &magnitudes, &bins.phases, &bins.heard })
            shift (*values, offset);

    if (settings.blur.reach > 0)
    {
        BinValues sums;
        sumNeighbours (magnitudes, sums);

        for (size_t k = 0; k < numBins; ++k)
            magnitudes[k] = sums[k] / blurTotals[k];
    }
}

void SpectrumShaper::shift (BinValues& values, int numBins) const noexcept
{
    float *first = values.data(), *last = first + grid.getNumBins();

    // shift_right() returns where the moved values begin, or last if none remain, so the fill
    // clears just the bins left empty.
    if (numBins > 0)
        std::fill (first, std::shift_right (first, last, numBins), 0.0f);
    else
        std::fill (std::shift_left (first, last, -numBins), last, 0.0f);
}

void SpectrumShaper::sumNeighbours (const BinValues& values, BinValues& sums) const noexcept
{
    const int numBins = (int) grid.getNumBins();
    std::copy_n (values.begin(), numBins, sums.begin());

    for (int distance = 1; distance <= settings.blur.reach; ++distance)
    {
        const float weight = blurShape ((float) distance / (float) settings.blur.reach);
        // First the neighbours above each bin, then those below; the shorter length leaves out
        // those beyond either end.
        juce::FloatVectorOperations::addWithMultiply (sums.data(), values.data() + distance, weight, numBins - distance);
        juce::FloatVectorOperations::addWithMultiply (sums.data() + distance, values.data(), weight, numBins - distance);
    }
}

} // namespace halcyne
