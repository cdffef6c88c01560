// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "modulation/ModulationEngine.h"
#include "plugin/services/DeferredWork.h"
#include "plugin/services/VoicePool.h"

namespace halcyne
{

class WaveTableLibrary;

/** What the plug-in lends to its sources. All of it outlives them. */
struct SourceServices
{
    Edition edition;
    VoicePool& voicePool;
    ModulationEngine& modulation;
    const HostParameters& hostParameters; // the values before modulation
    DeferredWork& deferredWork;
    WaveTableLibrary& waveTables;
};

} // namespace halcyne
