// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "modulation/ModulationEngine.h"
#include "plugin/patch/EngineTopology.h"

namespace halcyne
{

/** Names every slot of the pool after what it drives, as hosts list it: "L1 LP/HP Filter Cutoff". */
void nameHostParameters (const HostParameters&, const ModulationEngine&, const EngineTopology&);

/** The id of the source's parameter in a slot, by which pitch targets get their span; empty for other slots. */
juce::String findSourceParameterId (const EngineTopology&, int slot);

} // namespace halcyne
