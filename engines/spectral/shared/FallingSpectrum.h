// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "engines/spectral/shared/PublishedSpectrum.h"

#include <juce_graphics/juce_graphics.h>

namespace halcyne
{

/** A published spectrum of amplitudes as a shape from -90 dB to 0 dB, which rises at once and falls slowly. */
class FallingSpectrum
{
public:
    explicit FallingSpectrum (const PublishedSpectrum&);

    /** Moves on by one frame. False when it would look as before. */
    bool update();

    /** Closed along the bottom of the area. */
    juce::Path makeShape (juce::Rectangle<float> area, float sampleRate, juce::Range<float> frequencies) const;

    // What the pictures of such spectra have in common.

    /** Up to 20 kHz, or as far as the sample rate reaches. */
    static juce::Range<float> makeAxis (float lowest, float sampleRate);

    static void paintGrid (juce::Graphics&, juce::Rectangle<float> area, juce::Range<float> frequencies);

    /** White, in the top right corner. */
    static void paintStatus (juce::Graphics&, juce::Rectangle<float> area, const juce::String&, const juce::Font&, float alpha);

private:
    const PublishedSpectrum& source;
    std::vector<float> levels; // dB
};

} // namespace halcyne
