// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <array>

namespace halcyne
{

/** The band that Aperture lets through, and the gain that it gives each bin. The sound and the picture both come from it. */
struct ApertureBand
{
    static constexpr int order = 11, frameSize = 1 << order, numBins = frameSize / 2 + 1;
    using Gains = std::array<float, numBins>;

    float low = 500.0f, high = 2000.0f; // Hz, in either order
    float slope = 0.0f;                 // 0 is a brick wall, 1 the gentlest edge
    float tilt = 0.0f;                  // dB at the upper edge; the lower one has the opposite
    bool isInverted = false;
    float sampleRate = 44100.0f;

    bool operator== (const ApertureBand&) const = default;

    void findGains (Gains&) const noexcept;
};

} // namespace halcyne
