// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "state/PresetFiles.h"

#include <juce_gui_basics/juce_gui_basics.h>

namespace halcyne
{

class DesignSystem;

/** The fields that describe a preset which is about to be saved. */
class PresetSaveForm final : public juce::Component
{
public:
    explicit PresetSaveForm (DesignSystem&);

    /** The preset has a name. */
    std::function<void()> onSave;
    std::function<void()> onCancel, onEscapeKey;

    void fill (const PresetDescription&);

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

    DesignSystem& theme;
    Field name { "PRESET NAME" }, author { "AUTHOR" }, notes { "DESCRIPTION" };
    juce::TextButton saveButton { "SAVE PRESET" }, cancelButton { "CANCEL" };

    JUCE_DECLARE_NON_COPYABLE (PresetSaveForm)
};

} // namespace halcyne
