// SPDX-License-Identifier: AGPL-3.0-or-later
#include "state/browser/PresetSaveForm.h"

#include "state/browser/PresetBrowserStyle.h"
#include "state/PresetCatalogue.h"
#include "theme/DesignSystem.h"

namespace halcyne
{

// Lets the user describe a preset before it is saved. fill() puts a description into the four
// fields, and read() gives back the name, author and notes. The tags take another way: each edit
// goes through the completion and then out through onTagsTyped, and showTags() brings a choice
// made elsewhere back in. The completion keeps a reference to the tags editor, so that field has
// to be declared before it.
PresetSaveForm::PresetSaveForm (DesignSystem& t, Edition edition) : theme (t), completion (tags.editor, allPresetTags (edition))
{
    styleBrowserField (name.editor, theme, "Preset name");
    styleBrowserField (author.editor, theme, "Author");
    styleBrowserField (tags.editor, theme, {});
    styleBrowserField (notes.editor, theme, "Description - what it is and how to play it");

    for (auto* field : { &name, &author, &tags, &notes })
    {
        // The text and its colour can only be set together, so the present text is handed back
        // unchanged.
        field->editor.setTextToShowWhenEmpty (field->editor.getTextToShowWhenEmpty(), juce::Colour (0xff8b93a1));
        field->editor.onEscapeKey = [this] { juce::NullCheckedInvocation::invoke (onEscapeKey); };
        addAndMakeVisible (field->editor);
    }

    // The tags get no such limit: it would be installed as an input filter and displace the one
    // that the completion has set on their field.
    name.editor.setInputRestrictions (PresetDescription::maxNameLength);
    author.editor.setInputRestrictions (PresetDescription::maxAuthorLength);

    // The completion goes first, so that listeners receive the text with the completed tag in it.
    // It changes the field without a notification, and so does not end up here again.
    tags.editor.onTextChange = [this] {
        completion.update();
        juce::NullCheckedInvocation::invoke (onTagsTyped, tags.editor.getText());
    };
    notes.editor.onTextChange = [this] { showNotesLength(); };

    for (const auto& [line, height] : { std::pair (&completion.hint, 11.0f), { &notesLength, 12.0f } })
    {
        line->setFont (theme.getRegularFont (height));
        line->setBorderSize ({});
        line->setColour (juce::Label::textColourId, theme.getPaletteColour (DesignSystem::offText));
        line->setInterceptsMouseClicks (false, false);
        addAndMakeVisible (line);
    }

    notes.editor.setJustification (juce::Justification::topLeft);
    notes.editor.setIndents (6, 6);
    notes.editor.setMultiLine (true, true);

    // The editor keeps its viewport to itself, so it has to be found among the children before its
    // scroll bar can be styled.
    for (auto* child : notes.editor.getChildren())
        if (auto* viewport = dynamic_cast<juce::Viewport*> (child))
            styleBrowserScrollBar (*viewport);

    notes.editor.setReturnKeyStartsNewLine (true);

    for (auto* button : { &saveButton, &cancelButton })
    {
        styleBrowserKey (*button, theme);
        addAndMakeVisible (button);
    }

    // A name of nothing but spaces is empty once read() has trimmed it. The focus then moves to
    // the name, and onSave can rely on there being one.
    saveButton.onClick = [this] {
        if (read().name.isEmpty())
            focusName();
        else
            juce::NullCheckedInvocation::invoke (onSave);
    };
    cancelButton.onClick = [this] { juce::NullCheckedInvocation::invoke (onCancel); };
}

// The editors are filled without notifications, so the counter has to be brought up to date by
// hand.
void PresetSaveForm::fill (const PresetDescription& preset)
{
    name.editor.setText (preset.name, false);
    author.editor.setText (preset.author.isNotEmpty() ? preset.author : juce::String (defaultPresetAuthor), false);
    notes.editor.setText (preset.notes, false);
    showTags (preset.tags);
    showNotesLength();
}

// Goes through the completion and not straight to the editor, because update() compares the field
// with the text that the completion remembers.
void PresetSaveForm::showTags (const juce::StringArray& chosen)
{
    completion.setText (chosen.joinIntoString (", "));
}

void PresetSaveForm::showNotesLength()
{
    const int length = notes.editor.getTotalNumChars(), longest = PresetDescription::maxNotesLength;
    notesLength.setText (juce::String (length) + " / " + juce::String (longest), juce::dontSendNotification);
    // Notes that are too long are kept whole, here and in read(). Only the colour warns, from one
    // character above the limit.
    notesLength.setColour (juce::Label::textColourId, juce::Colour (length > longest ? 0xffff4500 : 0xff808080));
}

PresetDescription PresetSaveForm::read() const
{
    const auto typedAuthor = author.editor.getText().trim();
    // Trimmed before it is cut, so that leading spaces use up none of the permitted length.
    return { .name = name.editor.getText().trim().substring (0, PresetDescription::maxNameLength),
             .notes = notes.editor.getText(),
             .author = typedAuthor.isNotEmpty() ? typedAuthor : juce::String (defaultPresetAuthor) };
}

void PresetSaveForm::focusName()
{
    if (isShowing())
        name.editor.grabKeyboardFocus();
}

void PresetSaveForm::paint (juce::Graphics& g)
{
    g.setColour (theme.getPaletteColour (DesignSystem::offText));
    g.setFont (theme.getMediumFont (10.5f));
    g.drawText ("SAVING THIS PRESET", getLocalBounds().withHeight (16), juce::Justification::centredLeft);
    g.setFont (theme.getMediumFont (10.0f));

    for (const auto* field : { &name, &author, &tags, &notes })
        g.drawText (field->label, 0, field->labelY, getWidth(), 14, juce::Justification::centredLeft);
}

// Takes the buttons from the bottom and the one-line fields from the top; the notes get what is
// left. At a height of 400 that is 90 pixels, at 399 the tighter spacing makes it 149. Also sets
// each labelY, which paint() needs.
void PresetSaveForm::resized()
{
    constexpr int labelHeight = 16, buttonHeight = 36, hintHeight = 14, lengthHeight = 16;
    const bool isLow = getHeight() < 400;
    const int lineHeight = isLow ? 26 : 34, gap = isLow ? 4 : 16;
    auto area = getLocalBounds().withTrimmedTop (18);

    auto buttons = area.removeFromBottom (buttonHeight);
    saveButton.setBounds (buttons.removeFromLeft (juce::jmin (buttons.getWidth() / 2, 180)));
    buttons.removeFromLeft (12);
    cancelButton.setBounds (buttons.removeFromLeft (140));
    area.removeFromBottom (12);

    for (auto* field : { &name, &author, &tags })
    {
        field->labelY = area.removeFromTop (labelHeight).getY();
        field->editor.setBounds (area.removeFromTop (lineHeight));

        if (field == &tags)
            completion.hint.setBounds (area.removeFromTop (hintHeight));

        area.removeFromTop (gap);
    }

    notes.labelY = area.removeFromTop (labelHeight).getY();
    notesLength.setBounds (area.removeFromBottom (lengthHeight));
    notes.editor.setBounds (area);
}

} // namespace halcyne
