// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/RealFft.h"
#include "synth/engine/SynthDisplay.h"

#include <juce_graphics/juce_graphics.h>

namespace halcyne
{

/** The spectrum of a synthesiser before or after its filters, made to be read at any volume: it is tilted so that
    music looks level, and its top follows the loudest partial. */
class TiltedSpectrum
{
public:
    /** Listens to both taps, so that the other one has settled when it is chosen. False while there is nothing to be seen,
        as in the frame before. */
    bool update (const SynthDisplay&, bool showsPost, int numColumns, float elapsedSeconds);

    /** 20 Hz to 20 kHz across the area. */
    void paint (juce::Graphics&, juce::Rectangle<float> area) const;

    /** 0..1 for each column. */
    const std::vector<float>& getHeights() const noexcept { return heights; }

private:
    static constexpr int order = 11, size = 1 << order;
    static constexpr float lowestReferenceDb = -80.0f;

    using Ring = decltype (SynthDisplay::outputRing);
    using Magnitudes = std::array<float, size / 2>;

    void listen (const Ring&, int oldest, Magnitudes&);

    RealFft fft { order };
    std::array<float, size> samples {};
    std::array<Bin, size / 2 + 1> bins {};
    Magnitudes pre {}, post {};

    float referenceDb = lowestReferenceDb, opacity = 0.0f;
    std::vector<float> heights;
};

} // namespace halcyne
