// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "state/browser/FavouriteButton.h"
#include "state/browser/TrashIconButton.h"
#include "state/PresetManager.h"

namespace halcyne
{

/** What lies over the end of a row in the preset list. Clicks beside the buttons go to the row. */
class PresetRowButtons final : public juce::Component
{
public:
    PresetRowButtons();

    static constexpr int width = 60;

    std::function<void (int entry)> onFavouriteClicked, onDeleteClicked;

    /** Shows no buttons for nullptr. */
    void show (const PresetEntry*, int index, bool hovered, bool lit);

    void resized() override;

private:
    int entryIndex = -1;
    FavouriteButton favourite;
    TrashIconButton trash;
};

} // namespace halcyne
