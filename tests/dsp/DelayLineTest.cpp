// SPDX-License-Identifier: AGPL-3.0-or-later
#include "dsp/DelayLine.h"

using namespace halcyne;

// Sends a rising ramp in place through a short delay line, in uneven blocks, and checks that the
// left channel comes back late by the delay, limited to 15 for a line of 16.
TEST (DelayLine, delaysByAnyDistanceInBlocksOfAnySize)
{
    for (const int delay : { 0, 1, 5, 14, 15, 99 })
    {
        DelayLine line (16);
        int written = 0;

        for (const int blockSize : { 3, 16, 1, 40, 7 })
        {
            std::vector<float> left ((size_t) blockSize), right ((size_t) blockSize);

            for (int i = 0; i < blockSize; ++i)
                left[(size_t) i] = right[(size_t) i] = (float) (written + i + 1);

            line.process (left.data(), right.data(), blockSize, delay);

            // The ramp starts at 1, so with a delay of 5 the eighth sample reads 3, and what lies
            // before the start reads 0.
            for (int i = 0; i < blockSize; ++i, ++written)
                ASSERT_EQ (left[(size_t) i], (float) std::max (0, written + 1 - std::min (delay, 15))) << delay << " " << written;
        }
    }
}
