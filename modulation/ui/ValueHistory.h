// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <algorithm>
#include <array>
#include <cmath>

namespace halcyne
{

/** The last values of something that a picture follows, one for each frame. */
template <int size>
class ValueHistory
{
public:
    explicit ValueHistory (float value = 0.0f) { values.fill (value); }

    /** False when all values were like this one already, so that nothing is seen to move. */
    bool push (float value) noexcept
    {
        constexpr float smallestMove = 0.0005f;
        const bool changes =
            std::any_of (values.begin(), values.end(), [=] (float old) { return std::abs (old - value) > smallestMove; });
        values[(size_t) next] = value;
        next = (next + 1) % size;
        return changes;
    }

    /** 0 is the newest one. */
    float get (int framesAgo) const noexcept { return values[(size_t) ((next - 1 - framesAgo + size) % size)]; }

private:
    std::array<float, size> values {};
    int next = 0;
};

} // namespace halcyne
