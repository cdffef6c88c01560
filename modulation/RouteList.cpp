// SPDX-License-Identifier: AGPL-3.0-or-later
#include "modulation/RouteList.h"

namespace halcyne
{

// Holds the routes in one vector whose room is reserved at the start, and passes edits through
// change(), while copy() takes the edit lock to read.
RouteList::RouteList()
{
    routes.reserve (maxRoutes); // an edit that allocates would keep the audio thread out for too long
}

int RouteList::add (const ModulationRoute& route)
{
    return change (
        [&] {
            // The limit equals the reserved room, so push_back never has to allocate.
            if ((int) routes.size() == maxRoutes)
                return -1;

            routes.push_back (route);
            return (int) routes.size() - 1;
        });
}

void RouteList::clear()
{
    change ([&] { routes.clear(); });
}

void RouteList::remove (int index)
{
    change (
        [&] {
            // An index without a route changes nothing. Otherwise the later routes move down by
            // one, so indices held elsewhere no longer fit.
            if (juce::isPositiveAndBelow (index, (int) routes.size()))
                routes.erase (routes.begin() + index);
        });
}

void RouteList::removeTargets (int firstSlot, int count)
{
    if (count < 1)
        return;

    change (
        [&] {
            std::erase_if (routes,
                           [=] (const auto& route) {
                               // The end is exclusive: from slot 10 with a count of 4, routes to
                               // 10 up to 13 go.
                               return route.targetSlot >= firstSlot && route.targetSlot < firstSlot + count;
                           });
        });
}

std::vector<ModulationRoute> RouteList::copy() const
{
    // Held until the returned copy is complete.
    const std::lock_guard lock (editLock);
    return routes;
}

} // namespace halcyne
