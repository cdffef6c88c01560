// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/runs/WideRun.h"

namespace halcyne
{

/** One piece of a recording while it is played: where it reads and how loud it is.

    It moves in legs as long as a run, which count from its own birth. Within a leg its speed and the slope of its level stay.
*/
class Grain
{
public:
    /** What it is given at its birth. */
    struct Nature
    {
        double distance = 1.0; // behind the newest sample
        int length = 0;        // samples
        float wobble = 0.0f;   // -1..1: how smear bends its speed
        double speed = 1.0;    // below 0 backwards
        float pan = 0.0f;      // -0.8..0.8: how panorama changes its width
    };

    /** What all grains follow while they play. */
    struct Shape
    {
        float attack = 0.0f, release = 0.0f; // samples; without either, the grain is a Hann window
        float shortestEdge = 1.0f;           // samples
        float smear = 0.0f;                  // 0..1
    };

    /** Time is counted in samples from any start. */
    void start (const Nature& newNature, std::int64_t now) noexcept
    {
        nature = newNature;
        birth = legStart = now;
        distanceStep = 0.0;
        level = levelStep = 0.0f;
    }

    /** Call at its birth and whenever a leg is over. */
    void startLeg (const Shape&, std::int64_t now) noexcept;

    /** So many samples into the leg, from 0 on. */
    double getDistance (int step) const noexcept { return nature.distance + distanceStep * (step + 1); }
    float getLevel (int step) const noexcept { return level + levelStep * (float) (step + 1); }

    /** Gives the samples of the leg their levels, and silences those after the grain's end. */
    forcedinline WideRun shapeLeg (const WideRun& samples) const noexcept
    {
        const auto numLeft = (float) (birth + nature.length - legStart);
        return samples * WideRun::choose (numLeft, countedSamples(), 0.0f, countedSamples() * levelStep + level);
    }

    int getStep (std::int64_t now) const noexcept { return (int) (now - legStart); }
    bool hasEnded (std::int64_t now) const noexcept { return now - birth >= nature.length; }
    float getProgress (std::int64_t now) const noexcept { return (float) (int) (now - birth) / (float) nature.length; }

    /** With the distance as it was before this leg. */
    const Nature& getNature() const noexcept { return nature; }

private:
    float envelopeAt (float time, const Shape&) const noexcept;

    Nature nature;
    std::int64_t birth = 0, legStart = 0;
    double distanceStep = 0.0;
    float level = 0.0f, levelStep = 0.0f;
};

} // namespace halcyne
