// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/Glide.h"

#include <juce_dsp/juce_dsp.h>

#include <array>

namespace halcyne
{

/** Ten steep stereo band-pass filters, an octave apart, that are mixed by weights.

    All of them always run, several at once in a processor register, so a band is in tune the moment it is heard.
*/
class OctaveFilterBank
{
public:
    static constexpr int numBands = 10;
    static constexpr std::array<float, numBands> frequencies {
        31.5f, 63.0f, 125.0f, 250.0f, 500.0f, 1000.0f, 2000.0f, 4000.0f, 8000.0f, 16000.0f
    };

    using Weights = std::array<float, numBands>;

    /** The frequency at a share of the way from the lowest band to the highest, for reading it off a knob. */
    static double frequencyAt (double proportion) noexcept;

    void prepare (double newSampleRate) noexcept;
    void reset() noexcept;

    /** From 0, where bands neither raise nor lower their centre, to 1, where they ring and raise it by 12 dB. */
    void setResonance (float newResonance) noexcept { targetResonance = newResonance; }

    /** Filters both channels in place while the mix glides to these weights. */
    void process (const Weights&, float* left, float* right, int numSamples) noexcept;

private:
    /** Its lanes hold the left and the right channel of one band after the other. */
    using Lanes = juce::dsp::SIMDRegister<float>;

    static constexpr size_t lanesInGroup = Lanes::SIMDNumElements;
    static constexpr size_t numGroups = (2 * numBands + lanesInGroup - 1) / lanesInGroup;
    static constexpr size_t numStages = 3;

    struct Stage
    {
        Lanes band, low;
    };

    /** As many bands as fit into a register. */
    struct Group
    {
        Lanes process (Lanes input) noexcept;
        void tune (size_t leftLane, float frequencyInRate, float damping) noexcept;

        Lanes fromBand, fromInput, integration; // the coefficients of every stage
        Lanes targetWeight;
        RampedGlideOf<Lanes> weight;
        std::array<Stage, numStages> stages;
    };

    void tune() noexcept;
    void startRun() noexcept;

    double sampleRate = 48000.0;
    ControlClock clock;
    float targetResonance = 0.0f;
    Glide resonance;
    float headroom = 1.0f; // the gain that keeps the peaks down
    std::array<Group, numGroups> groups {};
};

} // namespace halcyne
