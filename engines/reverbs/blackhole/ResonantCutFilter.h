// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/runs/Lanes.h"
#include "dsp/runs/WideRun.h"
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

    /** Four signals at once, at this sample of the run. */
    forcedinline simd::Four process (size_t index, simd::Four input) noexcept
    {
        input = lowCut.blend (index, input, lowCut.filter.process (input, lowCut.coefficients).high);
        input = highCut.blend (index, input, highCut.filter.process (input, highCut.coefficients).low);
        return input * level.valueAt (index);
    }

private:
    /** It also runs while it is off, so that it can fade in at any time. */
    struct Stage
    {
        void aim (float integratorGain, float dampingNow, bool isOn) noexcept;

        /** While it is off, a feedback loop need not wait for the filter. */
        forcedinline simd::Four blend (size_t index, simd::Four plain, simd::Four filtered) const noexcept
        {
            if (share.restsAt (0.0f))
                return plain;

            return plain + (filtered - plain) * share.valueAt (index);
        }

        StateVariableFilter<simd::Four> filter;
        StateVariableCoefficients coefficients;
        RunGlide gain, share;
    };

    Stage lowCut, highCut;
    RunGlide damping, level;
};

} // namespace halcyne
