// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <cstdlib>

#if defined(__GLIBC__)
    #include <malloc.h>
#endif

/** What the process has allocated and not freed; 0 where the system doesn't tell. */
inline double allocatedMegabytes()
{
#if defined(__GLIBC__)
    const auto heap = mallinfo2();
    return (double) (heap.uordblks + heap.hblkhd) * 1.0e-6;
#else
    return 0.0;
#endif
}
