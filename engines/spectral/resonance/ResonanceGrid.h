// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <cstddef>

namespace halcyne
{

/** How the resonance field's frames cut up frequency and time at the moment. */
struct ResonanceGrid
{
    float sampleRate = 48000.0f;
    int frameSize = 0, hopSize = 0;

    bool operator== (const ResonanceGrid&) const = default;

    size_t getNumBins() const noexcept { return (size_t) frameSize / 2 + 1; }
    float getBinWidth() const noexcept { return sampleRate / (float) frameSize; }
};

} // namespace halcyne
