// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "state/browser/PresetFilterColumn.h"
#include "state/PresetManager.h"

namespace halcyne
{

/** The kinds of layer source, in the instrument, and the categories. While saving: the category to save under. */
class PresetLibraryColumn final : public PresetFilterColumn
{
public:
    PresetLibraryColumn (DesignSystem&, Edition);

    std::function<void (int source)> onSourceChosen;
    std::function<void (int category)> onCategoryChosen;

    /** Asks for what the preset is saved with, from now on. */
    void setSaving();
    void show (int source, int category);

private:
    int arrange (int width, int height) override;

    static constexpr int gap = 4;

    struct Grid
    {
        int keyHeight, numColumns;
        int getHeight (int numRows) const noexcept { return numRows * (keyHeight + gap); }
    };

    static int arrangeKeys (const std::vector<PresetFilterKey*>&, Grid, int width, int top);

    std::vector<PresetFilterKey*> sources, categories; // by their numbers in PresetFilter
    bool saving = false;
};

} // namespace halcyne
