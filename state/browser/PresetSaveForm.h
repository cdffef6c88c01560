// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "state/browser/PresetTagCompletion.h"
#include "state/PresetFiles.h"

namespace halcyne
{

class DesignSystem;

/** The fields that describe a preset which is about to be saved. */
class PresetSaveForm final : public juce::Component
{
public:
    PresetSaveForm (DesignSystem&, Edition);

    /** The preset has a name. */
    std::function<void()> onSave;
    std::function<void()> onCancel, onEscapeKey;

    std::function<void (const juce::String& tags)> onTagsTyped;

    void fill (const PresetDescription&);
    void showTags (const juce::StringArray&);

    /** The name, author and notes. */
    PresetDescription read() const;

    void focusName();

    void paint (juce::Graphics&) override;
    void resized() override;

private:
    struct Field
    {
        const char* label;
        juce::TextEditor editor {};
        int labelY = 0;
    };

    void showNotesLength();

    DesignSystem& theme;
    Field name { "PRESET NAME" }, author { "AUTHOR" }, tags { "Tags (type to complete, comma separated):" }, notes { "DESCRIPTION" };
    PresetTagCompletion completion;
    juce::Label notesLength;
    juce::TextButton saveButton { "SAVE PRESET" }, cancelButton { "CANCEL" };

    JUCE_DECLARE_NON_COPYABLE (PresetSaveForm)
};

} // namespace halcyne
