// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/synth/particles/ParticlePresetsKey.h"

#include "processor/TransformerProcessor.h"
#include "ui/synth/particles/ParticleColours.h"
#include "ui/synth/WaveTableMenu.h"

namespace halcyne
{

// Offers the saved particle patches in a menu and writes the chosen one into this layer's
// parameters. The click handler gathers the patches and opens the menu without waiting, and its
// callback turns the item id back into a patch for apply(). That stores one undo state and then
// sets the parameters one by one.
ParticlePresetsKey::ParticlePresetsKey (ParticlePanelContext& contextToUse)
    : TextButton (
        "PRESETS",
        "Load the Particles settings from any saved preset, or INIT to start from the defaults. Only this layer's Particles change"),
      context (contextToUse)
{
    context.styleKey (*this);
}

void ParticlePresetsKey::clicked()
{
    // Patch k has the id 100 + k, clear of the fixed items. The menu reports 0 when dismissed.
    constexpr int initItem = 1, noticeItem = 2, firstPatchItem = 100;
    const auto patches = collectParticlePatches (context.processor.getPresetManager());

    juce::PopupMenu menu;
    menu.addItem (initItem, "INIT  (every Particles control to its default)");
    menu.addSeparator();

    if (patches.empty())
        menu.addItem (noticeItem, "No saved presets have a Particles layer yet", false);

    for (int item = firstPatchItem; const auto& patch : patches)
        addChoiceToMenu (menu, item++, patch.name, patch.name == lastPatchName, particleColours::chosenItem);

    // The panel may be gone before an item is chosen, hence the safe pointer and the copied list.
    menu.showMenuAsync (juce::PopupMenu::Options().withTargetComponent (this), [key = SafePointer (this), patches] (int item) {
        // Item 102 reads patches[2]. INIT yields an empty patch, which apply() turns into defaults
        // throughout.
        const auto patch =
            item >= firstPatchItem ? readParticlePatch (patches[(size_t) (item - firstPatchItem)]) : ParticlePatch {};

        // Dismissal also yields an empty patch, so the id check keeps it from resetting the layer.
        // A patch that cannot be read changes nothing.
        if (key != nullptr && item > 0 && patch.has_value())
            key->apply (*patch);
    });
}

void ParticlePresetsKey::apply (const ParticlePatch& patch)
{
    // Taken before the first change, so one undo step covers the whole load.
    context.processor.pushUndoState();
    lastPatchName = patch.name;

    for (const auto& parameter : context.engine.getParameterDescriptors())
    {
        const auto saved = patch.params.find (parameter.id);
        float value = saved != patch.params.end() ? juce::jlimit (parameter.minValue, parameter.maxValue, (float) saved->second)
                                                  : parameter.defaultValue;

        // The saved number is not used as it stands: the engine's table paths resolve it together
        // with the patch's file path.
        if (parameter.id == "table")
            value = (float) context.engine.getTablePaths().resolve (patch.tablePath, juce::roundToInt (value));

        context.set (parameter.id, value);
    }

    context.processor.markDirty();
}

} // namespace halcyne
