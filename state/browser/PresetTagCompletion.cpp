// SPDX-License-Identifier: AGPL-3.0-or-later
#include "state/browser/PresetTagCompletion.h"

namespace halcyne
{

PresetTagCompletion::PresetTagCompletion (juce::TextEditor& fieldToServe, juce::StringArray tagsToOffer)
    : field (fieldToServe), tags (std::move (tagsToOffer))
{
    field.onReturnKey = [this] { field.moveCaretToEnd(); };
    field.setInputFilter (this, false);
}

/** Each edit passes here before the field changes. */
juce::String PresetTagCompletion::filterNewText (juce::TextEditor&, const juce::String& input)
{
    isErasing = input.isEmpty();
    return input;
}

void PresetTagCompletion::setText (const juce::String& text)
{
    typed = shown = text;
    field.setText (text, false);
    field.moveCaretToEnd();
    hint.setText ({}, juce::dontSendNotification);
}

void PresetTagCompletion::update()
{
    const auto text = field.getText();

    if (text == shown)
        return;

    if (typed != shown && text == typed + ",")
        return setText (shown + ","); // a comma ends the completed tag, and does not replace the completion

    const bool isShorter = isErasing || typed.startsWith (text); // completed again, it could never be erased or undone
    const int caret = field.getCaretPosition();
    typed = shown = text;

    const auto fragment = text.substring (0, caret).fromLastOccurrenceOf (",", false, false);
    const auto prefix = fragment.trim().toUpperCase();
    juce::StringArray matches;

    for (const auto& tag : tags)
        if (prefix.isNotEmpty() && tag.startsWith (prefix))
            matches.add (tag);

    hint.setText (matches.isEmpty() && prefix.isNotEmpty() ? "no tag starts with " + prefix : matches.joinIntoString ("  "),
                  juce::dontSendNotification);

    if (! matches.isEmpty() && matches[0] != prefix && caret == text.length() && ! isShorter)
        complete (text.dropLastCharacters (fragment.trimStart().length()), matches[0]);
}

void PresetTagCompletion::complete (const juce::String& start, const juce::String& tag)
{
    const int caret = typed.length();
    shown = start + tag;
    typed = shown.substring (0, caret);
    field.setText (shown, false);
    field.setCaretPosition (caret); // so that the caret ends up behind the selection, and Right accepts all of it
    field.setHighlightedRegion ({ juce::jmin (caret, shown.length()), shown.length() });
}

} // namespace halcyne
