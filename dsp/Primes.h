// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <initializer_list>

namespace halcyne
{

constexpr bool isPrime (int n) noexcept
{
    if (n < 4)
        return n >= 2;

    if (n % 2 == 0 || n % 3 == 0)
        return false;

    // All further primes stand next to a multiple of six.
    for (int i = 5; (long long) i * i <= n; i += 6)
        if (n % i == 0 || n % (i + 2) == 0)
            return false;

    return true;
}

/** Delays of prime lengths share no period, so their echoes never pile up. Of two equally near it is the larger.

    It takes up to some microseconds: call it when a length has changed, not for every sample.
*/
constexpr int nearestPrime (int n) noexcept
{
    if (n < 2)
        return 2;

    for (int distance = 0;; ++distance)
        for (const int candidate : { n + distance, n - distance })
            if (isPrime (candidate))
                return candidate;
}

} // namespace halcyne
