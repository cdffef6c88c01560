// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/pitch/VocoderSpectrum.h"
#include "dsp/SpectralFrame.h"

#include <array>

namespace halcyne
{

/** The pitch shifter of shimmers and of the synthesiser's voices: a phase vocoder of one channel and one size, which
    locks the phases around each peak.

    The output comes 1024 samples late and three times as loud. It counts in bins, so it needs no sample rate; only the
    constructor allocates.
*/
class StftShifter
{
public:
    static constexpr int order = 10, latency = 1 << order;

    void reset() noexcept;

    /** A ratio of 2 is an octave up. It is looked at once in 256 samples. */
    float processSample (float input, float ratio) noexcept
    {
        return frame.processSample (input, [this, ratio] { shift (ratio); });
    }

private:
    static constexpr int numBins = latency / 2 + 1;

    void shift (float ratio) noexcept;
    void move (float ratio) noexcept;
    std::span<const int> findPeaks() noexcept;
    void lockTo (std::span<const int> peaks, float ratio) noexcept;

    SpectralFrame frame { order };
    VocoderSpectrum bins { numBins };
    std::array<int, numBins> peakList {};
};

} // namespace halcyne
