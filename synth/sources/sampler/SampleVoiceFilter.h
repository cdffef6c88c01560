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
        tune();
        tuning = feedback = {};
        poles.reset();
        comb.reset();
    }

    Mode getMode() const noexcept { return mode; }

    /** Call at the start of each run of a ControlClock. The resonance is 0 to 1. */
    void aim (float wantedCutoff, float resonance) noexcept
    {
        const float before = cutoff;
        cutoff += (std::clamp (wantedCutoff, lowestCutoff, highestCutoff) - cutoff) * cutoffShare;

        if (cutoff != before)
            tune();

        tuning.aim (tuningOfCutoff);
        feedback.aim (mode == Mode::comb ? resonance * highestFeedback : 1.0f / juce::jmap (resonance, lowestQ, highestQ));
    }

    /** Filters the samples, and multiplies each by what nextGain() returns for it. */
    template <typename NextGain>
    forcedinline void process (float* left, float* right, int numSamples, NextGain&& nextGain) noexcept
    {
        // Copies can stay in registers; members would be stored and loaded again for every sample.
        auto tuningNow = tuning, feedbackNow = feedback;
        auto polesNow = poles;

        if (mode == Mode::comb)
            processStereo (left, right, numSamples, [&] (StereoSample input) {
                const auto output = input + comb.read (tuningNow.next() - 1.0f) * feedbackNow.next(); // the last output is a sample old
                comb.write (output);
                return output * nextGain();
            });
        else
            processStereo (left, right, numSamples, [&, heard = mode] (StereoSample input) {
                const auto [low, band, high] = polesNow.process (input, { tuningNow.next(), feedbackNow.next() });
                return (heard == Mode::lowPass    ? low
                        : heard == Mode::highPass ? high
                                                  : band)
                       * nextGain();
            });

        tuning = tuningNow;
        feedback = feedbackNow;
        poles = polesNow;
    }

private:
    static constexpr float cutoffShare = 0.1485f; // of the way in a run: 1 % in each of its 16 samples
    static constexpr float lowestQ = 0.5f, highestQ = 50.0f;
    static constexpr float highestFeedback = 0.995f;

    void tune() noexcept
    {
        tuningOfCutoff = mode == Mode::comb ? sampleRate / cutoff : StateVariableCoefficients::gainFor (cutoff, sampleRate);
    }

    Mode mode = Mode::lowPass;
    float sampleRate = 48000.0f;
    float cutoff = highestCutoff, tuningOfCutoff = 0.0f;
    Ramp tuning;   // the comb's delay, or the integrators' gain
    Ramp feedback; // the comb's own, or the poles' damping
    StateVariableFilter<StereoSample> poles;
    LongStereoDelayLine comb;
};

} // namespace halcyne
