// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_core/juce_core.h>

namespace halcyne
{

/** What the name of a sample's file tells, as in "Bass A#1 minor 96.wav". */
struct SampleNameInfo
{
    float bpm = 0.0f;  // 0: none
    int rootNote = -1; // -1: none
    juce::String keyName;
};

/** The tempos that a name or a user may give. */
inline constexpr int lowestSampleBpm = 15, highestSampleBpm = 240;

SampleNameInfo parseSampleFileNameTempoKey (const juce::String& name);

/** The tempo from 60 to 180 nearest to the hint at which this length is 1, 2, 4 or 8 bars; 0 when there is none. */
float estimateBpmFromLength (double seconds, float hint);

/** "C3" for 60; "?" outside 0 to 127. */
juce::String getMidiNoteName (int note);

} // namespace halcyne
