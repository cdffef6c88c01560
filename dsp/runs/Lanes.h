// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/Avx2.h"
#include "dsp/StereoSample.h"

#include <bit>
#include <cstring>

/** Many independent signals that go through the same steps at once, each in a lane of a register. */
namespace halcyne::simd
{

using Four = juce::dsp::SIMDRegister<float>;

/** Four floats that lie side by side, aligned or not. */
forcedinline Four load (const void* floats) noexcept
{
    Four four;
    std::memcpy (&four.value, floats, sizeof (four.value));
    return four;
}

/** Of all four lanes, where divided() promises only a stereo sample's two. */
forcedinline Four quotient (Four dividend, Four divisor) noexcept
{
#if JUCE_USE_SSE_INTRINSICS
    return divided (dividend, divisor);
#else
    for (size_t i = 0; i < Four::size(); ++i)
        dividend.set (i, dividend.get (i) / divisor.get (i));

    return dividend;
#endif
}

/** Lane j of register i changes places with lane i of register j. */
forcedinline void transpose (std::array<Four, 4>& rows) noexcept
{
#if JUCE_USE_SSE_INTRINSICS
    _MM_TRANSPOSE4_PS (rows[0].value, rows[1].value, rows[2].value, rows[3].value);
#else
    const auto before = rows;

    for (size_t i = 0; i < 4; ++i)
        for (size_t j = 0; j < 4; ++j)
            rows[i].set (j, before[j].get (i));
#endif
}

#if HALCYNE_MAY_HAVE_AVX2
/** As much of the framework's register as filters and oscillators need, twice as wide. For functions compiled for AVX2. */
struct Eight
{
    using Vector = float __attribute__ ((vector_size (32)));

    Eight() = default;
    forcedinline Eight (const Vector& vector) noexcept : value (vector) {}
    forcedinline Eight (float x) noexcept : value { x, x, x, x, x, x, x, x } {}

    static constexpr size_t size() noexcept { return 8; }
    static forcedinline Eight fromRawArray (const float* aligned) noexcept { return *reinterpret_cast<const Vector*> (aligned); }
    static forcedinline Eight min (const Eight& a, const Eight& b) noexcept { return a.value < b.value ? a.value : b.value; }
    static forcedinline Eight max (const Eight& a, const Eight& b) noexcept { return a.value > b.value ? a.value : b.value; }
    static forcedinline Eight abs (const Eight& a) noexcept { return max (a, -a.value); }

    forcedinline Eight operator+ (const Eight& other) const noexcept { return value + other.value; }
    forcedinline Eight operator- (const Eight& other) const noexcept { return value - other.value; }
    forcedinline Eight operator* (const Eight& other) const noexcept { return value * other.value; }
    friend forcedinline Eight quotient (const Eight& a, const Eight& b) noexcept { return a.value / b.value; }

    Vector value;
};
#endif

/** Some registers that go through every step together, so that the processor always has work that need not wait. */
template <typename Register, size_t size>
struct Lanes
{
    static constexpr size_t width = size * Register::size();

    template <typename Function>
    static forcedinline Lanes make (Function&& function) noexcept
    {
        return make (function, std::make_index_sequence<size>());
    }

    template <typename Function, size_t... indices>
    static forcedinline Lanes make (Function& function, std::index_sequence<indices...>) noexcept
    {
        return { function (indices)... };
    }

    static forcedinline Lanes load (const float* aligned) noexcept
    {
        return make ([=] (size_t i) { return Register::fromRawArray (aligned + i * Register::size()); });
    }

    forcedinline void store (float* aligned) const noexcept { std::memcpy (aligned, r, sizeof (r)); }

    forcedinline Lanes operator+ (const Lanes& other) const noexcept
    {
        return make ([&] (size_t i) { return r[i] + other.r[i]; });
    }
    forcedinline Lanes operator- (const Lanes& other) const noexcept
    {
        return make ([&] (size_t i) { return r[i] - other.r[i]; });
    }
    forcedinline Lanes operator* (const Lanes& other) const noexcept
    {
        return make ([&] (size_t i) { return r[i] * other.r[i]; });
    }
    forcedinline Lanes operator+ (float term) const noexcept
    {
        return make ([&] (size_t i) { return r[i] + term; });
    }
    forcedinline Lanes operator- (float term) const noexcept
    {
        return make ([&] (size_t i) { return r[i] - term; });
    }
    forcedinline Lanes operator* (float factor) const noexcept
    {
        return make ([&] (size_t i) { return r[i] * factor; });
    }

    Register r[size];
};

/** Sixteen lanes added up into four, in the same order whatever their registers are. */
forcedinline Four addedUp (const Lanes<Four, 4>& lanes) noexcept
{
    return (lanes.r[0] + lanes.r[2]) + (lanes.r[1] + lanes.r[3]);
}

#if HALCYNE_MAY_HAVE_AVX2
forcedinline Four addedUp (const Lanes<Eight, 2>& lanes) noexcept
{
    const Eight sum = lanes.r[0] + lanes.r[1];
    const auto halves = std::bit_cast<std::array<Four, 2>> (sum);
    return halves[0] + halves[1];
}
#endif

} // namespace halcyne::simd
