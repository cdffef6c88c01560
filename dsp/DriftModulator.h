// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <array>

namespace halcyne
{

/** Slow movement that never repeats: eight phases at unrelated rates and an attractor. No engine drifts by it so far.

    It always starts from the same place, so a bounce would sound like the playback before it.
*/
class DriftModulator
{
public:
    void prepare (float newSampleRate) noexcept;

    /** Moves everything on by one sample. */
    void tick() noexcept;

    std::array<double, 8> phase {}; // 0..1
    double x = 1.0, y = 1.0, z = 1.0;

    /** How far an engine lets the drift move it, and the value it last drew. */
    float depth = 0.0f;
    float chaosValue = 0.0f;

private:
    double sampleRate = 48000.0;
};

} // namespace halcyne
