// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/RealFft.h"
#include "dsp/SignalRing.h"

#include <juce_graphics/juce_graphics.h>

namespace halcyne
{

/** The living spectrum behind the curves of filters: it rises quickly and falls slowly. */
class LiveSpectrum
{
public:
    LiveSpectrum();

    /** Moves on by one frame. False when there is nothing to be seen, as in the frame before. */
    bool update (const SignalRing&) noexcept;

    /** Draws 20 Hz to 20 kHz across the area, +12 dB at its top and -60 dB at its bottom. */
    void paint (juce::Graphics&, juce::Rectangle<float> area, double sampleRate) const;

private:
    static constexpr int order = 12;
    static constexpr int size = 1 << order;
    static constexpr int numBins = size / 2;

    RealFft transform { order };
    std::array<float, size> latest {};
    std::array<Bin, numBins + 1> bins {};
    std::array<float, numBins> levels; // dB
    bool showsAnything = false;
};

} // namespace halcyne
