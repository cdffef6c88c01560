// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

// Code that is also compiled for processors that work on eight floats at once; the better version is chosen at start.
// Neither fuses a product with a sum, so both give the same result.
#if defined(__linux__) && defined(__x86_64__)
 #define HALCYNE_MAY_HAVE_AVX2 1
 #define HALCYNE_ALSO_FOR_AVX2 __attribute__ ((target_clones ("avx2", "default")))
#else
 #define HALCYNE_MAY_HAVE_AVX2 0
 #define HALCYNE_ALSO_FOR_AVX2
#endif
