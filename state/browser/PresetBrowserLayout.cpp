// SPDX-License-Identifier: AGPL-3.0-or-later
#include "state/browser/PresetBrowserLayout.h"

namespace halcyne
{

namespace
{
// Turns the area of the browser into rectangles in a single pass. The panel is centred first, the
// header and footer hang on its edges, and the columns are cut from left to right out of what lies
// between, so each one narrows what the next can get. The small buttons are then cut out of
// columns that are already placed, which shrinks those. While saving, the engines, the count and
// the export and clear buttons are left empty.
constexpr int maxWidth = 1280, maxHeight = 820;
constexpr int margin = 20, columnGap = 20;
constexpr int footerHeight = 112, pictureHeight = 160;

/** The picture above the search gives way first when the panel is low, and the room of the search while there is none. */
int getHeaderHeight (int panelHeight, bool saving)
{
    constexpr int columnsWanted = 300;
    // A panel 820 high leaves 820 - 112 - 300 = 408, which is held to 160. One of 500 leaves 88,
    // which is raised to 100, or stays 88 while saving.
    return juce::jlimit (saving ? 50 : 100, pictureHeight, panelHeight - footerHeight - columnsWanted);
}
} // namespace

PresetBrowserLayout::PresetBrowserLayout (juce::Rectangle<int> area, bool saving)
    : panel (area.withSizeKeepingCentre (juce::jlimit (0, maxWidth, area.getWidth() - 40),
                                         juce::jlimit (0, maxHeight, area.getHeight() - 20)))
{
    const int headerHeight = getHeaderHeight (panel.getHeight(), saving);
    header = panel.withHeight (headerHeight);
    footer = panel.withTop (panel.getBottom() - pictureHeight);

    const auto content = panel.reduced (margin, 0);
    const auto top = content.withTrimmedTop (12).withHeight (26);
    title = top.withWidth (260).withHeight (20);
    saveButton = top.withTrimmedRight (24).removeFromRight (140);
    closeButton = { panel.getRight() - 46, panel.getY() + 10, 30, 30 };

    searchBar = content.withTop (header.getBottom() - 52).withHeight (28);

    description = content.withTop (panel.getBottom() - 102).withTrimmedBottom (10);

    //==============================================================================
    constexpr int minListWidth = 200, minTagsWidth = 80;

    auto columns = content.withTop (header.getBottom()).withBottom (panel.getBottom() - footerHeight);
    const auto removeColumn = [&] (int width) {
        const auto column = columns.removeFromLeft (width);
        columnGaps.push_back (columns.removeFromLeft (columnGap));
        return column;
    };

    library = removeColumn (180);

    if (! saving)
    {
        exportButton = library.removeFromBottom (28).withTrimmedBottom (2);
        count = library.removeFromBottom (20).withHeight (16);
        engines = removeColumn (220);
    }

    // The list keeps at least 200 pixels. With 350 left, the tags get 350 - 20 - 200 = 130; with
    // 290 they would get 70, so they are dropped and the list takes everything.
    if (const int tagsWidth = juce::jmin (240, columns.getWidth() - columnGap - minListWidth); tagsWidth >= minTagsWidth)
        tags = removeColumn (tagsWidth);

    main = columns;

    if (saving)
        return;

    if (! tags.isEmpty())
    {
        clearButton = tags.removeFromBottom (36).withTrimmedTop (6).withSizeKeepingCentre (140, 30);
        return;
    }

    constexpr int buttonGap = 4;
    // Without tags the two buttons share one place: 180 pixels become (180 - 4) / 2 = 88 for each,
    // with the gap between.
    clearButton = exportButton.removeFromRight ((exportButton.getWidth() - buttonGap) / 2);
    exportButton.removeFromRight (buttonGap);
}

} // namespace halcyne
