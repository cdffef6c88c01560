// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "modulation/ModulationSources.h"

#include <atomic>

namespace halcyne
{

/** The values of the MIDI sources, -1..1. They glide, since controllers move in coarse steps. */
class MidiSources
{
public:
    MidiSources();

    void set (MidiSource, float value) noexcept;

    /** The next block finds it there, without a glide. */
    void restModWheel() noexcept;

    void advance (int numSamples, double sampleRate) noexcept;

    /** 0 for a source that does not exist. */
    float get (int index) const noexcept;

private:
    struct Source
    {
        std::atomic<float> target { 0.0f };
        std::atomic<float> value { 0.0f };
        std::atomic<bool> snaps { false };
    };

    std::array<Source, numMidiSources> sources;
};

} // namespace halcyne
