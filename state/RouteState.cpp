// SPDX-License-Identifier: AGPL-3.0-or-later
#include "state/RouteState.h"

#include "modulation/ModulationEngine.h"
#include "plugin/patch/EngineTopology.h"
#include "plugin/services/StateValues.h"
#include "state/StateFormat.h"

namespace halcyne
{

namespace
{
// Translates modulation routes between pool slots, which change with each rebuild, and addresses
// that can be saved. Writing looks for the owner of a route's slot and puts its address into an
// element; reading takes the address from the element and looks up the slot that it has in the
// present patch. Both directions share the kind words and the property names, so a change on one
// side needs the same on the other. A route whose target isn't found is left out both ways.
constexpr float smallestSavedDepth = 0.0001f;
// Both limits are inclusive: readRoute brings a saved scale into 0 to 11 and its octaves into 1 to
// 4.
constexpr int highestScale = 11;
constexpr int maxScaleOctaves = 4;

/** The owner kinds of the twelve modulators, in the order of ModulationKind. */
constexpr std::array modulatorKinds { "lfo", "ef", "macro" };

// These words are saved as "ctx", and PresetSummary.cpp compares with "engine" as well. Changing
// one would cut off the routes in existing presets.
constexpr const char* engineKind = "engine";
constexpr const char* mixKind = "mix";
constexpr const char* levelKind = "level";
constexpr const char* modifierKind = "modSample";

/** A layer's source by the name that its allocation goes by; the sample player and the synthesiser share one. */
const char* sourceKindName (SourceType type) noexcept
{
    switch (type)
    {
        case SourceType::noise: return "srcNoise";
        case SourceType::particles: return "srcParticles";
        default: return "srcSample";
    }
}

juce::String idInAllocation (const PoolAllocation& allocation, int slot)
{
    // The slot must lie in the allocation, which callers check with contains. With a start of 40,
    // slot 43 has descriptor 3.
    return allocation.descriptors[(size_t) (slot - allocation.start)].id;
}

// Leaves the layer and the slot at -1, since an engine is not told its place here;
// describeRouteTarget fills them in.
RouteTargetAddress describeEngineTarget (const EngineSlot& engine, int slot)
{
    if (engine.parameterSlots.contains (slot))
        return { .kind = engineKind, .parameter = idInAllocation (engine.parameterSlots, slot) };

    // The kind alone says which slot is meant, so no parameter is given for the mix or the level.
    if (engine.mixSlot == slot)
        return { .kind = mixKind };

    if (engine.levelSlot == slot)
        return { .kind = levelKind };

    if (engine.modifier.allocation.contains (slot))
        return { .kind = modifierKind, .parameter = idInAllocation (engine.modifier.allocation, slot) };

    return {};
}
} // namespace

//==============================================================================
RouteTargetAddress describeRouteTarget (const EngineTopology& patch, const ModulationEngine& modulation, int slot)
{
    // Modulators are numbered through, kind after kind. With four of a kind, number 6 is 6 / 4 =
    // 1, an "ef", and 6 % 4 = 2 within its kind.
    for (int i = 0; i < numModulators; ++i)
        if (const auto& allocation = modulation.getBinding (i).allocation; allocation.contains (slot))
            return { .kind = modulatorKinds[(size_t) (i / numModulatorsOfAKind)],
                     .modulator = i % numModulatorsOfAKind,
                     .parameter = idInAllocation (allocation, slot) };

    for (int i = 0; i < patch.getNumLayers(); ++i)
    {
        const auto& layer = patch.getLayer (i);

        if (layer.source.allocation.contains (slot))
            return { .kind = sourceKindName (layer.source.from.type),
                     .layer = i,
                     .parameter = idInAllocation (layer.source.allocation, slot) };

        for (int e = 0; e < layer.numEngines; ++e)
        {
            if (auto address = describeEngineTarget (layer.engines[(size_t) e], slot); address.isValid())
            {
                address.layer = i;
                address.slot = e;
                return address;
            }
        }
    }

    return {};
}

int resolveRouteTarget (const EngineTopology& patch, const ModulationEngine& modulation, const RouteTargetAddress& address)
{
    // Comes before the check of the layer, because a modulator's address has the layer -1 and
    // would be refused there. This undoes the division in describeRouteTarget: kind 1 and
    // modulator 2 give 1 * 4 + 2 = 6.
    for (size_t i = 0; i < modulatorKinds.size(); ++i)
        if (address.kind == modulatorKinds[i] && juce::isPositiveAndBelow (address.modulator, numModulatorsOfAKind))
            return modulation.getBinding ((int) i * numModulatorsOfAKind + address.modulator).allocation.slotOf (address.parameter);

    // The address may come from a file that names more layers than this patch has, so this has to
    // stand before getLayer.
    if (! patch.hasLayer (address.layer))
        return -1;

    // Compares with the source that the layer has now. A route saved for another kind of source
    // doesn't match and ends as -1, while the sample player and the synthesiser match each other
    // and leave the decision to the parameter's id.
    if (const auto& source = patch.getLayer (address.layer).source; address.kind == sourceKindName (source.from.type))
        return source.allocation.slotOf (address.parameter);

    // The address of a source has the slot -1, so one that didn't match above is not taken for an
    // engine's.
    const auto* engine = patch.findSlot (address.layer, address.slot);

    if (engine == nullptr)
        return -1;

    if (address.kind == engineKind)
        return engine->parameterSlots.slotOf (address.parameter);

    if (address.kind == modifierKind)
        return engine->modifier.allocation.slotOf (address.parameter);

    return address.kind == mixKind     ? engine->mixSlot
           : address.kind == levelKind ? engine->levelSlot
                                       : -1;
}

//==============================================================================
juce::ValueTree writeRoute (const SavedRoute& saved)
{
    const auto& [route, target] = saved;
    juce::ValueTree element (stateFormat::route);

    const auto set = [&] (const char* name, const juce::var& value) { element.setProperty (name, value, nullptr); };
    // Leaves out what readRoute fills in by itself, such as false for "muted" and -1 for a missing
    // place.
    const auto setWhen = [&] (bool condition, const char* name, const juce::var& value) {
        if (condition)
            set (name, value);
    };

    // Kinds are saved as numbers, so the order of ModulationKind is part of the format.
    set ("srcType", (int) route.sourceKind);
    set ("srcIndex", route.sourceIndex);
    set ("depth", (double) route.depth);
    set ("bipolar", route.bipolar);
    setWhen (route.muted, "muted", true);
    setWhen (route.quantiseSteps > 0, "quant", route.quantiseSteps);
    setWhen (route.scale > 0, "scale", route.scale);
    setWhen (route.scale > 0, "scaleOct", route.scaleOctaves);

    // Without these properties readRoute gets -1 for the kind and turns it into none.
    if (route.viaKind != ModulationKind::none)
    {
        set ("viaType", (int) route.viaKind);
        set ("viaIndex", route.viaIndex);
        set ("viaAmt", (double) route.viaAmount);
    }

    set ("ctx", target.kind);
    setWhen (target.layer >= 0, "layer", target.layer);
    setWhen (target.slot >= 0, "slot", target.slot);
    setWhen (target.modulator >= 0, "modIdx", target.modulator);
    setWhen (target.parameter.isNotEmpty(), "param", target.parameter);
    return element;
}

std::optional<SavedRoute> readRoute (const juce::ValueTree& element)
{
    // A missing number becomes -1, which the range checks below refuse.
    const int sourceKind = readInt (element["srcType"], -1);
    const int viaKind = readInt (element["viaType"], -1);

    SavedRoute saved;
    auto& route = saved.route;
    route.sourceIndex = readInt (element["srcIndex"], -1);

    // Without a usable source the whole route is dropped; the values after this are corrected
    // instead.
    if (! juce::isPositiveAndNotGreaterThan (sourceKind, (int) ModulationKind::voice) || route.sourceIndex < 0)
        return {};

    route.sourceKind = (ModulationKind) sourceKind;
    route.depth = readFloat (element["depth"]).value_or (0.0f);
    route.bipolar = readBool (element["bipolar"], true);
    route.muted = readBool (element["muted"], false);
    route.quantiseSteps = juce::jmax (0, readInt (element["quant"], 0));
    // Steps win over a scale: a route saved with 5 steps and scale 3 is read with scale 0.
    route.scale = route.quantiseSteps > 0 ? 0 : juce::jlimit (0, highestScale, readInt (element["scale"], 0));
    route.scaleOctaves = juce::jlimit (1, maxScaleOctaves, readInt (element["scaleOct"], 1));
    // An unknown kind costs the route only its via, not its source and target. The upper limit
    // differs from that of the source.
    route.viaKind = juce::isPositiveAndNotGreaterThan (viaKind, (int) ModulationKind::slow) ? (ModulationKind) viaKind
                                                                                            : ModulationKind::none;
    route.viaIndex = readInt (element["viaIndex"], -1);
    route.viaAmount = readFloat (element["viaAmt"]).value_or (0.0f);

    // Taken as it stands, without a check of the indexes; resolveRouteTarget compares them with
    // the patch.
    saved.target = { .kind = element["ctx"].toString(),
                     .layer = readInt (element["layer"], -1),
                     .slot = readInt (element["slot"], -1),
                     .modulator = readInt (element["modIdx"], -1),
                     .parameter = element["param"].toString() };
    return saved;
}

juce::ValueTree writeModRouting (const EngineTopology& patch, const ModulationEngine& modulation)
{
    juce::ValueTree routing (stateFormat::routing);

    for (const auto& route : modulation.copyRoutes())
        if (route.targetSlot >= 0 && std::abs (route.depth) >= smallestSavedDepth)
            if (const auto target = describeRouteTarget (patch, modulation, route.targetSlot); target.isValid())
                routing.appendChild (writeRoute ({ route, target }), nullptr);

    return routing;
}

std::vector<ModulationRoute>
readModRouting (const juce::ValueTree& routing, const EngineTopology& patch, const ModulationEngine& modulation)
{
    std::vector<ModulationRoute> routes;

    for (const auto& element : routing)
    {
        if (! element.hasType (stateFormat::route))
            continue;

        if (auto saved = readRoute (element))
        {
            // The patch and the modulators must already be set up as the routes expect, since
            // slots are looked up in what they hold now. readRoute leaves the target slot unset.
            saved->route.targetSlot = resolveRouteTarget (patch, modulation, saved->target);

            if (saved->route.targetSlot >= 0)
                routes.push_back (saved->route);
        }
    }

    return routes;
}

} // namespace halcyne
