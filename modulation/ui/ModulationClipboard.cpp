// SPDX-License-Identifier: AGPL-3.0-or-later
#include "modulation/ui/ModulationClipboard.h"

namespace halcyne::modulationClipboard
{

namespace
{
// Holds one list of copied routes in a static, which all editors in the same process share.
// Pasting works on copies, so the same content can be pasted again into other slots.
std::vector<ModulationRoute>& getContent()
{
    static std::vector<ModulationRoute> content;
    return content;
}
} // namespace

void copy (const ModulationEngine& engine, int slot)
{
    auto routes = engine.copyRoutes();
    std::erase_if (routes, [=] (const auto& route) { return route.targetSlot != slot; });
    getContent() = std::move (routes);
}

bool paste (ModulationEngine& engine, int slot, bool takesVoiceSources)
{
    if (getContent().empty())
        return false;

    // Only after the check above, so that an empty clipboard leaves the slot's routes alone.
    engine.removeRoutesInSlotRange (slot, 1);

    for (auto route : getContent())
    {
        route.targetSlot = slot;
        route.slewState = 0.0f;

        // A voice as via source is only taken off the route; a voice as main source rules the
        // whole route out below.
        if (! takesVoiceSources && route.viaKind == ModulationKind::voice)
        {
            route.viaKind = ModulationKind::none;
            route.viaIndex = -1;
            route.viaAmount = 0.0f;
        }

        const bool isPossible = takesVoiceSources || route.sourceKind != ModulationKind::voice;

        if (isPossible && engine.findRoute (route.sourceKind, route.sourceIndex, slot) < 0)
            engine.addRoute (route);
    }

    return true;
}

} // namespace halcyne::modulationClipboard
