// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/ControlClock.h"
#include "dsp/CubicDelayLine.h"
#include "dsp/OnePoleLowPass.h"

#include <array>
#include <span>

namespace halcyne
{

/** Dissolves a signal into a small moving space: slow all-passes on each side, whose highs cross over. */
class ChorusHaze
{
public:
    void prepare (double newSampleRate);
    void reset() noexcept;

    /** Call at the start of each run of the control clock. */
    void startRun() noexcept;

    /** Processes a part of a run in place. An amount of 0 changes nothing. */
    void process (std::span<StereoSample>, Ramp& amount) noexcept;

private:
    struct Stage
    {
        void process (std::span<StereoSample>, float gain) noexcept;

        SplitDelayLine line;
        Ramp leftDelay, rightDelay;
        float phase = 0.0f;
    };

    float sampleRate = 48000.0f;
    std::array<Stage, 4> stages;
    OnePoleLowPass<StereoSample> hazeLows, inputLows;
};

} // namespace halcyne
