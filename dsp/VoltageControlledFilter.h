// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/CubicCombFilter.h"
#include "dsp/Glide.h"
#include "dsp/LadderFilter.h"
#include "dsp/SharedValue.h"

namespace halcyne
{

/** A stereo filter in the manner of an analogue synthesiser's, whose cutoff glides by octaves.

    There are four circuits behind its modes and slopes: one pole, two poles, a saturating ladder and a comb.
*/
class VoltageControlledFilter
{
public:
    enum class Mode
    {
        lowPass,
        highPass,
        bandPass,
        notch,
        comb
    };

    enum class Slope
    {
        decibels6,
        decibels12,
        decibels24
    };

    struct Structure
    {
        Mode mode = Mode::lowPass;
        Slope slope = Slope::decibels12;

        bool operator== (const Structure&) const = default;
    };

    void prepare (double newSampleRate);
    void reset() noexcept;

    const Structure& getStructure() const noexcept { return structure; }

    /** This clicks; see SwitchFade. */
    void setStructure (const Structure&) noexcept;

    /** Glides to a frequency in Hz and a resonance of 0..1. Values outside the filter's range count as the nearest one
        inside. */
    void moveTo (float frequency, float resonance) noexcept;

    /** Filters both channels in place. */
    void process (float* left, float* right, int numSamples) noexcept;

    /** The feedback of the ladder; it sings by itself from 4 on. */
    static float getLadderFeedback (float resonance) noexcept { return 5.0f * resonance; }

    /** Where the cutoff has glided to; for any thread. */
    float getFrequency() const noexcept { return shownFrequency; }

    /** How sharp the peak is, or was when the filter last had two poles; for any thread. */
    float getQ() const noexcept { return shownQ; }

private:
    enum class Circuit
    {
        onePole,
        twoPole,
        ladder,
        comb
    };

    /** Has trapezoidal integrators, like the two-pole filter. The output of both is mixed from what they hold. */
    struct OnePole
    {
        void aim (Mode, float g) noexcept;
        StereoSample process (StereoSample) noexcept;

        Ramp step, inputShare, lowShare;
        StereoSample low;
    };

    struct TwoPole
    {
        void aim (Mode, float g, float resonance) noexcept;
        StereoSample process (StereoSample) noexcept;

        Ramp a1, a2, a3, inputShare, bandShare, lowShare;
        StereoSample band, low;
    };

    struct Comb
    {
        void aim (float newDelay, float resonance, float openingShare) noexcept;
        StereoSample process (StereoSample) noexcept;

        Ramp delay, feedback, gain, input;
        float opening = 1.0f; // 0..1; a sound that came in all at once would be repeated with its edge
        std::array<CubicCombFilter, 2> filters;
    };

    Circuit findCircuit() const noexcept;
    void startRun() noexcept;
    void aimLadder (float cutoff, float resonance) noexcept;

    float sampleRate = 48000.0f;
    ControlClock clock;
    Structure structure;

    float targetOctaves = 0.0f, targetResonance = 0.0f; // the frequency as its binary logarithm
    Glide octaves, resonanceGlide;
    bool isStarting = true; // nothing has been heard that a change could break

    OnePole onePole;
    TwoPole twoPole;
    LadderFilter ladder;
    LadderFilter::Taps ladderTaps;
    float ladderGain = 1.0f;
    Comb comb;

    SharedValue<float> shownFrequency { 1000.0f }, shownQ { 0.707f };
};

} // namespace halcyne
