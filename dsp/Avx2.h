// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

// Code that is also compiled for processors that work on eight floats at once; the better version is chosen at start.
// Neither fuses a product with a sum, so both give the same result.
// The macro is for functions in an unnamed namespace only: of one that was declared without it, Clang 14 silently makes
// nothing but the version for AVX2. Everywhere else, use alsoForAvx2().
#if defined(__linux__) && defined(__x86_64__)
    #define HALCYNE_MAY_HAVE_AVX2 1
    #define HALCYNE_ALSO_FOR_AVX2 __attribute__ ((target_clones ("avx2", "default")))
#else
    #define HALCYNE_MAY_HAVE_AVX2 0
    #define HALCYNE_ALSO_FOR_AVX2
#endif

namespace halcyne
{

#if HALCYNE_MAY_HAVE_AVX2
template <typename Function>
__attribute__ ((target ("avx2"), flatten)) void callWithAvx2 (const Function& function) noexcept
{
    const auto copy = function; // which no store can reach
    copy();
}
#endif

/** Calls a lambda in the better of its two versions. It should capture by value, or its loops can't become vector instructions. */
template <typename Function>
void alsoForAvx2 (const Function& function) noexcept
{
#if HALCYNE_MAY_HAVE_AVX2
    if (__builtin_cpu_supports ("avx2"))
        return callWithAvx2 (function);
#endif
    const auto copy = function;
    copy();
}

} // namespace halcyne
