// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/RealFft.h"

#include <array>
#include <span>

namespace halcyne
{

/** The bands of the vocoder and the spectral gate, spaced logarithmically from 80 Hz to 20 kHz, and the modifier's level in
    each of them. */
class SpectralBands
{
public:
    static constexpr int maxBands = 128;
    static constexpr float lowestFrequency = 80.0f, highestFrequency = 20000.0f;

    using Values = std::array<float, maxBands>;

    /** How something rises and falls from frame to frame. */
    struct Ballistics
    {
        Ballistics (float attackMilliseconds, float releaseMilliseconds, float frameRate) noexcept;

        void follow (float& value, float target) const noexcept { value += (target - value) * (target > value ? attack : release); }

        float attack, release; // shares of the way
    };

    void reset() noexcept { envelopes = {}; }

    /** Each band gets one bin at least, as long as there are bins. */
    void setLayout (int numBands, float binWidth, int numBins) noexcept;

    /** Moves the envelopes towards the mean magnitudes of a frame. */
    void follow (std::span<const Bin> modifier, const Ballistics&) noexcept;

    std::span<const float> getEnvelopes() const noexcept { return { envelopes.data(), count }; }

    /** Scales each band and silences what lies outside all of them. Returns the mean gain. */
    float apply (const Values& gains, std::span<Bin> carrier) const noexcept;

private:
    size_t count = 0;
    float binWidth = 0.0f;
    std::array<size_t, maxBands + 1> edges {}; // the first bin of each band
    Values envelopes {};
};

} // namespace halcyne
