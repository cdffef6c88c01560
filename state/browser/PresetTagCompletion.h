// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace halcyne
{

/** Completes the tag that is typed at the end of a field, and lists in a line which tags could be meant. */
class PresetTagCompletion final : private juce::TextEditor::InputFilter
{
public:
    PresetTagCompletion (juce::TextEditor& fieldToServe, juce::StringArray tagsToOffer);

    /** Call it after every edit of the field. */
    void update();

    /** Puts this into the field, as it is. */
    void setText (const juce::String&);

    juce::Label hint;

private:
    juce::String filterNewText (juce::TextEditor&, const juce::String& input) override;
    void complete (const juce::String& start, const juce::String& tag);

    juce::TextEditor& field;
    const juce::StringArray tags;
    juce::String typed, shown; // they differ in what was completed, which is selected
    bool isErasing = false;
};

} // namespace halcyne
