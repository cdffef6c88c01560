// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/LongDelayLine.h"
#include "engines/reverbs/shared/ReverbTools.h"

namespace halcyne
{

/** Listens for a second and a half, plays what it has heard backwards as one long grain, and listens again. */
class ReverseGrains
{
public:
    void prepare (double sampleRate)
    {
        constexpr double grainSeconds = 1.5;
        length = (int) (grainSeconds * sampleRate);
        line.setMaximumDelay (2 * length);
        prepareGlides (sampleRate, presence);
        reset();
    }

    void reset() noexcept
    {
        resetAll (line, presence);
        position = 1 - length;
    }

    /** Call at the start of each run. While it is off its time stands still. */
    void aim (bool isOn) noexcept { presence.aim (isOn ? 1.0f : 0.0f); }

    forcedinline WideRun process (const WideRun& input) noexcept
    {
        return presence.restsAt (0.0f) ? input : makeRun ([&] (size_t i) { return processSample (input.at (i), presence.valueAt (i)); });
    }

private:
    forcedinline StereoSample processSample (StereoSample input, float share) noexcept
    {
        constexpr float grainShare = 0.7f, faded = 1.0e-6f;

        if (share < faded)
        {
            line.reset(); // or it would play something old when it is next switched on
            return input;
        }

        // A tap that ages by two samples for each one that is written plays backwards.
        line.write (input * share);
        const auto grain = position < 0 ? StereoSample (0.0f) : line.at (2 * position) * hannAt ((float) position / (float) length);
        position = position + 1 < length ? position + 1 : 1 - length;
        return input + (grain - input) * (grainShare * share);
    }

    LongStereoDelayLine line;
    RunGlide presence;
    int length = 1;
    int position = 0; // in the grain; below 0 while it listens
};

} // namespace halcyne
