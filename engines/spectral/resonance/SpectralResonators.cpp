// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/spectral/resonance/SpectralResonators.h"

#include <juce_audio_basics/juce_audio_basics.h>

namespace halcyne
{

namespace
{
constexpr float twoPi = juce::MathConstants<float>::twoPi;
constexpr float jitterSpan = 0.4f * twoPi;
constexpr float strongestDamping = 100.0f;
constexpr float reachOfPartial = 2.0f; // bins: half the width of a sine under the window

/** The closer the frames, the more often they excite a resonator. So each counts by its hop; at the usual one, a quarter of
    2048 samples, this undoes the frame's correction for its overlap. */
constexpr float gainPerSampleOfHop = 1.5f / 512.0f;
} // namespace

void SpectralResonators::update (const Settings& newSettings, const ResonanceGrid& newGrid) noexcept
{
    if (newSettings != settings || newGrid != grid)
    {
        settings = newSettings;
        grid = newGrid;
        findDecays();
    }

    holdsStill = latch.holds (settings.isFrozen, { getMagnitudes (0), getMagnitudes (1) }, (float) grid.hopSize / grid.sampleRate);
}

void SpectralResonators::findDecays() noexcept
{
    const auto values = std::span (binDecay).first (grid.getNumBins());
    const float binWidth = grid.getBinWidth();

    // How many times a frequency lies beyond the damping's; to the power of log2 (10) that is tenfold for each octave.
    values[0] = 1.0f;

    for (int k = 1; k < (int) values.size(); ++k)
    {
        const float frequency = (float) k * binWidth;
        values[(size_t) k] = std::max (1.0f, std::max (frequency / settings.highDamping, settings.lowDamping / frequency));
    }

    spectrum::logarithms (values, 0.0f, values.data());
    juce::FloatVectorOperations::multiply (values.data(), std::log2 (10.0f), values.size());
    spectrum::exponentials (values, values.data());

    const float nepersPerHop = -60.0f * nepersPerDecibel * (float) grid.hopSize / (settings.decaySeconds * grid.sampleRate);

    for (auto& value : values)
        value = std::min (value, strongestDamping) * nepersPerHop;

    spectrum::exponentials (values, values.data());
}

void SpectralResonators::process (
    size_t index, const PolarSpectrum& input, const HarmonicMask::Bins& mask, std::span<Bin> output, juce::Random& random) noexcept
{
    auto& channel = channels[index];
    const size_t numBins = output.size(), overlap = (size_t) (grid.frameSize / grid.hopSize);

    if (! holdsStill)
        for (size_t k = 0; k < numBins; ++k)
            channel.magnitudes[k] = channel.magnitudes[k] * binDecay[k] + channel.excitation[k];

    juce::FloatVectorOperations::multiply (channel.excitation.data(), input.magnitudes.data(), mask.weights.data(), numBins);
    const float turnPerBin = twoPi / (float) overlap;

    for (size_t k = 0; k < numBins; ++k)
    {
        const float bin = (float) (int) k, partial = mask.partials[k];
        const float inputTurn = input.phases[k] - channel.inputPhases[k];

        // Too far from its partial to sound like it, a bin follows the input, and without one rings on at its own frequency.
        const float turn = input.heard[k] > 0.0f ? inputTurn : bin * turnPerBin;
        channel.phases[k] += std::abs (partial - bin) < reachOfPartial ? partial * turnPerBin : turn;
        channel.inputPhases[k] = input.phases[k];
    }

    for (size_t k = 0; k < numBins; ++k)
        channel.phases[k] += (random.nextFloat() - 0.5f) * jitterSpan;

    spectrum::wrapPhases ({ channel.phases.data(), numBins });

    BinValues magnitudes;
    juce::FloatVectorOperations::multiply (
        magnitudes.data(), channel.magnitudes.data(), gainPerSampleOfHop * (float) grid.hopSize, numBins);
    spectrum::fromPolar (magnitudes.data(), channel.phases.data(), output);
}

} // namespace halcyne
