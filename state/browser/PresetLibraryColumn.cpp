// SPDX-License-Identifier: AGPL-3.0-or-later
#include "state/browser/PresetLibraryColumn.h"

#include "state/PresetCatalogue.h"
#include "theme/DesignSystem.h"

namespace halcyne
{

// Offers keys for sources, in the instrument only, and for categories, and lights at most one of
// each. A key's number is its place in the order of adding; the callbacks report it and show
// expects it. Saving hides some keys but leaves them in their vectors, so the numbers still hold,
// and arrangeKeys closes the holes by skipping what is hidden.
PresetLibraryColumn::PresetLibraryColumn (DesignSystem& t, Edition edition) : PresetFilterColumn (t)
{
    if (edition == Edition::instrument)
    {
        for (const auto* name : { "ALL", "SAMPLER", "SYNTH", "PARTICLES", "SIDECHAIN", "NOISE" })
        {
            auto& key = addKey (name, juce::Colour (0xff2ecc71));
            key.onClick = [this, source = (int) sources.size()] { juce::NullCheckedInvocation::invoke (onSourceChosen, source); };
            sources.push_back (&key);
        }
    }

    const auto addCategory = [this] (const juce::String& name) {
        auto& key = addKey (name, theme.getPaletteColour (DesignSystem::themeAccent));
        key.onClick = [this, category = (int) categories.size()] {
            juce::NullCheckedInvocation::invoke (onCategoryChosen, category);
        };
        categories.push_back (&key);
    };

    // This is category 0 and the symbol key is the last, so an entry of presetCategories has its
    // own index plus 1.
    addCategory ("All");

    for (const auto* name : presetCategories)
        addCategory (name);

    addCategory (juce::CharPointer_UTF8 ("\xe2\x98\x85"));
}

void PresetLibraryColumn::setSaving()
{
    saving = true;

    for (auto* key : sources)
        key->setVisible (false);

    // The first and last keys are not in presetCategories, so a preset cannot be saved under them.
    categories.front()->setVisible (false);
    categories.back()->setVisible (false);
    // Hiding keys does not change the size of the column, so the new layout has to be asked for
    // here.
    resized();
}

void PresetLibraryColumn::show (int source, int category)
{
    const auto light = [] (const auto& keys, int chosen) {
        // A number outside the range, such as -1, leaves all keys unlit.
        for (int i = 0; i < (int) keys.size(); ++i)
            keys[(size_t) i]->setToggleState (i == chosen, juce::dontSendNotification);
    };

    light (sources, source);
    light (categories, category);
}

int PresetLibraryColumn::arrange (int width, int height)
{
    const bool hasSources = ! (saving || sources.empty());
    const Grid roomy { 26, 1 }, tight { 22, 2 };
    constexpr int roomySectionGap = 20, tightSectionGap = 4;

    // Six sources in pairs and ten categories need 18 + 3 * 30 + 20 + 18 + 10 * 30 = 446 pixels.
    // In a lower column the tight grid puts the categories in pairs too.
    const int needed = (hasSources ? titleHeight + roomy.getHeight ((int) sources.size() / 2) + roomySectionGap : 0) + titleHeight
                       + roomy.getHeight ((int) categories.size());
    const bool fits = needed <= height;
    const auto grid = fits ? roomy : tight;
    int y = 0;

    if (hasSources)
    {
        addTitle ("LIBRARY", 0);
        y = arrangeKeys (sources, { grid.keyHeight, 2 }, width, titleHeight) + (fits ? roomySectionGap : tightSectionGap);
    }

    addTitle (saving ? "CATEGORY  -  PICK ONE" : "CATEGORY", y);
    return arrangeKeys (categories, grid, width, y + titleHeight) - gap;
}

/** Returns where the next row of keys would start. */
int PresetLibraryColumn::arrangeKeys (const std::vector<PresetFilterKey*>& keys, Grid grid, int width, int top)
{
    // A width of 172 in two columns gives 176 / 2 - 4 = 84, and 84 + 4 + 84 fills it exactly.
    const int keyWidth = (width + gap) / grid.numColumns - gap;
    int index = 0;

    for (auto* key : keys)
    {
        if (! key->isVisible())
            continue;

        const int column = index % grid.numColumns, row = index / grid.numColumns;
        key->setBounds (column * (keyWidth + gap), top + grid.getHeight (row), keyWidth, grid.keyHeight);
        key->setTextHeight (14.0f);
        ++index;
    }

    // A row that is not full counts as a whole one: five keys in two columns take (5 + 1) / 2 = 3
    // rows.
    return top + grid.getHeight ((index + grid.numColumns - 1) / grid.numColumns);
}

} // namespace halcyne
