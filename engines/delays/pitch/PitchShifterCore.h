// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/Glide.h"
#include "dsp/pitch/PitchVocoder.h"
#include "dsp/SharedValue.h"

namespace halcyne
{

/** A pitch vocoder for each side, with an interval that glides and may be snapped to a scale. */
class PitchShifterCore
{
public:
    struct Settings
    {
        float semitones = 0.0f;
        int scale = 0;            // a row of pitchScales; the first is off
        bool makesChords = false; // the scale is for every partial instead of the interval
        int quality = 1;
        float formant = 0.0f; // -1..1
    };

    void prepare (double newSampleRate) noexcept;
    void reset() noexcept;

    /** Shifts both channels in place. */
    void process (const Settings&, float* left, float* right, int numSamples) noexcept;

    /** Where the interval has glided to, in semitones; for any thread. */
    float getCurrentShift() const noexcept { return currentShift; }

private:
    void followQuality (int wanted) noexcept;

    ControlClock clock;
    std::array<PitchVocoder, 2> vocoders;
    PitchVocoder::Settings shift;
    Glide semitones;
    SharedValue<float> currentShift;

    // Another size starts from silence: the output fades before that, and the input comes back gently after it.
    int quality = PitchVocoder::highestQuality;
    bool hasPlayed = false;
    float inputGain = 1.0f, outputGain = 1.0f;
    float fadeStep = 1.0f;
};

} // namespace halcyne
