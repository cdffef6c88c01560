// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/runs/RunLine.h"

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
        longest = longestDelay;
        line.setMaximumDelay (longest);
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
        numSamples = std::min (numSamples, longest);

        if (samplesToFade > 0 || numSamples == delay)
            return;

        formerDelay = std::exchange (delay, numSamples);
        samplesToFade = formerDelay == unset ? 0 : fadeLength;
    }

    /** May be called again when more of the run's input has come. */
    forcedinline WideRun process (const WideRun& input) noexcept
    {
        line.put (input);
        const auto output = line.read (delay);

        if (samplesToFade == 0)
            return output;

        const auto samplesLeft = WideRun::max ((float) (samplesToFade + 1) - countedSamples(), 0.0f);
        return output + (line.read (formerDelay) - output) * (samplesLeft / (float) fadeLength);
    }

    void endRun() noexcept
    {
        line.advance();
        samplesToFade = std::max (samplesToFade - (int) runLength, 0);
    }

private:
    static constexpr int unset = -1;

    RunLine line;
    int longest = 0, delay = unset, formerDelay = unset;
    int fadeLength = 1, samplesToFade = 0;
};

} // namespace halcyne
