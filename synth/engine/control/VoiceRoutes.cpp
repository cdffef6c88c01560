// SPDX-License-Identifier: AGPL-3.0-or-later
#include "synth/engine/control/VoiceRoutes.h"

#include "modulation/ModulationEngine.h"
#include "modulation/RouteMath.h"

namespace halcyne
{

namespace
{
// Keeps a copy of those of the engine's routes that lead from a voice's source to one of the
// synthesiser's parameters, and sums them for a voice. First refresh takes the routes over when
// they have changed, then advance glides their depths, and evaluate adds up source, via factor and
// depth for each destination. A value of 0.5 at a depth of 0.4 adds 0.2, which ControlValues then
// multiplies by the parameter's span. Fades apply just to sources that are LFOs.
float shapeRouteValue (const SynthModRoute& route, const VoiceSourceValues& sources) noexcept
{
    const auto lfo = (size_t) (std::ranges::find (lfoModSources, (PerVoiceModSource) route.sourceIndex) - lfoModSources.begin());
    const float fade = lfo < lfoModSources.size() ? sources.lfoFades[lfo] : 1.0f;
    return routeMath::snap (route, routeMath::applyPolarity (route, sources.values[(size_t) route.sourceIndex], fade));
}

// Gives 1, which leaves the depth as it is, for a route without a usable via source. The bound
// depends on the kind, since a voice's own sources and the global ones lie in different arrays;
// the latter are laid out kind by kind, numModulatorsOfAKind apart.
float routeViaFactor (const SynthModRoute& route, const VoiceSourceValues& sources, const VoiceRoutes::GlobalValues& globals) noexcept
{
    const int numOfKind = route.viaKind == ModulationKind::voice  ? numVoiceSources
                          : route.viaKind == ModulationKind::midi ? numMidiSources
                                                                  : numModulatorsOfAKind;

    if (! routeMath::hasViaSource (route) || ! juce::isPositiveAndBelow (route.viaIndex, numOfKind))
        return 1.0f;

    return routeMath::depthFactor (route,
                                   route.viaKind == ModulationKind::voice
                                       ? routeMath::viaLevel (route, sources.values[(size_t) route.viaIndex])
                                       : globals[(size_t) ((int) route.viaKind * numModulatorsOfAKind + route.viaIndex)]);
}

bool steps (const ModulationRoute& route) noexcept { return ! route.muted && (route.quantiseSteps > 0 || route.scale > 0); }

// With a first slot of 100, target slot 130 is parameter 30, while 99 and 530 lie outside and give
// -1.
int destinationOf (const ModulationRoute& route, int firstSlot) noexcept
{
    return firstSlot >= 0 && juce::isPositiveAndBelow (route.targetSlot - firstSlot, numSynthParameters)
               ? route.targetSlot - firstSlot
               : -1;
}
} // namespace

std::optional<SynthModRoute> SynthModRoute::from (const ModulationRoute& route, int routeIndex, int firstSlot) noexcept
{
    const int destination = destinationOf (route, firstSlot);

    if (destination < 0 || route.sourceKind != ModulationKind::voice || ! juce::isPositiveAndBelow (route.sourceIndex, numVoiceSources))
        return {};

    return SynthModRoute { route, routeIndex, destination, route.depth };
}

//==============================================================================
bool VoiceRoutes::refresh (ModulationEngine& engine, int firstSlot) noexcept
{
    // Taken before the routes are read: a change that comes in meanwhile then differs from the
    // remembered count, and the next refresh reads again.
    const auto changes = engine.getRouteChangeCounter();

    if (changes == seenChanges && firstSlot == seenFirstSlot)
        return false;

    // Nothing is cleared until a read delivers. If none does, the old routes stay in use and the
    // next call tries again.
    bool hasBegun = false;

    const auto beginOnce = [&] {
        if (std::exchange (hasBegun, true))
            return;

        // Must come before the count is reset: places beyond the old count are marked unused, lest
        // a new route inherit the depth of one long gone. The others keep their contents for add
        // to compare.
        std::for_each (routes.begin() + (long) count, routes.end(), [] (auto& unused) { unused.destination = -1; });
        count = 0;
        routed = quantised = externallyQuantised = {};
        usedSources = {};
        seenChanges = changes;
        seenFirstSlot = firstSlot;
        ++version;
    };

    const auto read = [&] (const ModulationRoute& route, int index) {
        beginOnce();
        add (route, index);
    };

    constexpr int attempts = 20;

    for (int i = 0; i < attempts && ! hasBegun; ++i)
        if (engine.readRoutes (read))
            beginOnce(); // there may be none left

    return hasBegun;
}

void VoiceRoutes::add (const ModulationRoute& patchRoute, int routeIndex) noexcept
{
    auto route = SynthModRoute::from (patchRoute, routeIndex, seenFirstSlot);

    if (! route.has_value() || count == maxRoutes)
    {
        // A route that is not evaluated here, for its kind of source or for lack of room, still
        // leaves word that its destination moves in steps.
        if (const int destination = destinationOf (patchRoute, seenFirstSlot); destination >= 0 && steps (patchRoute))
            externallyQuantised.set ((size_t) destination);

        return;
    }

    auto& place = routes[count++];

    // The same source and destination in the same place pass for the same route, whose depth
    // glides on instead of jumping.
    if (place.destination == route->destination && place.sourceIndex == route->sourceIndex)
        route->smoothedDepth = place.smoothedDepth;

    place = *route;
    usedSources.set ((size_t) place.sourceIndex);

    if (place.viaKind == ModulationKind::voice && juce::isPositiveAndBelow (place.viaIndex, numVoiceSources))
        usedSources.set ((size_t) place.viaIndex);

    if (! place.muted)
        routed.set ((size_t) place.destination);

    if (steps (place))
        quantised.set ((size_t) place.destination);
}

void VoiceRoutes::advance (float seconds) noexcept
{
    constexpr float depthGlideSeconds = 0.012f;
    // After 12 ms, about 37 % of the distance is left.
    const float kept = count > 0 ? std::exp (-seconds / depthGlideSeconds) : 0.0f;

    for (auto& route : std::span (routes).first (count))
    {
        const float distance = (route.smoothedDepth - route.depth) * kept;
        route.smoothedDepth = route.depth + (std::abs (distance) > 1.0e-6f ? distance : 0.0f);
    }
}

void VoiceRoutes::evaluate (const VoiceSourceValues& sources,
                            const GlobalValues& globals,
                            Slews& slews,
                            float seconds,
                            SynthParameterValues& sums) const noexcept
{
    // A pass of its own, since several routes may add to one destination. It includes the muted
    // ones, so a parameter whose sole route is muted goes back to zero.
    for (const auto& route : getRoutes())
        sums[(size_t) route.destination] = 0.0f;

    for (size_t i = 0; i < count; ++i)
    {
        const auto& route = routes[i];

        if (route.muted)
            continue;

        float value = shapeRouteValue (route, sources);

        // The slew's memory goes by the route's place in the list; routes from maxSlews on pass
        // unslewed.
        if (routeMath::hasSlew (route) && i < maxSlews)
            value = slews[i] = routeMath::slew (route, value, slews[i], seconds);

        sums[(size_t) route.destination] += value * routeViaFactor (route, sources, globals) * route.smoothedDepth;
    }
}

// Leaves out the slews, whose memory evaluate moves on, so a slewed route counts here with the
// value it is heading for.
float VoiceRoutes::evaluateOnce (const SynthParameter& parameter,
                                 const VoiceSourceValues& sources,
                                 const GlobalValues& globals) const noexcept
{
    float sum = 0.0f;

    for (const auto& route : getRoutes())
        if (! route.muted && (size_t) route.destination == parameter.index)
            sum += shapeRouteValue (route, sources) * routeViaFactor (route, sources, globals) * route.smoothedDepth;

    return sum;
}

} // namespace halcyne
