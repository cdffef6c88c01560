// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <algorithm>

namespace halcyne
{

/** Shortens the attack of an engine that was reset in the middle of a sound, until it has got to where it would be. */
class HurriedStart
{
public:
    void reset() noexcept { remaining = 0; }
    void begin (double sampleRate) noexcept { remaining = (int) (seconds * sampleRate); }

    double limitAttack (double attack) const noexcept { return remaining > 0 ? std::min (attack, longestAttack) : attack; }

    /** Call for every sample. True when the attack is its own again. Silence doesn't count: the sound may still be on its way
        through the engines before. */
    bool endsAt (float level) noexcept { return remaining > 0 && level > silentBelow && --remaining == 0; }

private:
    static constexpr double seconds = 0.03, longestAttack = 0.002;
    static constexpr float silentBelow = 1.0e-4f;

    int remaining = 0; // samples
};

} // namespace halcyne
