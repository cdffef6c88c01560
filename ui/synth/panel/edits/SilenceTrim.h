// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_audio_basics/juce_audio_basics.h>

namespace halcyne
{

/** At which ends of a sample silence is to be cut off. */
struct TrimChoice
{
    bool start = false, tail = false;
};

/** The frames that stay when what lies 60 dB under the peak is cut off: all of them where nothing, or next to nothing, is louder.
    The cuts keep a margin from the sound and fall on quiet samples, so they don't click. */
juce::Range<int> detectSilenceBounds (const juce::AudioBuffer<float>&, double sampleRate, TrimChoice);

/** Tells the user what was cut off. */
juce::String describeTrim (juce::Range<int> kept, int numFrames, double sampleRate);

} // namespace halcyne
