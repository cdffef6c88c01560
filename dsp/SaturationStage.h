// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/SoftClip.h"

#include <utility>

namespace halcyne
{

/** A saturator for blocks of stereo sound. A new drive comes in across the block. */
class SaturationStage
{
public:
    void reset() noexcept { isStarting = true; }

    /** A drive of 0 leaves the sound alone. */
    void process (float newDrive, float* left, float* right, int numSamples) noexcept
    {
        const float drive = std::exchange (currentDrive, newDrive);
        const bool isChanging = ! std::exchange (isStarting, false) && std::abs (newDrive - drive) > 0.0f;

        if (isChanging)
            crossfade (Shape (drive), Shape (newDrive), left, right, numSamples);
        else if (newDrive > 0.0f)
            apply (Shape (newDrive), left, right, numSamples);
    }

private:
    /** A tanh that leaves full level where it is. */
    class Shape
    {
    public:
        explicit Shape (float driveToUse) noexcept
            : drive (driveToUse), makeUp (drive > 0.0f ? 1.0f / std::tanh (drive) : 0.0f)
        {
        }

        float operator() (float x) const noexcept { return drive > 0.0f ? fastTanh (drive * x) * makeUp : x; }

    private:
        const float drive, makeUp;
    };

    static void apply (const Shape& shape, float* left, float* right, int numSamples) noexcept
    {
        for (int i = 0; i < numSamples; ++i)
        {
            const float l = left[i], r = right[i];
            left[i] = shape (l);
            right[i] = shape (r);
        }
    }

    static void crossfade (const Shape& from, const Shape& to, float* left, float* right, int numSamples) noexcept
    {
        for (int i = 0; i < numSamples; ++i)
        {
            const float share = (float) (i + 1) / (float) numSamples;
            const auto shape = [&] (float x) { return from (x) + share * (to (x) - from (x)); };
            const float l = left[i], r = right[i];
            left[i] = shape (l);
            right[i] = shape (r);
        }
    }

    float currentDrive = 0.0f;
    bool isStarting = true; // nothing has been heard that a change could break
};

} // namespace halcyne
