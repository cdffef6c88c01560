// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <array>
#include <atomic>
#include <functional>

namespace halcyne
{

/** The wavetables that the audio thread misses, for the library's thread to build.

    A request that finds every place taken is dropped; whoever still misses the table asks again in the next block.
*/
class WaveTableRequests
{
public:
    static constexpr int maxRequests = 64;

    WaveTableRequests() noexcept
    {
        for (auto& place : places)
            place.store (none);
    }

    /** Safe on the audio thread. Negative indices are ignored. */
    void requestBuild (int tableIndex) noexcept
    {
        if (tableIndex < 0)
            return;

        for (auto& place : places)
        {
            int expected = none;

            if (place.compare_exchange_strong (expected, tableIndex) || expected == tableIndex)
                return;
        }
    }

    /** Calls the function once for each table that was asked for. */
    void serve (const std::function<void (int tableIndex)>& build)
    {
        for (auto& place : places)
            if (const int index = place.exchange (none); index != none)
                build (index);
    }

private:
    static constexpr int none = -1;

    std::array<std::atomic<int>, maxRequests> places;
};

} // namespace halcyne
