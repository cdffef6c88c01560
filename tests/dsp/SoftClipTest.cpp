// SPDX-License-Identifier: AGPL-3.0-or-later
#include "dsp/SoftClip.h"

#include <gtest/gtest.h>

using namespace halcyne;

// Walks the clipper's curve from -4 to 4 and checks that it never falls, stays within full scale
// and returns quiet samples exactly.
TEST (SoftClip, leavesQuietSoundAloneAndRoundsOffTheRest)
{
    float previous = softClip (-4.0f);
    EXPECT_GE (previous, -1.0f);

    for (float x = -4.0f; x <= 4.0f; x += 0.01f)
    {
        const float y = softClip (x);
        EXPECT_GE (y, previous) << x;
        // One step of 0.01 plus some rounding, so the slope stays near 1 at most.
        EXPECT_LT (y - previous, 0.011f) << x;

        if (std::abs (x) < 0.9f)
            EXPECT_EQ (y, x);

        previous = y;
    }

    EXPECT_LE (previous, 1.0f);
}

TEST (SoftClip, hasATanhThatIsCloseEnough)
{
    for (float x = -10.0f; x <= 10.0f; x += 0.01f)
        EXPECT_NEAR (fastTanh (x), std::tanh (x), 1.0e-4f) << x;
}
