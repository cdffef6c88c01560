// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/ControlClock.h"

namespace halcyne
{

/** One piece of a recording while it is played: where it reads and how loud it is. */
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

    void start (const Nature& newNature) noexcept
    {
        nature = newNature;
        age = 0;
        level = 0.0f;
    }

    /** Moves on by a sample. */
    forcedinline void advance (const Shape& shape) noexcept
    {
        if (age++ % ControlClock::interval == 0)
            aim (shape);

        nature.distance += distanceStep;
        level += levelStep;
    }

    bool hasEnded() const noexcept { return age >= nature.length; }
    float getProgress() const noexcept { return (float) age / (float) nature.length; }
    float getLevel() const noexcept { return level; }

    /** With the distance as it is by now. */
    const Nature& getNature() const noexcept { return nature; }

private:
    void aim (const Shape&) noexcept;
    float envelopeAt (float time, const Shape&) const noexcept;

    Nature nature;
    int age = 0;
    double distanceStep = 0.0;
    float level = 0.0f, levelStep = 0.0f;
};

} // namespace halcyne
