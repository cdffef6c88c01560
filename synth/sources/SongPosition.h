// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

namespace halcyne
{

/** In beats: how far a block's position may lie from where the last one ended, and still be no jump in the song. Some hosts
    count in ticks, and the tempo may change within a block. */
inline constexpr double longestPositionSlip = 1.0 / 32.0;

} // namespace halcyne
