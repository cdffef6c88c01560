// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/Glide.h"
#include "dsp/StateVariableFilter.h"

namespace halcyne
{

/** A low cut and a high cut for a feedback loop: however they resonate, no frequency comes out louder than it went in. */
class ResonantCutFilter
{
public:
    struct Settings
    {
        float lowCut = 20.0f, highCut = 20000.0f; // Hz; near these ends a cut is off
        float resonance = 0.0f;                   // 0..1

        bool operator== (const Settings&) const = default;
    };

    struct Tuning
    {
        float lowCutGain = 0.0f, highCutGain = 0.0f; // of the integrators
        float damping = 2.0f, level = 1.0f;
        bool cutsLows = false, cutsHighs = false;
    };

    /** Takes some microseconds: call it when a setting has changed. */
    static Tuning tune (const Settings&, float sampleRate) noexcept;

    void prepare (double sampleRate) noexcept;
    void reset() noexcept;

    /** Call at the start of each run of a ControlClock. */
    void aim (const Tuning&) noexcept;

    forcedinline StereoSample process (StereoSample input) noexcept
    {
        input += (lowCut.filter.process (input, lowCut.coefficients).high - input) * lowCut.share.next();
        input += (highCut.filter.process (input, highCut.coefficients).low - input) * highCut.share.next();
        return input * level.next();
    }

private:
    /** It also runs while it is off, so that it can fade in at any time. */
    struct Stage
    {
        void aim (float integratorGain, float dampingNow, bool isOn) noexcept;

        StateVariableFilter<StereoSample> filter;
        StateVariableCoefficients coefficients;
        RampedGlide gain, share;
    };

    Stage lowCut, highCut;
    RampedGlide damping, level;
};

} // namespace halcyne
