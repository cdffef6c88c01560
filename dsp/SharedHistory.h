// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <algorithm>
#include <array>
#include <atomic>
#include <cmath>
#include <span>

namespace halcyne
{

/** The latest values of something that an engine notes while it plays and a picture looks at.

    Nothing is locked: a picture may mix two blocks, which nobody sees. What isn't finite is noted as 0.
*/
template <size_t length>
class SharedHistory
{
public:
    static constexpr size_t size = length;

    void push (float value) noexcept
    {
        const size_t index = position.load (std::memory_order_relaxed);
        values[index].store (std::isfinite (value) ? value : 0.0f, std::memory_order_relaxed);
        position.store ((index + 1) % length, std::memory_order_release);
    }

    void clear() noexcept
    {
        for (auto& value : values)
            value.store (0.0f, std::memory_order_relaxed);
    }

    /** As many as the destination holds, oldest first. */
    void readLatest (std::span<float> destination) const noexcept { readBefore (getPosition(), destination); }

    /** Histories that are written side by side are read at one position: that of the one written last. */
    size_t getPosition() const noexcept { return position.load (std::memory_order_acquire); }

    void readBefore (size_t end, std::span<float> destination) const noexcept
    {
        size_t index = end + length - destination.size();

        for (auto& value : destination)
            value = values[index++ % length].load (std::memory_order_relaxed);
    }

private:
    std::array<std::atomic<float>, length> values {};
    std::atomic<size_t> position { 0 };
};

} // namespace halcyne
