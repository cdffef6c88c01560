// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <array>

namespace halcyne
{

/** Hides the seam that an edit leaves in the sound.

    Where the patch changes between two blocks the signal jumps, and a jump is heard as a click. So the last sample is
    held and fades into the new signal. After silence nothing fades: what comes then is a first attack.
*/
class SeamSmoother
{
public:
    void prepare (double sampleRate) noexcept;

    /** isSeam: the block doesn't go on from the last one. */
    void process (bool isSeam, float* left, float* right, int numSamples) noexcept;

private:
    int length = 240;
    int remaining = 0;
    std::array<float, 2> held {}, last {};
    float lastPeak = 0.0f;
};

} // namespace halcyne
