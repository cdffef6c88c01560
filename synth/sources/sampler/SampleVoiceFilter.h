// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/ControlClock.h"
#include "dsp/LongDelayLine.h"
#include "dsp/StateVariableFilter.h"

namespace halcyne
{

/** The filter of a sample's voice: two poles, or a comb that is tuned to the cutoff. */
class SampleVoiceFilter
{
public:
    enum class Mode
    {
        lowPass,
        highPass,
        bandPass,
        comb
    };

    static constexpr float lowestCutoff = 20.0f, highestCutoff = 20000.0f;

    void prepare (double newSampleRate)
    {
        sampleRate = (float) newSampleRate;
        comb.setMaximumDelay ((int) std::ceil (sampleRate / lowestCutoff));
    }

    void restart (Mode newMode, float startCutoff) noexcept
    {
        mode = newMode;
        cutoff = startCutoff;
        tuning = feedback = {};
        poles.reset();
        comb.reset();
    }

    Mode getMode() const noexcept { return mode; }

    /** Call at the start of each run of a ControlClock. The resonance is 0 to 1. */
    void aim (float wantedCutoff, float resonance) noexcept
    {
        cutoff += (std::clamp (wantedCutoff, lowestCutoff, highestCutoff) - cutoff) * cutoffShare;
        tuning.aim (mode == Mode::comb ? sampleRate / cutoff : StateVariableCoefficients::gainFor (cutoff, sampleRate));
        feedback.aim (mode == Mode::comb ? resonance * highestFeedback : 1.0f / juce::jmap (resonance, lowestQ, highestQ));
    }

    forcedinline StereoSample process (StereoSample input) noexcept
    {
        if (mode == Mode::comb)
        {
            const auto output = input + comb.read (tuning.next() - 1.0f) * feedback.next(); // the last output is a sample old
            comb.write (output);
            return output;
        }

        const auto outputs = poles.process (input, { tuning.next(), feedback.next() });
        return mode == Mode::lowPass ? outputs.low : mode == Mode::highPass ? outputs.high
                                                                            : outputs.band;
    }

private:
    static constexpr float cutoffShare = 0.1485f; // of the way in a run: 1 % in each of its 16 samples
    static constexpr float lowestQ = 0.5f, highestQ = 50.0f;
    static constexpr float highestFeedback = 0.995f;

    Mode mode = Mode::lowPass;
    float sampleRate = 48000.0f;
    float cutoff = highestCutoff;
    Ramp tuning;   // the comb's delay, or the integrators' gain
    Ramp feedback; // the comb's own, or the poles' damping
    StateVariableFilter<StereoSample> poles;
    LongStereoDelayLine comb;
};

} // namespace halcyne
