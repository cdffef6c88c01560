// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/Glide.h"
#include "dsp/SoftClip.h"

namespace halcyne
{

/** A stereo saturator, a tanh that leaves full level where it is. Its drive glides, and it fades in and out. */
class SaturationStage
{
public:
    void prepare (double sampleRate) noexcept
    {
        constexpr double glideSeconds = 0.005;
        drive.prepare (glideSeconds, sampleRate);
        share.prepare (glideSeconds, sampleRate);
        reset();
    }

    void reset() noexcept
    {
        drive.reset();
        share.reset();
    }

    /** A drive of 0 leaves the sound alone; others are 1 or more. */
    void process (float newDrive, float* left, float* right, int numSamples) noexcept
    {
        const float wantedShare = newDrive > 0.0f ? 1.0f : 0.0f;
        const float wantedDrive = std::max (1.0f, newDrive);

        if (newDrive <= 0.0f && share.restsAt (0.0f))
            return;

        const auto saturate = [&] (StereoSample input) {
            const float gain = drive.next (wantedDrive);
            const auto saturated = fastTanh (input * gain) * (1.0f / fastTanh (gain));
            return input + (saturated - input) * share.next (wantedShare);
        };

        processStereo (left, right, numSamples, saturate);
    }

private:
    Glide drive, share;
};

} // namespace halcyne
