// SPDX-License-Identifier: AGPL-3.0-or-later
#include "state/browser/PresetEngineColumn.h"

#include "state/PresetCatalogue.h"

namespace halcyne
{

// Keeps one key for each entry of presetIngredients, with two independent states: chosen in the
// filter, and present in a preset. Both arrive as bit sets in which bit i belongs to key i, so the
// order of the keys ties together the bits, the number a click reports and the group ranges in
// arrange. An index must stay below 64, since a wider shift is undefined.
static bool hasEngine (juce::uint64 engines, size_t index)
{
    return (engines >> index & 1) != 0;
}

PresetEngineColumn::PresetEngineColumn (DesignSystem& t) : PresetFilterColumn (t)
{
    for (const auto& entry : presetIngredients)
    {
        auto& key = addKey (entry.name, juce::Colour (0xff2ecc71));
        // The size is read before the key is pushed, so it is the index that the key is about to
        // get.
        key.onClick = [this, engine = (int) engines.size()] { juce::NullCheckedInvocation::invoke (onEngineClicked, engine); };
        engines.push_back (&key);
    }
}

void PresetEngineColumn::show (juce::uint64 chosen)
{
    for (size_t i = 0; i < engines.size(); ++i)
        engines[i]->setToggleState (hasEngine (chosen, i), juce::dontSendNotification);
}

void PresetEngineColumn::mark (juce::uint64 present)
{
    for (size_t i = 0; i < engines.size(); ++i)
        engines[i]->setMarked (hasEngine (present, i));
}

/** Two columns of cells, one cell for each heading and engine. */
int PresetEngineColumn::arrange (int width, int height)
{
    constexpr int gap = 4, minRowHeight = 16, maxRowHeight = 22;
    constexpr int numRows = ((int) engineGroups.size() + numPresetIngredients + 1) / 2;

    const int fitting = (height - titleHeight) / numRows;
    // With 13 rows, a height of 300 gives (300 - 18) / 13 = 21 pixels a row. A height of 200 gives
    // 14, which is too low, so the rows go back to 22 and the column scrolls.
    const int rowHeight = fitting < minRowHeight ? maxRowHeight : juce::jmin (fitting, maxRowHeight);
    const int cellWidth = (width - gap) / 2;
    int cell = 0;

    const auto nextCell = [&] {
        const int index = cell++;
        // The left column fills from top to bottom first: with 13 rows, index 14 lands in the
        // right column, row 1.
        return juce::Rectangle<int> (
            index / numRows * (cellWidth + gap), titleHeight + index % numRows * rowHeight, cellWidth, rowHeight - 2);
    };

    addTitle ("ENGINES", 0);

    for (const auto& group : engineGroups)
    {
        addHeading (group.name, nextCell());

        for (int i = group.first; i < group.first + group.count; ++i)
        {
            engines[(size_t) i]->setBounds (nextCell());
            // This has to follow setBounds, because the key fits its text to its current width.
            engines[(size_t) i]->setTextHeight (juce::jmin (12.0f, (float) rowHeight - 6.0f));
        }
    }

    return titleHeight + numRows * rowHeight;
}

} // namespace halcyne
