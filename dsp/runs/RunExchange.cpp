// SPDX-License-Identifier: AGPL-3.0-or-later
#include "dsp/runs/RunExchange.h"

namespace halcyne
{

namespace
{
// Converts between two separate channels and the alternating pairs of a run: take() fills the
// input and give() empties the output, both at numDone, which process() moves on only after both.
void interleave (const float* left, const float* right, float* __restrict pairs, size_t count) noexcept
{
    for (size_t i = 0; i < count; ++i)
    {
        pairs[2 * i] = left[i];
        pairs[2 * i + 1] = right[i];
    }
}

void separate (const float* __restrict pairs, float* left, float* right, size_t count) noexcept
{
    for (size_t i = 0; i < count; ++i)
        left[i] = pairs[2 * i];

    for (size_t i = 0; i < count; ++i)
        right[i] = pairs[2 * i + 1];
}
} // namespace

// With a count that the compiler knows, the loops become a few vector instructions.

void RunExchange::take (const float* left, const float* right, size_t count) noexcept
{
    // A count of a whole run is possible only when numDone is 0, as process() never goes past the
    // end of a run, so this branch needs no offset.
    count == runLength ? interleave (left, right, input.data(), runLength) : interleave (left, right, input.data() + 2 * numDone, count);
}

void RunExchange::give (float* left, float* right, size_t count) const noexcept
{
    count == runLength ? separate (output.data(), left, right, runLength) : separate (output.data() + 2 * numDone, left, right, count);
}

} // namespace halcyne
