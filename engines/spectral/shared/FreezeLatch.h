// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_audio_basics/juce_audio_basics.h>

#include <algorithm>
#include <initializer_list>
#include <span>

namespace halcyne
{

/** Decides whether a FREEZE switch holds. What was held is gone after a stop, an undo or in a song just opened, but the switch is
    still on: then it lets the next sound in for half a second, and holds that. */
class FreezeLatch
{
public:
    /** The magnitudes of a frame, in each channel. */
    using Spectra = std::initializer_list<std::span<const float>>;

    /** Once in each frame, with what would be held: true if nothing may change it. */
    bool holds (bool isFrozen, Spectra held, float hopSeconds) noexcept
    {
        constexpr float silence = 0.00001f, noiseFloor = 0.001f; // -100 and -60 dBFS
        constexpr float secondsToCatch = 0.5f;

        if (! isFrozen)
            secondsLeft = 0.0f;
        else if (const float level = loudestIn (held); level <= silence)
            secondsLeft = secondsToCatch;
        else if (level > noiseFloor) // the time begins with the music
            secondsLeft -= std::min (secondsLeft, hopSeconds);

        return isFrozen && secondsLeft <= 0.0f;
    }

    /** The same for who holds a single frame: true if it is to be this one. */
    bool takes (bool isFrozen, Spectra held, Spectra live, float hopSeconds) noexcept
    {
        return ! holds (isFrozen, held, hopSeconds) && (! isFrozen || loudestIn (live) >= loudestIn (held));
    }

private:
    /** As the amplitude of a sine. */
    static float loudestIn (Spectra spectra) noexcept
    {
        float loudest = 0.0f;

        for (const auto bins : spectra)
            loudest = std::max (loudest, 2.0f * juce::FloatVectorOperations::findMaximum (bins.data(), bins.size()) / (float) (bins.size() - 1));

        return loudest;
    }

    float secondsLeft = 0.0f;
};

} // namespace halcyne
