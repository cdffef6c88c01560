// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "modulation/ModulationRoute.h"

#include <juce_data_structures/juce_data_structures.h>

namespace halcyne
{

class EngineTopology;
class ModulationEngine;

/** A modulation target by its place in the patch.

    Pool slots are handed out anew whenever a patch is rebuilt, so a saved route names the owner of its target and
    the parameter's id instead.
*/
struct RouteTargetAddress
{
    juce::String kind {}; // empty: no target
    int layer = -1;
    int slot = -1;
    int modulator = -1;
    juce::String parameter {}; // empty for an engine's mix and level

    bool isValid() const noexcept { return kind.isNotEmpty(); }
};

/** The owner of a pool slot; an invalid address when it has none. */
RouteTargetAddress describeRouteTarget (const EngineTopology&, const ModulationEngine&, int slot);

/** The pool slot at this address, or -1. */
int resolveRouteTarget (const EngineTopology&, const ModulationEngine&, const RouteTargetAddress&);

/** A route as it is saved: everything but its target slot, which the address stands for. */
struct SavedRoute
{
    ModulationRoute route {};
    RouteTargetAddress target {};
};

juce::ValueTree writeRoute (const SavedRoute&);

/** Nothing when the element names no source. Values out of range are brought into it. */
std::optional<SavedRoute> readRoute (const juce::ValueTree&);

/** The element with all routes of the patch. */
juce::ValueTree writeModRouting (const EngineTopology&, const ModulationEngine&);

/** The routes of such an element that have a target in this patch. */
std::vector<ModulationRoute> readModRouting (const juce::ValueTree&, const EngineTopology&, const ModulationEngine&);

} // namespace halcyne
