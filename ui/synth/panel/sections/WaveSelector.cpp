// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/synth/panel/sections/WaveSelector.h"

#include "processor/TransformerProcessor.h"
#include "synth/engine/SynthSource.h"
#include "synth/sources/wavetables/BasicShapes.h"
#include "ui/synth/WaveTableMenu.h"

namespace halcyne
{

namespace
{
// Presents an oscillator's basic shapes and the library's tables as one numbered list, for a menu,
// a selector box and a pair of arrows. The list starts with the shapes, and table k has the number
// numBasicShapes + k. Choices from the menu and the arrows go through chooseWave(), which keeps
// the wave parameter and the synthesiser's table name in step and then reports the changed patch.
// The callbacks hold the context by reference, so it must outlive the controls and menus made
// here.
WaveTableLibrary& getLibrary (const SynthPanelContext& context)
{
    return context.processor.getSourceServices().waveTables;
}

// Gives -1 for an id of any other form, by which addWaveSelector() and addWaveArrows() know to
// leave their control plain.
int oscIndexForWaveParam (const juce::String& id)
{
    return id.matchesWildcard ("synth_osc?_wave", false) ? oscIndexOfId (id) : -1;
}

BoundSynthParam getWave (const SynthPanelContext& context, int oscillator)
{
    return context.parameters.ofOscillator (oscillator, "_wave");
}

/** The index in the library of the table that plays, or -1. */
int getTableIndex (const SynthPanelContext& context, int oscillator)
{
    return getWave (context, oscillator).getIndex() >= numBasicShapes ? context.synth.getOscWaveTableIndex (oscillator) : -1;
}

/** The waves are counted through the shapes, and on through the library. */
void chooseWave (const SynthPanelContext& context, int oscillator, int wave)
{
    if (wave < numBasicShapes)
    {
        getWave (context, oscillator).setIndex (wave);
        // An empty name lets go of the table that played before.
        context.synth.setOscWaveTableName (oscillator, {});
        context.onPatchChanged();
    }
    else if (const auto entry = getLibrary (context).getEntry (wave - numBasicShapes))
    {
        chooseWaveTable (context, oscillator, entry->relativePath);
    }
}
} // namespace

void chooseWaveTable (const SynthPanelContext& context, int oscillator, const juce::String& name)
{
    context.synth.setOscWaveTableName (oscillator, name);
    // The first index past the shapes stands for "a table plays"; which one is told by the name
    // alone.
    getWave (context, oscillator).setIndex (numBasicShapes);
    context.onPatchChanged();
}

juce::PopupMenu makeWaveMenu (const SynthPanelContext& context, int oscillator)
{
    const juce::Colour red (0xffe04030);
    const int current = getWave (context, oscillator).getIndex();
    juce::PopupMenu menu, shapes;

    // Item ids are the wave's number plus 1, because a juce::PopupMenu keeps 0 for "nothing
    // chosen". The tables therefore start at 1 + numBasicShapes.
    for (int shape = 0; shape < numBasicShapes; ++shape)
        addChoiceToMenu (shapes, 1 + shape, getBasicShapeName (shape), shape == current, red);

    addFolderToMenu (menu, "SIMPLE", shapes, current < numBasicShapes, red);
    addWaveTablesToMenu (menu, getLibrary (context).buildMenuTree(), getTableIndex (context, oscillator), 1 + numBasicShapes, red);

    // The iterator also enters the submenus. Items without a positive id, such as folders, get no
    // action; for the others the 1 is taken off again.
    for (juce::PopupMenu::MenuItemIterator items (menu, true); items.next();)
        if (auto& item = items.getItem(); item.itemID > 0)
            item.action = [&context, oscillator, wave = item.itemID - 1] { chooseWave (context, oscillator, wave); };

    return menu;
}

SynthSelectorBox& addWaveSelector (const SynthPanelContext& context, SynthControlSet& set, const juce::String& id)
{
    auto& selector = set.addSelector (id);
    const int oscillator = oscIndexForWaveParam (id);

    if (oscillator < 0)
        return selector;

    const auto getEntry = [&context, oscillator] {
        const int index = getTableIndex (context, oscillator);
        return (index >= 0 ? getLibrary (context).getEntry (index) : std::nullopt).value_or (WaveTableEntry());
    };

    selector.useCustomMenu = [] { return true; };
    selector.getCustomText = [getEntry] { return getEntry().displayName; };
    selector.showMarker = [getEntry] { return getEntry().hasAirModel; };
    selector.openCustomMenu = [&context, oscillator] (juce::Component& box) { showMenuFor (box, makeWaveMenu (context, oscillator)); };
    // Going from one table to another leaves the wave parameter at the same index, so the table's
    // index is watched as well. The library's version covers a change of its contents, which can
    // alter the entry at that index.
    set.repaintOnChange (selector, [&context, oscillator] {
        return std::pair (context.synth.getOscWaveTableIndex (oscillator), getLibrary (context).getVersion());
    });
    return selector;
}

SynthArrowStepper& addWaveArrows (const SynthPanelContext& context, SynthControlSet& set, const juce::String& id)
{
    auto& arrows = set.addStepper (id);
    const int oscillator = oscIndexForWaveParam (id);

    if (oscillator < 0)
        return arrows;

    arrows.getCount = [&context] { return numBasicShapes + getLibrary (context).getNumTables(); };
    arrows.getIndex = [&context, oscillator] {
        // Shape 2 gives 2 + 0, and table 3 gives numBasicShapes + 3. The lower limit keeps the -1
        // for "no table" from shifting the shapes.
        return getWave (context, oscillator).getIndex() + juce::jmax (0, getTableIndex (context, oscillator));
    };
    arrows.setIndex = [&context, oscillator] (int wave) { chooseWave (context, oscillator, wave); };
    return arrows;
}

} // namespace halcyne
