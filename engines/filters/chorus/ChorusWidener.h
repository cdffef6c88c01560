// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/ControlClock.h"
#include "dsp/OnePoleLowPass.h"

#include <array>
#include <span>
#include <vector>

namespace halcyne
{

/** Smears what differs between left and right, so that it seems to come from everywhere. Below 200 Hz it stays. */
class ChorusWidener
{
public:
    void prepare (double sampleRate);
    void reset() noexcept;

    /** Processes a part of a run in place. An amount of 0 changes nothing, 1 leaves nothing above the lows as it was. */
    void process (std::span<StereoSample>, Ramp& amount) noexcept;

private:
    /** An all-pass whose ring is exactly as long as its delay. */
    struct Stage
    {
        void process (std::span<float>) noexcept;

        std::vector<float> ring;
        size_t position = 0;
        float gain = 0.0f;
    };

    std::array<Stage, 12> stages;
    OnePoleLowPass<float> plainLows, diffusedLows;
};

} // namespace halcyne
