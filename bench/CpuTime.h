// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <ctime>

inline double getSeconds (clockid_t clock)
{
    timespec time {};
    clock_gettime (clock, &time);
    return (double) time.tv_sec + 1.0e-9 * (double) time.tv_nsec;
}

/** Of this thread alone, so that other programs don't count. */
template <typename Work>
double millisecondsFor (Work&& work)
{
    const double start = getSeconds (CLOCK_THREAD_CPUTIME_ID);
    work();
    return 1000.0 * (getSeconds (CLOCK_THREAD_CPUTIME_ID) - start);
}
