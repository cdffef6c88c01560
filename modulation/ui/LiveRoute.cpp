// SPDX-License-Identifier: AGPL-3.0-or-later
#include "modulation/ui/LiveRoute.h"

#include "modulation/RouteMath.h"

namespace halcyne
{

// Works out what a route does right now, for display, from the engine's current source values and
// slews. The offset starts from the source value, then applies snapping, the via source and the
// depth. The index must be the route's place among all the engine's routes, since a voice's slew
// is looked up by it.
float getLiveSourceValue (const ModulationEngine& engine, const ModulationRoute& route, int routeIndex) noexcept
{
    if (! routeMath::hasSlew (route))
        return routeMath::applyPolarity (route, engine.getSourceValue (route.sourceKind, route.sourceIndex));

    return route.sourceKind == ModulationKind::voice ? engine.getVoiceRouteSlew (routeIndex) : route.slewState.get();
}

float getLiveOffset (const ModulationEngine& engine, const ModulationRoute& route, int routeIndex) noexcept
{
    using namespace routeMath;

    if (route.muted)
        return 0.0f;

    float value = getLiveSourceValue (engine, route, routeIndex);
    float depth = route.depth;

    if (! hasSlew (route))
        value = snap (route, value);

    if (hasViaSource (route))
        depth *= depthFactor (route, viaLevel (route, engine.getSourceValue (route.viaKind, route.viaIndex)));

    // A voice moves its pitch by the span, which is half of the knob's way.
    const bool movesVoicePitch = route.sourceKind == ModulationKind::voice && route.pitchSpan > 0.0f;
    // With a value of 1 and a depth of 0.5, such a voice route gives 0.25, any other 0.5.
    return value * depth * (movesVoicePitch ? 0.5f : 1.0f);
}

} // namespace halcyne
