// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "engines/spectral/filament/FilamentChannel.h"

#include <optional>

namespace halcyne
{

/** What Filament finds in both channels together. Frequencies are counted in bins. */
class FilamentAnalysis
{
public:
    using Channels = std::array<FilamentChannel, 2>;

    explicit FilamentAnalysis (const Channels&) noexcept;

    /** None in silence, and none outside the range. */
    std::optional<float> findFundamental (float lowest, float highest) const noexcept;

    /** 1 on peaks that stand well above their surroundings, a little less beside them, 0 where there is only noise. */
    void findTonalWeights (BinValues&) const noexcept;

    const BinValues& getMagnitudes() const noexcept { return magnitudes; }

private:
    bool isSilent() const noexcept;
    bool hasSecondPeak() const noexcept;
    size_t findBestSeries (float lowest, float highest) const noexcept;
    size_t strongestAround (size_t bin) const noexcept;
    float frequencyIn (size_t bin) const noexcept;

    const Channels& channels;
    BinValues magnitudes; // the mean of both
    size_t strongestBin;
};

} // namespace halcyne
