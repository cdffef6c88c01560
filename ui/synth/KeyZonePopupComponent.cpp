// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/synth/KeyZonePopupComponent.h"

#include "synth/sources/sampler/SamplePlayer.h"
#include "theme/ControlStyles.h"
#include "theme/DesignSystem.h"
#include "ui/synth/KeyZoneKeyboard.h"

namespace halcyne
{

namespace
{
// Lets the user edit a range of notes with sliders bound to parameters, and draws the result on a
// keyboard below them. Changes from dragging, from a played key or from outside all arrive through
// the sliders, whose callbacks repaint the popup. The row in the user's hand is remembered, so
// that only the user's own moves push the other end of the range. With a sample player there is
// also a root row, and a timer that watches for played notes. Closing is only requested here; the
// owner does it in its callback.
constexpr int floatingWidth = 480, floatingHeight = 270;
constexpr int margin = 12, titleHeight = 24, noteNameWidth = 40, keyboardHeight = 64;
constexpr int pollMilliseconds = 33;

juce::String nameOf (int note)
{
    return note < 0 ? juce::String::fromUTF8 ("—") : getMidiNoteName (note);
}

PanelControls::Colours coloursOf (const DesignSystem& theme)
{
    const auto accent = theme.getPaletteColour (DesignSystem::themeAccent);
    return { accent, accent, accent };
}
} // namespace

KeyZonePopupComponent::KeyZonePopupComponent (juce::AudioProcessorValueTreeState& tree,
                                              const ParameterBindings& bindings,
                                              DesignSystem& themeToUse,
                                              const juce::String& idPrefix,
                                              const SamplePlayer* playerToUse)
    : theme (themeToUse), player (playerToUse), controls (*this, theme, tree, bindings, coloursOf (theme))
{
    // Without this, Escape would not reach keyPressed.
    setWantsKeyboardFocus (true);
    // The rows must be added in the order of the Row enum, which is used as the index into them.
    addNoteRow (tree, bindings, idPrefix + "low", "LOW");
    addNoteRow (tree, bindings, idPrefix + "high", "HIGH");
    // The position of a key is the value that paint casts to KeyZone::Mode, so the order here has
    // to match that enum.
    modeKeys = controls.addRadioRow (idPrefix + "mode", { "Flat", "Loud Low", "Loud High" });

    for (auto* key : modeKeys)
        theme.setButtonStyle (*key, ButtonStyle::flat);

    controls.watch (idPrefix + "mode", [this] (float value) {
        mode = juce::roundToInt (value);
        repaint();
    });

    if (player != nullptr)
    {
        // The root's parameter has no prefix. The row has to exist before the learn keys are made,
        // as those go to the rows present at that moment.
        addNoteRow (tree, bindings, "root_note", "ROOT");
        addLearnKeys();
        detectedRootKey = &controls.addKey ("Use Detected Root",
                                            "Restore the root note inferred from the sample filename",
                                            [this] { rows[root]->slider.setValue (-1.0, juce::sendNotificationSync); });
        theme.setButtonStyle (*detectedRootKey, ButtonStyle::flat);
        // Starts from the current count, so a note played before the popup opened is not taken for
        // a new one.
        lastNoteCount = player->getDisplay().noteCount;
        startTimer (pollMilliseconds);
    }

    // Later, or the press that has opened it would close it.
    juce::MessageManager::callAsync ([self = SafePointer (this)] {
        // The popup may already be gone when the message arrives.
        if (self != nullptr)
            juce::Desktop::getInstance().addGlobalMouseListener (self);
    });
}

KeyZonePopupComponent::~KeyZonePopupComponent()
{
    // The desktop keeps a plain pointer to its listeners, which must not outlive the popup.
    juce::Desktop::getInstance().removeGlobalMouseListener (this);
}

void KeyZonePopupComponent::addNoteRow (juce::AudioProcessorValueTreeState& tree,
                                        const ParameterBindings& bindings,
                                        const juce::String& key,
                                        const juce::String& label)
{
    // Taken before the row is added, so it is the row's own place. The callbacks below capture it.
    const int index = rows.size();
    auto& row = *rows.add (new NoteRow());
    row.label = &controls.addLabel (label);
    row.label->setJustificationType (juce::Justification::centredLeft);

    auto& slider = row.slider;
    slider.setSliderStyle (juce::Slider::LinearHorizontal);
    slider.setTextBoxStyle (juce::Slider::NoTextBox, true, 0, 0);
    row.binding = attachSliderToPool (tree, slider, bindings, key);
    // Only the root row reaches down to -1, which means that no root is set and the detected one
    // applies.
    slider.setRange (index == root ? -1.0 : 0.0, 127.0, 1.0);
    slider.textFromValueFunction = [] (double value) { return nameOf (juce::roundToInt (value)); };
    slider.valueFromTextFunction = [] (const juce::String& text) { return text.containsOnly ("0123456789-") ? text.getIntValue() : 60; };
    slider.setColour (juce::Slider::backgroundColourId, theme.getPaletteColour (DesignSystem::outline));

    for (const int id : { juce::Slider::trackColourId, juce::Slider::thumbColourId })
        slider.setColour (id, theme.getPaletteColour (DesignSystem::themeAccent));

    // The wheel and a reset count as drags too; what a host or a preset sets doesn't.
    slider.onDragStart = [this, index] { rowInUsersHand = index; };
    slider.onDragEnd = [this] { rowInUsersHand = -1; };
    slider.onValueChange = [this, index] {
        // The push sets the other slider, whose callback comes back here with a different index,
        // so it doesn't push in turn. The root may lie anywhere, also outside the zone.
        if (index == rowInUsersHand && index != root)
            keepInOrder (index);

        repaint();
    };

    leaveKeysToHost (slider);
    addAndMakeVisible (slider);
}

void KeyZonePopupComponent::addLearnKeys()
{
    for (int index = 0; index < rows.size(); ++index)
    {
        const auto arm = [this, index] {
            // One row at most is armed: arming a second one disarms the first, and clicking the
            // armed one sets -1.
            learnIndex = learnIndex == index ? -1 : index;

            for (int i = 0; i < rows.size(); ++i)
                rows[i]->learnKey->setToggleState (i == learnIndex, juce::dontSendNotification);
        };

        auto& key = controls.addKey (
            "M",
            "MIDI Learn - click to arm, then play a key on your MIDI controller to set this note. Click again to disarm.",
            arm);
        theme.setButtonStyle (key, ButtonStyle::flat);
        rows[index]->learnKey = &key;
    }
}

/** The moved one pushes the other, and gives way itself when that one has reached the end of the keyboard. */
void KeyZonePopupComponent::keepInOrder (int movedRow)
{
    // Equal notes count as out of order.
    const auto isInOrder = [this] { return rows[low]->getNote() < rows[high]->getNote(); };
    auto& moved = *rows[movedRow];
    auto& other = *rows[movedRow == low ? high : low];
    const int push = movedRow == low ? 1 : -1, before = other.getNote();

    // If low is dragged from 58 to 60 while high is at 60, high moves on to 61. If high is dragged
    // down to 60 onto a low of 60, low goes to 59.
    if (! isInOrder())
        other.slider.setValue (moved.getNote() + push, juce::sendNotificationSync);

    if (! isInOrder() && other.getNote() != before)
        moved.slider.setValue (other.getNote() - push, juce::sendNotificationSync);
}

// Only started when there is a player, so the pointer needs no check here.
void KeyZonePopupComponent::timerCallback()
{
    const auto& display = player->getDisplay();
    const int count = display.noteCount, note = display.lastNote;

    // The exchange comes first, so the count is also taken over while nothing is armed. Otherwise
    // arming a row would at once pick up a note played earlier. The row stays armed afterwards,
    // and the next note sets it again.
    if (std::exchange (lastNoteCount, count) != count && learnIndex >= 0 && juce::isPositiveAndBelow (note, 128))
    {
        // Counts a learned note as the user's own move, so that low and high push each other as in
        // a drag. The former value returns at the end of the block.
        const juce::ScopedValueSetter<int> inHand (rowInUsersHand, learnIndex);
        rows[learnIndex]->slider.setValue (note, juce::sendNotificationSync);
    }
}

//==============================================================================
void KeyZonePopupComponent::setEmbedded()
{
    embedded = true;
    repaint();
}

void KeyZonePopupComponent::showAt (juce::Component& openingKey)
{
    constexpr int gap = 4;
    auto* editor = openingKey.findParentComponentOfClass<juce::AudioProcessorEditor>();
    auto& window = editor != nullptr ? *editor : *openingKey.getTopLevelComponent();
    const auto key = window.getLocalArea (&openingKey, openingKey.getLocalBounds());
    const int lastX = window.getWidth() - gap - floatingWidth, lastY = window.getHeight() - gap - floatingHeight;
    // Below the key if there is room, otherwise above it. In a window 800 high the last possible
    // top is 800 - 4 - 270 = 526: a key ending at 500 puts the popup at 504, one from 520 to 540
    // puts it at 520 - 4 - 270 = 246.
    const int y = key.getBottom() + gap <= lastY ? key.getBottom() + gap : key.getY() - gap - floatingHeight;

    opener = &openingKey;
    // In a window too small for the popup the upper limit falls below the gap. std::clamp doesn't
    // allow that, while here the upper limit simply wins.
    setBounds (std::min (std::max (key.getCentreX() - floatingWidth / 2, gap), lastX),
               std::min (std::max (y, gap), lastY),
               floatingWidth,
               floatingHeight);
    window.addAndMakeVisible (*this);

    // A component can only take the focus while it is on screen.
    if (isShowing())
        grabKeyboardFocus();
}

void KeyZonePopupComponent::requestClose()
{
    juce::MessageManager::callAsync ([self = SafePointer (this)] {
        // Calls a copy, because the callback may delete the popup and its onClose member while it
        // runs.
        if (const auto close = self != nullptr ? self->onClose : nullptr)
            close();
    });
}

void KeyZonePopupComponent::mouseDown (const juce::MouseEvent& event)
{
    // As a global listener this also hears presses on other components, so the position is first
    // converted to the popup's own coordinates.
    const bool isInside = getLocalBounds().contains (event.getEventRelativeTo (this).getPosition());

    // While something modal is up, such as a menu, a press belongs to that and must not close the
    // popup.
    if (! isInside && event.originalComponent != opener && getCurrentlyModalComponent() == nullptr)
        requestClose();
}

bool KeyZonePopupComponent::keyPressed (const juce::KeyPress& key)
{
    if (key != juce::KeyPress::escapeKey)
        return false;

    requestClose();
    return true;
}

//==============================================================================
void KeyZonePopupComponent::resized()
{
    auto area = getLocalBounds().reduced (margin).withTrimmedTop (titleHeight);

    for (auto* row : rows)
    {
        // The strip left free on the right is where paint writes the name of the note.
        auto line = area.removeFromTop (30).withTrimmedRight (noteNameWidth + 2);
        row->label->setBounds (line.removeFromLeft (52).reduced (0, 4));
        // Taken off in rows without a learn key too, so the sliders have the same length with and
        // without a player.
        const auto learnArea = line.removeFromRight (22).reduced (0, 6);
        row->slider.setBounds (line.withTrimmedRight (4).reduced (4, 8));

        if (row->learnKey != nullptr)
            row->learnKey->setBounds (learnArea);
    }

    auto modeLine = area.removeFromTop (32);

    for (auto* key : modeKeys)
        key->setBounds (modeLine.removeFromLeft (area.getWidth() / 3).reduced (2, 4));

    if (detectedRootKey != nullptr)
        detectedRootKey->setBounds (area.removeFromTop (20).reduced (2, 0));
}

juce::String KeyZonePopupComponent::describeRoot() const
{
    // Needs a player; paint asks for it only when there is one. With neither a set nor a detected
    // root the text ends in a dash.
    const auto sample = player->getSampleBuffer();
    const bool isDetected = rows[root]->getNote() < 0 && sample != nullptr && sample->detected.rootNote >= 0;
    return "Root: " + (isDetected ? sample->detected.keyName : nameOf (rows[root]->getNote()));
}

void KeyZonePopupComponent::paint (juce::Graphics& g)
{
    const auto bounds = getLocalBounds().toFloat();
    const auto title = getLocalBounds().withHeight (titleHeight).reduced (margin, 0);
    const auto setColour = [&] (int entry) { g.setColour (theme.getPaletteColour (entry)); };

    if (! embedded)
    {
        g.setColour (juce::Colours::black.withAlpha (0.2f));
        g.fillRoundedRectangle (bounds.translated (2.0f, 2.0f), 6.0f);
        setColour (DesignSystem::lightSurface);
        g.fillRoundedRectangle (bounds, 6.0f);
        setColour (DesignSystem::outline);
        g.drawRoundedRectangle (bounds.reduced (0.5f), 6.0f, 1.0f);
    }

    setColour (DesignSystem::outline);
    g.fillRect (getLocalBounds().reduced (8, 0).withY (titleHeight).withHeight (1));
    g.setFont (theme.getMediumFont14());
    setColour (DesignSystem::offText);
    g.drawText ("KEY ZONE", title, juce::Justification::centredLeft);
    setColour (DesignSystem::themeAccent);
    int rootNote = -1;

    if (player != nullptr)
    {
        g.drawText (describeRoot(), title, juce::Justification::centredRight);
        // A root that has been set wins over the detected one.
        rootNote = rows[root]->getNote() >= 0 ? rows[root]->getNote() : getDetectedRoot (player->getSampleBuffer().get());
    }

    g.setFont (theme.getRegularFont12());

    // The sliders have no text boxes, so the names are painted here, which is why each change of
    // value repaints.
    for (const auto* row : rows)
        g.drawText (nameOf (row->getNote()),
                    row->slider.getBounds().expanded (0, 4).withX (title.getRight() - noteNameWidth).withWidth (noteNameWidth),
                    juce::Justification::centred);

    // When floating, the rows and keys end at 36 + 3 * 30 + 32 + 20 = 178 and the keyboard starts
    // at 270 - 12 - 64 = 194. The names of the zone's ends need the space between.
    const auto keyboard = bounds.reduced (margin).removeFromBottom (keyboardHeight);
    drawKeyZoneKeyboard (g, theme, keyboard, { rows[low]->getNote(), rows[high]->getNote(), (KeyZone::Mode) mode }, rootNote);
}

} // namespace halcyne
