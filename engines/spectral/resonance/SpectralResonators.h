// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "engines/spectral/resonance/HarmonicMask.h"
#include "engines/spectral/resonance/SpectrumShaper.h"
#include "engines/spectral/shared/FreezeLatch.h"

#include <juce_core/juce_core.h>

namespace halcyne
{

/** One resonator for each bin of both channels. It gathers what the mask lets in and lets it die away, at the frequency of the
    partial that let it in, with some jitter. */
class SpectralResonators
{
public:
    struct Settings
    {
        float decaySeconds = 0.5f;                        // to -60 dB
        float lowDamping = 10.0f, highDamping = 20000.0f; // Hz; beyond them the decay is ten times shorter in each octave
        bool isFrozen = false;

        bool operator== (const Settings&) const = default;
    };

    void reset() noexcept { channels = {}; }

    /** Once in each hop. */
    void update (const Settings&, const ResonanceGrid&) noexcept;
    void process (size_t channel, const PolarSpectrum& input, const HarmonicMask::Bins& mask, std::span<Bin> output, juce::Random&) noexcept;

    bool isHolding() const noexcept { return holdsStill; }

    std::span<const float> getMagnitudes (size_t channel) const noexcept
    {
        return { channels[channel].magnitudes.data(), grid.getNumBins() };
    }

private:
    struct Channel
    {
        BinValues magnitudes {}, phases {};
        BinValues excitation {}, inputPhases {}; // from the frame before
    };

    void findDecays() noexcept;

    Settings settings;
    ResonanceGrid grid;
    BinValues binDecay {};
    std::array<Channel, 2> channels;
    FreezeLatch latch;
    bool holdsStill = false;
};

} // namespace halcyne
