// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <array>

namespace halcyne
{

/** Hides the seam that an edit leaves in the sound.

    Where the patch changes between two runs the signal jumps, and a jump is heard as a click. So the last sample is
    held and fades into the new signal. After silence nothing fades: what comes then is a first attack.
*/
class SeamSmoother
{
public:
    /** Forgets what it has heard. */
    void reset() noexcept { *this = {}; }

    /** The next samples don't go on from the last ones. */
    void markSeam (double sampleRate) noexcept;

    void process (float* left, float* right, int numSamples) noexcept;

    /** Takes the quiet end of a tail for silence: call where what comes next is a first attack all the same. */
    void forgetTail() noexcept;

    bool isSounding() const noexcept;
    bool isFading() const noexcept { return remaining > 0; }

private:
    float getLastLevel() const noexcept;

    int length = 1, remaining = 0;
    std::array<float, 2> held {}, last {}, beforeLast {}; // one sample alone may be a crossing of zero
};

} // namespace halcyne
