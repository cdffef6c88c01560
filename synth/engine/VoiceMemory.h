// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <algorithm>
#include <cstddef>
#include <memory>
#include <span>
#include <vector>

namespace halcyne
{

/** Room for what most patches never use: the voices' combs, resonators and grains.

    It is handed out uncleared, from a few large blocks, so the system backs only those pages with memory on which a voice
    has played. Its users write before they read.
*/
class VoiceMemory
{
public:
    /** All that was taken is gone. */
    void release() noexcept
    {
        blocks.clear();
        rest = {};
    }

    /** Allocates. */
    template <typename Value>
    std::span<Value> take (size_t count)
    {
        static_assert (std::is_trivial_v<Value> && alignof (Value) <= alignment);
        const size_t numBytes = (count * sizeof (Value) + alignment - 1) / alignment * alignment;

        if (numBytes > rest.size())
        {
            const size_t size = std::max (numBytes, blockSize);
            std::unique_ptr<std::byte[]> block (new std::byte[size]);
            rest = { blocks.emplace_back (std::move (block)).get(), size };
        }

        auto* const values = reinterpret_cast<Value*> (rest.data());
        rest = rest.subspan (numBytes);
        return { values, count };
    }

private:
    static constexpr size_t blockSize = 256 * 1024, alignment = alignof (std::max_align_t);

    std::vector<std::unique_ptr<std::byte[]>> blocks;
    std::span<std::byte> rest; // of the last block
};

} // namespace halcyne
