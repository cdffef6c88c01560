// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/RealFft.h"
#include "engines/spectral/shared/BinValues.h"

namespace halcyne
{

/** Where Filament moves a component, and how much of it. Frequencies are counted in bins. */
struct FilamentLaw
{
    float fundamental = 1.0f;
    float stretch = 0.0f; // -1..1
    float curve = 0.0f;   // 0 respaces evenly, 1 like a stiff string
    float order = 0.0f;   // towards 1 it thins the even harmonics, towards -1 the odd ones
    float focus = 1.0f;   // the share of what isn't tonal that stays in its place

    float move (float frequency) const noexcept;
    float gainAt (float frequency) const noexcept;
};

/** The phase vocoder of one of Filament's channels. Frequencies are counted in bins. */
class FilamentChannel
{
public:
    static constexpr int order = 12, frameSize = 1 << order, hopSize = frameSize / 4;

    void reset() noexcept { lastPhases = synthesisPhases = {}; }

    void analyse (std::span<const Bin>) noexcept;

    /** Makes the output's spectrum from what was analysed last. */
    void retune (const FilamentLaw&, const BinValues& tonalWeights, std::span<Bin> output) noexcept;

    BinValues magnitudes {}, frequencies {}, outputMagnitudes {};

private:
    /** What decides the phase in a bin of the output. */
    struct Origin
    {
        int bin = -1; // none
        float frequency = 0.0f, ratio = 1.0f;
    };

    void moveComponents (const FilamentLaw&, const BinValues& tonalWeights) noexcept;
    void turnPhases() noexcept;
    void lockPhasesToPeaks() noexcept;

    BinValues phases {}, lastPhases {}, synthesisPhases {};
    std::array<Origin, std::tuple_size_v<BinValues>> origins;
};

/** True for a bin above the two neighbours on either side. */
inline bool standsOut (const BinValues& magnitudes, size_t k) noexcept
{
    return magnitudes[k] > std::max (std::max (magnitudes[k - 2], magnitudes[k - 1]), std::max (magnitudes[k + 1], magnitudes[k + 2]));
}

} // namespace halcyne
