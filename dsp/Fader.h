// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_audio_basics/juce_audio_basics.h>

namespace halcyne
{

/** A gain, or the share of one of two signals, that goes to each new value in a straight line.

    The way takes the same number of samples however the stream is cut into blocks. A new one is at its first value at
    once.
*/
class Fader
{
public:
    static constexpr int length = 256; // samples

    /** The next value holds from its first sample on. */
    void restart() noexcept { isStarting = true; }

    void jumpTo (float value) noexcept
    {
        target = value;
        remaining = 0;
        isStarting = false;
    }

    Fader& aim (float value) noexcept
    {
        if (isStarting)
            jumpTo (value);

        if (! juce::exactlyEqual (value, target))
        {
            step = (value - valueAt (0)) / (float) length;
            target = value;
            remaining = length;
        }

        return *this;
    }

    bool restsAt (float value) const noexcept { return remaining == 0 && juce::exactlyEqual (target, value); }

    /** These move on by so many samples. */
    void applyGain (float* data, int numSamples) noexcept
    {
        scale (data, numSamples);
        skip (numSamples);
    }

    void applyGain (float* left, float* right, int numSamples) noexcept
    {
        scale (left, numSamples);

        if (right != left)
            scale (right, numSamples);

        skip (numSamples);
    }

    /** At 0 the channels stay as they are, at 1 they become the other ones. */
    void crossfade (float* left, float* right, const float* otherLeft, const float* otherRight, int numSamples) noexcept
    {
        blend (left, otherLeft, numSamples);
        blend (right, otherRight, numSamples);
        skip (numSamples);
    }

private:
    float valueAt (int samplesAhead) const noexcept { return target - step * (float) std::max (0, remaining - samplesAhead); }
    void skip (int numSamples) noexcept { remaining = std::max (0, remaining - numSamples); }

    void scale (float* data, int numSamples) const noexcept
    {
        const int numMoving = std::min (remaining, numSamples);

        for (int i = 0; i < numMoving; ++i)
            data[i] *= valueAt (i + 1);

        if (! juce::exactlyEqual (target, 1.0f))
            juce::FloatVectorOperations::multiply (data + numMoving, target, numSamples - numMoving);
    }

    void blend (float* data, const float* other, int numSamples) const noexcept
    {
        if (restsAt (0.0f))
            return;

        const auto fader = *this; // a copy stays in the processor's registers
        const int numMoving = std::min (remaining, numSamples);
        const auto blendAt = [=] (int i, float share) { data[i] = (1.0f - share) * data[i] + share * other[i]; };

        for (int i = 0; i < numMoving; ++i)
            blendAt (i, fader.valueAt (i + 1));

        for (int i = numMoving; i < numSamples; ++i)
            blendAt (i, fader.target);
    }

    float target = 0.0f, step = 0.0f;
    int remaining = 0;
    bool isStarting = true;
};

} // namespace halcyne
