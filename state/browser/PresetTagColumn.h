// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/Edition.h"
#include "state/browser/PresetFilterColumn.h"

namespace halcyne
{

/** The tags that a preset must have. While saving: those it gets. */
class PresetTagColumn final : public PresetFilterColumn
{
public:
    PresetTagColumn (DesignSystem&, Edition);

    std::function<void (const juce::String& tag)> onTagClicked;

    /** Asks for what the preset is saved with, from now on. */
    void setSaving();
    void show (const juce::StringArray& chosenTags);

    /** Marks what a preset has. */
    void mark (const juce::StringArray& tags);

private:
    int arrange (int width, int height) override;

    const Edition edition;
    std::vector<PresetFilterKey*> tags;
    bool saving = false;
};

} // namespace halcyne
