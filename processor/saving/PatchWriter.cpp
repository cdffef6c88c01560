// SPDX-License-Identifier: AGPL-3.0-or-later
#include "processor/saving/PatchWriter.h"

#include "processor/TransformerProcessor.h"
#include "state/ModifierSample.h"
#include "state/ModulatorState.h"
#include "state/PoolPlaces.h"
#include "state/RouteState.h"
#include "state/StateFormat.h"
#include "state/TopologyDocument.h"

namespace halcyne
{

PatchWriter::PatchWriter (TransformerProcessor& p) : processor (p) {}

// The edit is held until the tree is complete. Each part becomes a property or child of the root,
// in the form that PatchRestorer::restore() looks for.
juce::ValueTree PatchWriter::write() const
{
    const PatchEdit reading (processor.getNotifier());
    const auto& modulation = processor.getModulation();

    juce::ValueTree state (stateFormat::root);
    // Restoring reads this to decide whether old mix levels must be converted and whether
    // modulators are to be sought among the pool parameters.
    state.setProperty (stateFormat::savedWithVersion, productVersion, nullptr);
    writeHostParameters (state);
    setTopology (state, writeTopology());
    state.appendChild (writeModulators (modulation, processor.getHostParameters()), nullptr);
    state.appendChild (writeModRouting (processor.getPatch(), modulation), nullptr);
    state.appendChild (PoolPlaces::write (processor.getPatch()), nullptr);
    return state;
}

// Saves each value in the parameter's own unit, not as 0..1; PatchRestorer::readValues() converts
// it back through the range. Parameters without a range are left out.
void PatchWriter::writeHostParameters (juce::ValueTree& state) const
{
    std::map<juce::String, double> values; // sorted by id, like the framework's own trees

    for (const auto* parameter : processor.getParameters())
        if (const auto* ranged = dynamic_cast<const juce::RangedAudioParameter*> (parameter))
            values[ranged->getParameterID()] = ranged->convertFrom0to1 (ranged->getValue());

    for (const auto& [id, value] : values)
        state.appendChild (juce::ValueTree (stateFormat::parameter, { { "id", id }, { "value", value } }), nullptr);
}

//==============================================================================
juce::var PatchWriter::writeTopology() const
{
    juce::Array<juce::var> layers;

    // The order matters, since sources and modifiers refer to a layer by its number.
    for (int i = 0; i < processor.getPatch().getNumLayers(); ++i)
        layers.add (writeLayer (processor.getPatch().getLayer (i)));

    // Counted from the start: the returned var takes its own reference before this one is let go.
    const juce::DynamicObject::Ptr document = new juce::DynamicObject();
    document->setProperty ("version", productVersion);
    document->setProperty ("mode", identityOf (processor.getEdition()).modeWord);
    document->setProperty ("layers", std::move (layers));
    return document.get();
}

juce::var PatchWriter::writeLayer (const ProcessorLayer& layer) const
{
    const auto& source = layer.source;
    const juce::DynamicObject::Ptr object = new juce::DynamicObject();

    // These go in first, so that a member written below replaces one of the same name.
    for (const auto& member : source.unread)
        object->setProperty (member.name, member.value);

    object->setProperty ("source", (int) source.from.type);
    object->setProperty ("sourceLayer", source.from.layer);
    object->setProperty ("sourceOsc", source.from.oscillator);

    // A valid allocation must belong to a type that the registry knows, because the kind it
    // returns is used at once for its key.
    if (source.allocation.isValid())
        object->setProperty (SourceRegistry::findKind (source.from.type)->stateKey, writeParameters (source.allocation));

    // Writes into the same object, after the parameters, so its members must not reuse the names
    // above unless they are meant to replace them.
    if (source.object != nullptr)
        source.object->writeState (*object);

    juce::Array<juce::var> engines;

    // The array follows the chain, so an engine's place in it is its slot number.
    for (const auto& slot : layer.getChain())
        engines.add (writeEngine (slot));

    object->setProperty ("engines", std::move (engines));
    return object.get();
}

// Mix and level are stored as they lie in the pool, 0..1, whereas the engine's parameters go
// through writeParameters() and come out in their own units.
juce::var PatchWriter::writeEngine (const EngineSlot& slot) const
{
    const auto& parameters = processor.getHostParameters();
    const juce::DynamicObject::Ptr object = new juce::DynamicObject();
    object->setProperty ("type", slot.engine->getId());
    object->setProperty ("params", writeParameters (slot.parameterSlots));
    object->setProperty ("mix", (double) parameters.poolValue (slot.mixSlot));
    object->setProperty ("level", (double) parameters.poolValue (slot.levelSlot));

    // Written only when set; an engine without this member was not muted.
    if (slot.muted)
        object->setProperty ("muted", true);

    if (slot.engine->acceptsModifierSource())
        writeModifier (*object, slot.modifier);

    if (const auto customState = slot.engine->getCustomState(); ! customState.isVoid())
        object->setProperty ("customState", customState.clone()); // the engine may go on changing its own

    return object.get();
}

// Adds its members straight to the engine's object instead of nesting them, so their names share
// one space with "type", "params" and the rest.
void PatchWriter::writeModifier (juce::DynamicObject& engine, const ModifierSlot& modifier) const
{
    engine.setProperty ("modifierSource", (int) modifier.type);

    // The layer number means something for this type alone, so other types don't carry it.
    if (modifier.type == ModifierType::layerOutput)
        engine.setProperty ("modifierSourceLayer", modifier.layer);

    // Their place counts: the parameters and the sample, written later, win over a member of the
    // same name.
    for (const auto& member : modifier.unread)
        engine.setProperty (member.name, member.value);

    if (modifier.allocation.isValid())
        engine.setProperty ("sampleParams", writeParameters (modifier.allocation));

    if (modifier.sample != nullptr)
        writeModifierSample (engine, *modifier.sample);
}

// Descriptor i describes slot start + i: with a start of 40, the third one reads slot 42. Values
// are keyed by id and kept in the parameter's unit, so they depend neither on the slot numbers nor
// on the order of the descriptors.
juce::var PatchWriter::writeParameters (const PoolAllocation& allocation) const
{
    const juce::DynamicObject::Ptr object = new juce::DynamicObject();

    for (size_t i = 0; i < allocation.descriptors.size(); ++i)
        object->setProperty (allocation.descriptors[i].id,
                             allocation.descriptors[i].fromNormalisedExactly (
                                 processor.getHostParameters().poolValue (allocation.start + (int) i)));

    return object.get();
}

} // namespace halcyne
