// SPDX-License-Identifier: AGPL-3.0-or-later
#include "dsp/SampleMath.h"

#include "dsp/Avx2.h"

#include <bit>

namespace halcyne::samples
{

namespace
{
/** Without their signs, floats lie in the same order as their bits, with those that are no number last. Whole numbers,
    unlike floats, may be compared in any order, and so in vector instructions. */
HALCYNE_ALSO_FOR_AVX2 std::int32_t findHighestBits (const float* data, int numSamples) noexcept
{
    constexpr std::int32_t withoutSign = 0x7fffffff;
    std::int32_t highest = 0;

    for (int i = 0; i < numSamples; ++i)
        highest = std::max (highest, std::bit_cast<std::int32_t> (data[i]) & withoutSign);

    return highest;
}
} // namespace

float peakOf (const float* data, int numSamples) noexcept
{
    return std::bit_cast<float> (findHighestBits (data, numSamples));
}

} // namespace halcyne::samples
