// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/editor/header/ChanceKeys.h"

#include "processor/TransformerProcessor.h"
#include "processor/variants/Variation.h"
#include "ui/editor/header/EditorHeader.h"
#include "ui/editor/header/PresetFlow.h"
#include "ui/editor/layers/LayerContentComponent.h"

namespace halcyne
{

namespace
{
// Puts the random and variant buttons of the header to work and keeps the variant button's state
// and tooltip in step with the focus. Both actions save an undo state, change the processor's
// engines and mark the patch as dirty. variedTopologyVersion links requestVariant(),
// applyVariant() and tick(): it remembers that the patch is a variant, so that the next press
// needs no question, until the patch is saved or its topology changes.
constexpr std::pair<SourceType, const char*> sourceNames[] { { SourceType::synthesiser, "Synth" },
                                                             { SourceType::sample, "Sample" },
                                                             { SourceType::noise, "Noise" },
                                                             { SourceType::particles, "Particles" } };

juce::String describeVariant (const juce::String& name)
{
    // An empty name means that no synthesiser panel is in focus.
    if (name.isEmpty())
        return "V makes a variant of the SYNTHESISER's settings. Set a layer's source to Synth to use it";

    return "Variant: " + name
           + "\n\nGenerates settings you have not tried, unlike R which shuffles existing sub-presets. Click to vary " + name
           + "; right-click for every engine. AMOUNT sets how far it may stray. Undo restores the previous patch.";
}
} // namespace

ChanceKeys::ChanceKeys (TransformerProcessor& p, EditorHeader& h, LayerContentComponent& l, PresetFlow& f)
    : processor (p), header (h), layers (l), presets (f)
{
    header.randomiseButton.onClick = [this] { randomiseEngines(); };
    header.variantButton.onLeftClick = [this] { requestVariant (false); };
    header.variantButton.addMouseListener (&variantRightClick, false);
    variantRightClick.onAllEnginesChosen = [this] { requestVariant (true); };
}

ChanceKeys::~ChanceKeys()
{
    // The button would otherwise keep a pointer to a listener that is destroyed with this object.
    header.variantButton.removeMouseListener (&variantRightClick);
}

void ChanceKeys::randomiseEngines()
{
    // All draws are made before anything changes, and kept as positions rather than as pointers to
    // entries.
    std::map<std::pair<int, int>, int> chosen; // by layer and slot
    juce::Random random;

    // Engines without stored entries are left out, as nextInt() needs a range above zero. With
    // five entries it draws 0 to 4.
    for (int layer = 0; layer < processor.getNumLayers(); ++layer)
        for (int slot = 0; slot < processor.getNumEngines (layer); ++slot)
            if (const auto& entries = presets.getLibrary().libraryEntriesFor (processor.getEngineId (layer, slot)); ! entries.empty())
                chosen[{ layer, slot }] = random.nextInt ((int) entries.size());

    // Leaves before the undo state is saved, so a press without effect adds no step.
    if (chosen.empty())
        return;

    processor.pushUndoState();

    for (const auto& [place, position] : chosen)
    {
        const auto [layer, slot] = place;

        // A host may have put another patch in place meanwhile.
        if (const auto* entry = presets.getLibrary().libraryEntryAt (processor.getEngineId (layer, slot), position))
            processor.applyEngineState (layer, slot, *entry);
    }

    // The strips are told which entry to show; engines for which nothing was drawn keep their
    // display.
    for (const auto& row : layers.getRows())
        for (const auto& entry : row->getStrip().getEntries())
            if (const auto found = chosen.find ({ row->getLayer(), entry->getSlot() }); found != chosen.end())
                entry->showSubPreset (found->second);

    processor.markDirty();
}

//==============================================================================
void ChanceKeys::requestVariant (bool allEngines)
{
    // An empty optional equals no version, so the first variant goes through the prompt. After a
    // variant made at version 7, another press at 7 goes straight on, but at 8 it asks again.
    if (variedTopologyVersion == processor.getTopologyVersion())
        applyVariant (allEngines);
    else
        presets.promptUnsavedChanges ([this, allEngines] { applyVariant (allEngines); });
}

void ChanceKeys::applyVariant (bool allEngines)
{
    juce::Random random;
    // The slider counts in percent: 50 becomes 0.5.
    Variation variation (processor, variantRules, 0.01f * (float) header.variantAmountSlider.getValue(), random);
    processor.pushUndoState();

    if (allEngines)
        variation.varyEverything();
    else if (layers.getFocus().source)
        variation.varySynthSource (layers.getFocusedLayer());
    else
        variation.varyEffectEngine (layers.getFocusedLayer(), layers.getFocus().engine);

    // Without this, the next tick() could take the variant for a saved patch and forget its
    // version.
    processor.markDirty();
    // Read after the variation, so that a version changed by the variation itself is the one
    // remembered.
    variedTopologyVersion = processor.getTopologyVersion();
}

juce::String ChanceKeys::getFocusedEngineKindName() const
{
    if (! layers.getFocus().source)
    {
        const auto name = processor.getEngineName (layers.getFocusedLayer(), layers.getFocus().engine);
        return name.isNotEmpty() ? name : "this engine";
    }

    // The first match wins: a layer with both a synthesiser and noise is called Synth.
    for (const auto& [type, name] : sourceNames)
        if (processor.layerHasSource (layers.getFocusedLayer(), type))
            return name;

    return "Source";
}

void ChanceKeys::tick()
{
    if (! processor.isDirty()) // saved: what is changed from here on is the user's own work again
        variedTopologyVersion.reset();

    const auto name = layers.getFocusedSynthPanel() != nullptr ? getFocusedEngineKindName() : juce::String();

    // lastFocusName starts without a value, which differs even from an empty name, so the first
    // tick sets up the button in either case. Later ticks touch it only when the name changes.
    if (std::exchange (lastFocusName, name) == name)
        return;

    header.variantButton.setEnabled (name.isNotEmpty());
    header.variantButton.setTooltip (describeVariant (name));
}

} // namespace halcyne
