// SPDX-License-Identifier: AGPL-3.0-or-later
#include "dsp/DriftModulator.h"

using namespace halcyne;

// Checks the first step of a chaotic oscillator against numbers worked out by hand, its two phases
// after one second, and its bounds over a long run.
TEST (DriftModulator, movesSlowlyAndStaysInBounds)
{
    DriftModulator drift;
    drift.prepare (48000.0f);
    drift.tick();
    EXPECT_DOUBLE_EQ (drift.x, 1.0);
    // From (1, 1, 1) with a step of 0.0001, y gains 0.0001 * (28 - 1 - 1) = 0.0026.
    EXPECT_DOUBLE_EQ (drift.y, 1.0026);
    EXPECT_DOUBLE_EQ (drift.z, 1.0 + 0.0001 * (1.0 - 8.0 / 3.0));

    for (int i = 1; i < 48000; ++i)
        drift.tick();

    EXPECT_NEAR (drift.phase[0], 0.0618033, 1.0e-6);
    EXPECT_NEAR (drift.phase[1], 0.137 + 0.0271828, 1.0e-6);

    for (int i = 0; i < 2'000'000; ++i)
    {
        drift.tick();
        ASSERT_TRUE (std::abs (drift.x) <= 50.0 && std::abs (drift.y) <= 50.0 && drift.z >= -10.0 && drift.z <= 60.0);
    }
}
