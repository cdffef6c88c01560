// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/OnePoleLowPass.h"
#include "dsp/runs/RunReading.h"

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

    /** Call at the start of each run of the control clock. While it is not heard, only its LFOs move on. */
    void startRun (bool isHeard) noexcept;

    /** Processes a part of a run in place. An amount of 0 changes nothing. */
    void process (std::span<StereoSample>, Ramp& amount) noexcept;

private:
    /** An all-pass that is longer than a run, which it reads at its start and writes at the start of the next. */
    struct Stage
    {
        void startRun (std::array<float, 2> targetDelays) noexcept;
        void process (std::span<StereoSample>, float gain) noexcept;

        std::array<LongDelayLine, 2> lines;
        std::array<Ramp, 2> delays;
        WideRun run {}; // for the lines up to where it is done, and from them after that
        size_t numDone = 0;
        float phase = 0.0f;
    };

    float sampleRate = 48000.0f;
    std::array<Stage, 4> stages;
    OnePoleLowPass<StereoSample> hazeLows, inputLows;
};

} // namespace halcyne
