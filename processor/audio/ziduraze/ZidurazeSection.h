// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "processor/audio/ziduraze/ZidurazeClick.h"
#include "processor/audio/ziduraze/ZidurazeEar.h"

namespace halcyne
{

class EngineTopology;
class GlobalSettings;
class Transport;

/** The very end of the instrument's output, where the synthesisers' Ziduraze hears the whole patch and adds its click. */
class ZidurazeSection
{
public:
    ZidurazeSection (EngineTopology&, const Transport&);

    void prepare (double sampleRate) noexcept;

    /** The host calls no more blocks for now, so another instance may click. */
    void release() noexcept { click.giveUpLead(); }

    void process (float* left, float* right, int numSamples, int hostBlockSize, bool isOffline) noexcept;

private:
    void adviseSynths (const float* left, const float* right, int numSamples) noexcept;

    EngineTopology& patch;
    const Transport& transport;
    const GlobalSettings& settings;
    double sampleRate = 48000.0;
    ZidurazeEar ear;
    ZidurazeClick click;
};

} // namespace halcyne
