// SPDX-License-Identifier: AGPL-3.0-or-later
#include "processor/saving/PatchBuilder.h"

#include "plugin/services/StateValues.h"
#include "processor/PatchEditor.h"
#include "state/LegacyState.h"
#include "state/ModifierSample.h"

namespace halcyne
{

namespace
{
// Builds a complete patch from a saved topology in two passes. The constructor reads the layers
// into records and already makes their engines; build() then reserves pool places for everything
// and puts sources, engines and modifiers on them. Along the way, addValues() collects what the
// pool should hold. Engines that can't be made or placed are dropped, while the saved data of a
// source or sample that can't be made is kept as unread. Engines and patch are moved out, so
// build() works once per builder.
constexpr int numOscillators = 3;
constexpr int mixAndLevel = 2;

/** Off after every restore, so that no music starts by itself. */
constexpr const char* accompanimentSwitch = "synth_star_enable";
} // namespace

// An engine between the two passes. It's made early because its parameter count decides how many
// pool slots to ask for, and makeEngine() later moves it into the patch.
struct PatchBuilder::SavedEngine
{
    juce::var saved;
    int position; // in the saved layer; engines that can't be made leave no gap in the new one
    EngineSettings settings;
    std::unique_ptr<AudioTransformer> engine {};
    ModifierType modifier = ModifierType::none;
};

// The raw object stays beside the parsed fields, since readSource() hands it to the source or
// keeps its members as unread.
struct PatchBuilder::SavedLayer
{
    juce::var saved;
    LayerSource from;
    std::vector<SavedEngine> engines {};
};

// The places work on the patch's own allocator, so the patch must be constructed before them. A
// topology without a layer array gives an empty patch, and layers beyond maxLayers are ignored.
PatchBuilder::PatchBuilder (const PatchEditor& editorToUse,
                            const juce::var& topology,
                            const juce::ValueTree& formerPlaces,
                            bool hasLegacyMixLevelsToUse)
    : editor (editorToUse),
      hasLegacyMixLevels (hasLegacyMixLevelsToUse),
      patch (editor.makeEmptyPatch()),
      places (patch.getAllocator(), formerPlaces)
{
    if (const auto* saved = topology["layers"].getArray())
        for (const auto& layer : *saved)
            if (layer.isObject() && (int) layers.size() < maxLayers)
                readLayer (layer);
}

// Defined here because the saved layers and engines are complete types only in this file.
PatchBuilder::~PatchBuilder() = default;

void PatchBuilder::readLayer (const juce::var& saved)
{
    SavedLayer layer { .saved = saved,
                       .from = { readSourceType (saved), readInt (saved["sourceLayer"], 0), readInt (saved["sourceOsc"], -1) } };

    const auto* engines = saved["engines"].getArray();

    // The limit counts engines that could be made, not entries read. If the second of three can't
    // be made, the others keep positions 0 and 2 but become engines 0 and 1.
    for (int i = 0; engines != nullptr && i < engines->size() && (int) layer.engines.size() < maxEnginesPerLayer; ++i)
    {
        const auto& object = engines->getReference (i);
        SavedEngine engine { .saved = object, .position = i, .settings = readEngineSettings (object, 0.0f, 0.0f) };
        engine.engine = editor.makeEngine (engine.settings.type);

        if (engine.engine == nullptr)
            continue;

        // The number becomes a type only after the range check; an engine that takes no modifier
        // source, or an unknown number, leaves it at none.
        if (engine.engine->acceptsModifierSource() && juce::isPositiveAndBelow (engine.settings.modifierSource, numModifierTypes))
            engine.modifier = (ModifierType) engine.settings.modifierSource;

        layer.engines.push_back (std::move (engine));
    }

    layers.push_back (std::move (layer));
}

// Announces the size of each source, engine and sample, and arranges them only when all are known.
// The keys must match those that the make functions use to ask for their start.
void PatchBuilder::arrangeAllocations()
{
    const auto& registry = SourceRegistry::instance();

    for (int i = 0; i < (int) layers.size(); ++i)
    {
        const auto& layer = layers[(size_t) i];
        places.add (PoolPlaces::sourceKey (i), (int) registry.getDescriptors (layer.from.type, editor.getEdition()).size());

        for (const auto& engine : layer.engines)
        {
            // Each engine has its mix and level in the pool beside its own parameters, so one with
            // 5 parameters asks for 7 slots.
            places.add (PoolPlaces::engineKey (i, engine.position),
                        (int) engine.engine->getParameterDescriptors().size() + mixAndLevel);

            if (engine.modifier == ModifierType::sample)
                places.add (PoolPlaces::sampleKey (i, engine.position),
                            (int) registry.getDescriptors (SourceType::sample, editor.getEdition()).size());
        }
    }

    places.arrange();
}

EngineTopology PatchBuilder::build()
{
    arrangeAllocations();

    for (int i = 0; i < (int) layers.size(); ++i)
    {
        auto layer = std::make_unique<ProcessorLayer>();
        layer->source = makeSource (layers[(size_t) i], i);

        // The index passed is the one in the new layer. It moves on only when an engine was
        // placed, so one without a place leaves no gap.
        for (auto& engine : layers[(size_t) i].engines)
            if (auto slot = makeEngine (engine, i, layer->numEngines); slot.engine != nullptr)
                layer->engines[(size_t) layer->numEngines++] = std::move (slot);

        patch.addLayer (std::move (layer));
    }

    // The patch is a member, so without the move it would be copied, not moved.
    return std::move (patch);
}

//==============================================================================
SourceSlot PatchBuilder::makeSource (const SavedLayer& layer, int index)
{
    auto from = layer.from;
    const bool needsLayer = from.type == SourceType::layerOutput || from.type == SourceType::synthOscillator;
    const bool needsOscillator = from.type == SourceType::synthOscillator;

    // Sources that need no layer, or point to one that isn't there, lose both indices. With three
    // layers, oscillator 3 of layer 1 becomes -1 and -1, as oscillators go from 0 to 2.
    if (! needsLayer || ! juce::isPositiveAndBelow (from.layer, (int) layers.size())
        || (needsOscillator && ! juce::isPositiveAndBelow (from.oscillator, numOscillators)))
        from.layer = from.oscillator = -1;

    // Such a source is described by its origin alone. The return also keeps readSourceParameters()
    // from following a null kind.
    if (SourceRegistry::findKind (from.type) == nullptr)
        return { .from = from };

    SourceSlot source { .from = from };
    const int start = places.getStart (PoolPlaces::sourceKey (index));

    // A negative start means that the pool had no room, which doesn't matter to a source without
    // parameters. If nothing is made, the object stays null and readSource() keeps the saved data.
    if (start >= 0 || SourceRegistry::instance().countParameters (from.type, editor.getEdition()) == 0)
        if (auto made = editor.makeSource (patch, index, from, start))
            source = std::move (*made);

    readSource (layer, source);
    return source;
}

ParameterValues PatchBuilder::readSourceParameters (const SavedLayer& layer) const
{
    auto parameters = readParameterValues (layer.saved[SourceRegistry::findKind (layer.from.type)->stateKey]);

    // Converted before the values go to the source or the pool, so both get the new form.
    if (layer.from.type == SourceType::synthesiser && hasLegacyMixLevels)
        convertLegacyMixLevels (parameters);

    if (layer.from.type == SourceType::synthesiser)
        parameters[accompanimentSwitch] = 0.0f;

    return parameters;
}

void PatchBuilder::readSource (const SavedLayer& layer, SourceSlot& source)
{
    auto parameters = readSourceParameters (layer);

    if (source.object != nullptr)
    {
        source.object->readState (layer.saved, parameters);
        pushPoolValues (*source.object, source.allocation, readPoolValues (source.allocation, parameters));
    }
    else
    {
        // Keeps the saved members as they are, except the engines, which are built separately.
        source.unread = layer.saved.getDynamicObject()->getProperties();
        source.unread.remove ("engines");
    }

    addValues (source.allocation, parameters);
}

//==============================================================================
EngineSlot PatchBuilder::makeEngine (SavedEngine& saved, int layer, int index)
{
    const auto& settings = saved.settings;
    // Asked by the saved position, as in arrangeAllocations(), not by the new index. Without a
    // place the returned slot has no engine, and build() passes it over.
    const int start = places.getStart (PoolPlaces::engineKey (layer, saved.position));

    if (start < 0)
        return {};

    auto slot = patch.makeSlot (std::move (saved.engine), start);

    // The engine gets its values right away; addValues() only records them for the pool.
    pushPoolValues (*slot.engine, slot.parameterSlots, readPoolValues (slot.parameterSlots, settings.parameters));
    addValues (slot.parameterSlots, settings.parameters);
    values.push_back ({ slot.mixSlot, juce::jlimit (0.0f, 1.0f, settings.mix) });
    values.push_back ({ slot.levelSlot, juce::jlimit (0.0f, 1.0f, settings.level) });
    slot.muted = settings.muted;

    if (auto modifier = makeModifier (saved, layer, index))
        slot.modifier = std::move (*modifier);

    if (! settings.customState.isVoid())
        slot.engine->setCustomState (settings.customState);

    return slot;
}

std::optional<ModifierSlot> PatchBuilder::makeModifier (SavedEngine& saved, int layer, int slot)
{
    auto& settings = saved.settings;
    const int sourceLayer = settings.modifierSourceLayer;

    // A link to a layer that doesn't exist, such as layer 4 of 3, is dropped, and the engine stays
    // without this modifier.
    if (saved.modifier == ModifierType::layerOutput && ! juce::isPositiveAndBelow (sourceLayer, (int) layers.size()))
        return {};

    const int start = places.getStart (PoolPlaces::sampleKey (layer, saved.position));
    auto modifier = editor.makeModifier (patch, layer, slot, saved.modifier, sourceLayer, start);

    // Only a sample has audio and parameters of its own to fill in below.
    if (! modifier.has_value() || saved.modifier != ModifierType::sample)
        return modifier;

    if (modifier->sample != nullptr)
    {
        readModifierSample (settings, *modifier->sample);
        pushPoolValues (*modifier->sample, modifier->allocation, readPoolValues (modifier->allocation, settings.sampleParameters));
    }
    else
    {
        // The sample couldn't be made, so the members whose names begin with "sample" are set
        // aside unchanged.
        for (const auto& member : saved.saved.getDynamicObject()->getProperties())
            if (member.name.toString().startsWith ("sample"))
                modifier->unread.set (member.name, member.value);
    }

    addValues (modifier->allocation, settings.sampleParameters);
    return modifier;
}

void PatchBuilder::addValues (const PoolAllocation& allocation, const ParameterValues& parameters)
{
    // Defaults go first and saved values after them, so a slot can appear twice: a default of 0.5
    // and then a saved 0.8. The order matters, as the later entry has to win when the list is
    // applied from front to back.
    for (const auto& source : { defaultPoolValues (allocation), readPoolValues (allocation, parameters) })
        values.insert (values.end(), source.begin(), source.end());
}

} // namespace halcyne
