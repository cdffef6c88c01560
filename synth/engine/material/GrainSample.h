// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "synth/engine/SynthBasics.h"

#include <memory>
#include <vector>

namespace halcyne
{

/** The audio that an oscillator plays as grains or analyses into partials. It never changes once it is shared. */
struct GrainSample
{
    using Pointer = std::shared_ptr<const GrainSample>;

    /** Makes it stereo, finite and as loud as fits. A rate that is not positive counts as 44,100 Hz. */
    static Pointer
    make (std::vector<float> left, std::vector<float> right, double sampleRate, double rootFrequency, const juce::String& name);

    /** The trimmed sample, made 1/4 to 4 times as long at the same pitch. Needs two frames. */
    Pointer baked (SampleTrim, double lengthRatio) const;

    std::vector<float> left, right; // of the same length
    int frames = 0;
    double sampleRate = 44100.0;
    double rootFrequency = 0.0; // 0: middle C
    juce::String name;
    bool isMono = false; // the two channels are the same
};

} // namespace halcyne
