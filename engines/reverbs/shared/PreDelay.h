// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/LongDelayLine.h"

namespace halcyne
{

/** The wait before a reverb. It fades over to a new time: a jump would be a click that rings on for seconds. */
class PreDelay
{
public:
    void prepare (double sampleRate, int longestDelay)
    {
        constexpr double fadeSeconds = 0.01;
        fadeLength = juce::roundToInt (fadeSeconds * sampleRate);
        line.setMaximumDelay (longestDelay);
        reset();
    }

    void reset() noexcept
    {
        line.reset();
        delay = unset;
        samplesToFade = 0;
    }

    /** Call at the start of each run: a change has to wait while the last one still fades. */
    void aim (int numSamples) noexcept
    {
        if (samplesToFade > 0 || numSamples == delay)
            return;

        formerDelay = std::exchange (delay, numSamples);
        samplesToFade = formerDelay == unset ? 0 : fadeLength;
    }

    forcedinline StereoSample process (StereoSample input) noexcept
    {
        line.write (input);
        const auto output = line.at (delay);

        if (samplesToFade == 0)
            return output;

        return output + (line.at (formerDelay) - output) * ((float) samplesToFade-- / (float) fadeLength);
    }

private:
    static constexpr int unset = -1;

    LongStereoDelayLine line;
    int delay = unset, formerDelay = unset;
    int fadeLength = 1, samplesToFade = 0;
};

} // namespace halcyne
