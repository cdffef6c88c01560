// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/SharedHistory.h"

#include <juce_core/juce_core.h>

namespace halcyne
{

/** The last moments of a signal as mono, for a visualiser to read while the engine goes on writing. */
class SignalRing
{
public:
    static constexpr int size = 8192;

    void write (const float* left, const float* right, int numSamples) noexcept;

    /** The newest samples, as many as the destination holds and at most half the ring, oldest first. */
    void readLatest (std::span<float> destination) const noexcept;

private:
    SharedHistory<size> history;
};

} // namespace halcyne
