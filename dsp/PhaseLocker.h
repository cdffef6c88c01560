// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/FftPlan.h"

#include <array>
#include <span>

namespace halcyne
{

/** Turns the phases of spectra that were taken one hop apart, so that they fit together at another.

    It uses identity phase locking (Laroche and Dolson, "Improved phase vocoder time-scale modification of audio", 1999),
    and returns to the sound's own phases at every attack. All channels share their peaks, turns and attacks: if each had its
    own, what they have in common would cancel in mono.
*/
class PhaseLocker
{
public:
    static constexpr int highestOrder = 12, maxBins = (1 << highestOrder) / 2 + 1;
    static constexpr int stride = 8; // so many bins are given their turn at once
    static constexpr size_t maxChannels = 2;

    using Channels = std::span<Bin* const>; // the spectrum of each; always as many until the next reset()

    /** The next spectrum is the first, of frames of this size. */
    void reset (int frameSize) noexcept;

    void process (Channels, int analysisHop, int outputHop) noexcept;

    /** The source has jumped to here: the next spectra go on from these as they would have from the last ones. */
    void jumpTo (Channels) noexcept;

private:
    size_t getNumBins() const noexcept { return (size_t) size / 2 + 1; }

    bool measure (Channels) noexcept;
    void lockPhases (Channels, int analysisHop, int outputHop) noexcept;
    void turnPeaks (std::span<const int> peaks, Channels, int analysisHop, int outputHop, float* result) const noexcept;
    Bin findChange (Channels, size_t bin) const noexcept;
    void keep (Channels) noexcept;

    int size = 0;
    int frameCount = 0; // stops counting when the start is over
    float averageFlux = 0.0f;

    std::array<std::array<Bin, maxBins>, maxChannels> previous {};
    std::array<float, maxBins> magnitudes {};     // the mean of the channels
    std::array<float, maxBins + stride> turns {}; // output phase minus source phase
};

} // namespace halcyne
