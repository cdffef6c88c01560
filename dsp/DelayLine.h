// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <vector>

namespace halcyne
{

/** A stereo delay by whole samples, to bring signals back into time with each other. */
class DelayLine
{
public:
    DelayLine() = default;

    /** The length must be a power of two. */
    explicit DelayLine (int length);

    int getLength() const noexcept { return (int) left.size(); }

    /** Takes no time, however long the line is. */
    void clear() noexcept { numWritten = 0; }

    /** Delays both channels in place; delays beyond the line's length are shortened to it. A line without length
        changes nothing. */
    void process (float* leftData, float* rightData, int numSamples, int delay) noexcept;

private:
    std::vector<float> left, right;
    int position = 0;
    int numWritten = 0; // since the line was cleared; what is older counts as silence
};

} // namespace halcyne
