// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_audio_basics/juce_audio_basics.h>

namespace halcyne
{

/** A value that reaches each new target on a straight line in a fixed time. Unlike a Glide it arrives, which matters for
    silence and for what is switched off. After a reset it is at its first target at once. */
class LinearFade
{
public:
    void prepare (double seconds, double sampleRate) noexcept
    {
        value.reset (sampleRate, seconds);
        reset();
    }

    void reset() noexcept { isStarting = true; }

    void aim (float target) noexcept
    {
        if (std::exchange (isStarting, false))
            value.setCurrentAndTargetValue (target);
        else
            value.setTargetValue (target);
    }

    float next() noexcept { return value.getNextValue(); }
    float get() const noexcept { return value.getCurrentValue(); }
    bool isMoving() const noexcept { return value.isSmoothing(); }
    bool restsAt (float place) const noexcept { return ! isMoving() && get() == place; }

private:
    juce::SmoothedValue<float> value;
    bool isStarting = true;
};

} // namespace halcyne
