// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <algorithm>

namespace halcyne
{

/** Shortens the times of an engine that was reset in the middle of a sound, until it has got to where it would be.

    They grow with what it has heard. A short attack alone would follow each crest of a bass and be late to let go.
    After a silence nothing is left to catch up with: what comes then is a new sound, and keeps its attack.
*/
class HurriedStart
{
public:
    void reset() noexcept { isOver = true; }

    void begin() noexcept
    {
        isOver = false;
        numHeard = numSilent = 0;
    }

    bool isHurrying() const noexcept { return ! isOver; }

    /** Call for every sample while it hurries. Returns what the engine's times are to be multiplied by. */
    double next (float level, double attack, double sampleRate) noexcept
    {
        constexpr double shortestAttack = 0.002;
        constexpr double longestWay = 0.5; // seconds, through the engines before
        constexpr float silentBelow = 1.0e-4f;
        ++(level > silentBelow ? numHeard : numSilent);

        const double share = std::max (shortestAttack, 0.5 * numHeard / sampleRate) / attack;
        isOver = share >= 1.0 || numSilent > longestWay * sampleRate;
        return isOver ? 1.0 : share;
    }

private:
    bool isOver = true;
    int numHeard = 0, numSilent = 0; // samples
};

} // namespace halcyne
