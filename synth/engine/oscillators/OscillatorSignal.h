// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "synth/engine/SynthBasics.h"
#include "synth/sources/wavetables/MipPick.h"

namespace halcyne
{

/** What an oscillator gives for one span, in whichever mode. */
struct OscillatorSignal
{
    /** For modes that have written left into mid and right into side. */
    void convertFromLeftAndRight (int numSamples, float width = 1.0f) noexcept
    {
        for (size_t i = 0; i < (size_t) numSamples; ++i)
        {
            const float left = mid[i], right = side[i];
            mid[i] = 0.5f * (left + right);
            side[i] = 0.5f * (left - right) * width;
        }

        hasSide = true;
    }

    TickSamples mid, side;
    bool hasSide = false; // without, side holds nothing
};

/** What it gets from the rest of its voice. Null stands for none. */
struct OscillatorInput
{
    const CyclePhase* phases = nullptr;  // its own
    const float* phaseOffsets = nullptr; // from oscillator 2
    const bool* restarts = nullptr;      // by hard sync
    const float* excitation = nullptr;   // the sidechain, or oscillator 3
};

} // namespace halcyne
