// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/FftPlan.h"

#include <array>
#include <span>

namespace halcyne
{

/** Turns the phases of spectra that were taken one hop apart, so that they fit together at another.

    It uses identity phase locking (Laroche and Dolson, "Improved phase vocoder time-scale modification of audio", 1999),
    and returns to the sound's own phases at every attack.
*/
class PhaseLocker
{
public:
    static constexpr int highestOrder = 12, maxBins = (1 << highestOrder) / 2 + 1;
    static constexpr int stride = 8; // so many bins are given their turn at once

    /** The next spectrum is the first, of frames of this size. */
    void reset (int frameSize) noexcept;

    void process (Bin* bins, int analysisHop, int outputHop) noexcept;

private:
    bool measure (std::span<const Bin>) noexcept;
    void lockPhases (std::span<Bin>, int analysisHop, int outputHop) noexcept;
    void turnPeaks (std::span<const int> peaks, const Bin* bins, int analysisHop, int outputHop, float* result) const noexcept;

    int size = 0;
    int frameCount = 0; // stops counting when the start is over
    float averageFlux = 0.0f;

    std::array<Bin, maxBins> previous {};
    std::array<float, maxBins> magnitudes {};
    std::array<float, maxBins + stride> turns {}; // output phase minus source phase
};

} // namespace halcyne
