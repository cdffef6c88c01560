// SPDX-License-Identifier: AGPL-3.0-or-later
#include "plugin/panels/PanelControls.h"

#include "plugin/parameters/TempoDivisions.h"
#include "plugin/transformer/AudioTransformer.h"
#include "theme/ControlStyles.h"
#include "theme/DesignSystem.h"

namespace halcyne
{

namespace
{
/** Writes a value as the user's own change, which the host records. */
void setByUser (juce::Slider& slider, double value)
{
    // Starts a drag here and ends it on leaving the scope. The value must be sent synchronously to
    // fall between the two; an asynchronous change would arrive after the gesture had ended.
    const juce::Slider::ScopedDragNotification gesture (slider);
    slider.setValue (value, juce::sendNotificationSync);
}

/** Which item of a choice stands for the slider's value; the first stands for the lowest value. */
int getItemIndex (const juce::Slider& slider, int numItems)
{
    // The index is the rounded distance from the minimum: a slider from 1 to 4 that stands at 3
    // gives item 2. Values beyond the last item stay on the last one. There must be at least one
    // item, or the upper limit would fall below 0.
    return juce::jlimit (0, numItems - 1, juce::roundToInt (slider.getValue() - slider.getMinimum()));
}

// The inverse of getItemIndex(), for choices whose values lie 1 apart: item 2 of a slider that
// starts at 1 sets it to 3.
void setItemIndexByUser (juce::Slider& slider, int index)
{
    setByUser (slider, slider.getMinimum() + index);
}

/** Finer than what a bare binding shows, since a panel's knobs are set by ear and read afterwards. */
void setFormatOfUnit (juce::Slider& slider, const juce::String& unit)
{
    // A unit that matches no branch keeps the format the slider already has, and so does a knob
    // without a unit that moves in whole steps. An interval of 0 means a continuous slider, which
    // gets two decimals.
    if (unit == "Hz")
        setSliderHzFormat (slider);
    else if (unit == "%" || unit == "dB")
        setSliderValueFormat (slider, unit, 1);
    else if (unit.isEmpty() && slider.getInterval() < 1.0)
        setSliderValueFormat (slider, {}, 2);
}
} // namespace

//==============================================================================
void PanelControls::Knob::setBounds (int x, int y, int size) const
{
    constexpr int labelWidth = 74, labelHeight = 12;
    slider.setBounds (x, y, size, size);
    // The label is wider than the usual knob, so it starts further left: a size of 44 gives (44 -
    // 74) / 2 = -15, and the text reaches 15 pixels beyond the knob on both sides. Neighbouring
    // knobs need that room.
    label.setBounds (x + (size - labelWidth) / 2, y + size, labelWidth, labelHeight);
}

void PanelControls::Knob::setVisible (bool shouldBeVisible) const
{
    slider.setVisible (shouldBeVisible);
    label.setVisible (shouldBeVisible);
}

void PanelControls::Knob::setUsable (bool isUsable, float dimmedAlpha) const
{
    PanelControls::setUsable (slider, isUsable, dimmedAlpha);
    // Taken from the slider after its change, so both show the same alpha whichever dimmedAlpha
    // was asked for.
    label.setAlpha (slider.getAlpha());
    label.setBufferedToImage (! slider.isEnabled());
}

// The copy refers to the same slider and label, so the call can be chained to addKnob() where a
// Knob member is initialised.
PanelControls::Knob PanelControls::Knob::withFormat (const juce::String& unit, int decimals) const
{
    setSliderValueFormat (slider, unit, decimals);
    return *this;
}

PanelControls::Knob PanelControls::Knob::withColours (const Colours& own) const
{
    setKnobColours (slider, own.accent, own.arcStart, own.arcEnd);
    return *this;
}

PanelControls::Colours PanelControls::Colours::of (const AudioTransformer& engine)
{
    return { engine.getColour(), engine.getSecondaryColour(), engine.getTertiaryColour() };
}

void PanelControls::setUsable (juce::Component& control, bool isUsable, float dimmedAlpha)
{
    control.setEnabled (isUsable);
    control.setAlpha (isUsable ? 1.0f : dimmedAlpha);
    control.setBufferedToImage (! isUsable); // spares a layer as large as all that is being repainted
}

//==============================================================================
PanelControls::PanelControls (juce::Component& p,
                              DesignSystem& t,
                              juce::AudioProcessorValueTreeState& s,
                              const ParameterBindings& b,
                              const Colours& c)
    : panel (p), theme (t), tree (s), bindings (b), colours (c)
{
}

template <typename Control>
Control& PanelControls::add (std::unique_ptr<Control> control)
{
    // The reference is taken before the pointer moves away. The vector holds pointers, so its
    // growth doesn't move the controls, and references handed out stay valid as long as this
    // object lives.
    auto& added = *control;
    controls.push_back (std::move (control));
    panel.addAndMakeVisible (added);
    return added;
}

//==============================================================================
PanelControls::Knob PanelControls::addKnob (std::unique_ptr<HCSlider> newSlider,
                                            const juce::String& key,
                                            const juce::String& labelText,
                                            const juce::String& tooltip)
{
    auto& slider = add (std::move (newSlider));
    theme.styleRotaryKnob (slider, colours.accent, colours.arcStart, colours.arcEnd, tooltip);
    sliderBindings.push_back (attachSliderToPool (tree, slider, bindings, key));

    // Comes after the attachment, so that this format has the last word. A key without a binding
    // and a choice keep the format they have.
    if (const auto* binding = findParameterBinding (bindings, key); binding != nullptr && ! binding->descriptor.isChoice)
        setFormatOfUnit (slider, binding->descriptor.unit);

    return { slider, addLabel (labelText) };
}

juce::Label& PanelControls::addLabel (const juce::String& text)
{
    auto& label = add (std::make_unique<juce::Label>());
    theme.styleLabel (label);
    label.setText (text, juce::dontSendNotification);
    return label;
}

PanelControls::Knob PanelControls::addKnob (const juce::String& key, const juce::String& label, const juce::String& tooltip)
{
    return addKnob (std::make_unique<HCSlider>(), key, label, tooltip);
}

HCSlider& PanelControls::addHiddenSlider (const juce::String& key, std::function<void (HCSlider&)> onChange)
{
    auto owned = std::make_unique<HCSlider>();
    auto& slider = *owned;
    // Owned like the other controls but not added to the panel, so it is never painted and takes
    // no mouse input.
    controls.push_back (std::move (owned));
    sliderBindings.push_back (attachSliderToPool (tree, slider, bindings, key));

    slider.onValueChange = [&slider, onChange = std::move (onChange)] { onChange (slider); };
    // Called once by hand so that the visible control shows the present value from the start. The
    // callback therefore runs before this method returns: it must not be empty, and whatever it
    // uses must already exist.
    slider.onValueChange();
    return slider;
}

void PanelControls::watch (const juce::String& key, std::function<void (float)> onChange)
{
    // The setter that bind() returns is dropped, since a watcher only listens. The hidden slider
    // stays in controls and keeps the callback alive.
    bind (key, std::move (onChange));
}

std::function<void (float)> PanelControls::bind (const juce::String& key, std::function<void (float)> onChange)
{
    auto& slider = addHiddenSlider (
        key, [onChange = std::move (onChange)] (const HCSlider& hidden) { onChange ((float) hidden.getValue()); });
    // The setter holds a reference to the hidden slider, so it must not be called once this object
    // is gone. A new value also comes back through onChange, just like a change from the host.
    return [&slider] (float value) { setByUser (slider, value); };
}

void PanelControls::showInTurn (const juce::String& switchKey, const Knob& whileOff, juce::Component& whileOn)
{
    // The knob is captured by value, which copies only its two references, so a temporary Knob
    // will do. The other component is captured by reference and must live as long as these
    // controls. The first call, made at once, already hides one of the two.
    watch (switchKey,
           [whileOff, &whileOn] (float value) {
               const bool isOn = value > 0.5f;
               whileOff.setVisible (! isOn);
               whileOn.setVisible (isOn);
           });
}

//==============================================================================
juce::TextButton& PanelControls::addStyledKey (const juce::String& text, const juce::String& tooltip)
{
    auto& button = add (std::make_unique<juce::TextButton> (text, tooltip));
    theme.setButtonStyle (button, ButtonStyle::raised);
    setButtonAccent (button, colours.accent);
    return button;
}

juce::TextButton& PanelControls::addKey (const juce::String& text, const juce::String& tooltip, std::function<void()> onClick)
{
    auto& button = addStyledKey (text, tooltip);
    button.onClick = std::move (onClick);
    return button;
}

juce::TextButton& PanelControls::addToggle (const juce::String& key, const juce::String& text, const juce::String& tooltip)
{
    auto& button = addStyledKey (text, tooltip);
    // The button flips its own state before onClick runs, so the handler below reads the new
    // state.
    button.setClickingTogglesState (true);

    auto& slider = addHiddenSlider (key,
                                    [&button] (const HCSlider& hidden) {
                                        // Without a notification, because a notified change would
                                        // run onClick and write the host's own change back as one
                                        // by the user.
                                        button.setToggleState (hidden.getValue() > 0.5, juce::dontSendNotification);
                                    });
    button.onClick = [&button, &slider] { setByUser (slider, button.getToggleState() ? 1.0 : 0.0); };
    return button;
}

juce::TextButton& PanelControls::addCyclingKey (const juce::String& key, const juce::StringArray& texts, const juce::String& tooltip)
{
    auto& button = addStyledKey ({}, tooltip);
    auto& slider = addHiddenSlider (
        key, [&button, texts] (const HCSlider& hidden) { button.setButtonText (texts[getItemIndex (hidden, texts.size())]); });
    // The click only moves the slider; the text follows through the callback above. The remainder
    // leads from the last item to the first: with three items, item 2 goes on to (2 + 1) % 3 = 0.
    // The list of texts must not be empty, as its size is the divisor.
    button.onClick = [&slider, numItems = texts.size()] { setItemIndexByUser (slider, (getItemIndex (slider, numItems) + 1) % numItems); };
    return button;
}

std::vector<juce::TextButton*> PanelControls::addRadioRow (const juce::String& key, const juce::StringArray& texts)
{
    constexpr int firstRadioGroup = 200;
    // Buttons on one panel that share a group id switch each other off, so each row needs its own.
    // The number of controls serves for that, because every row adds to it: with 5 controls
    // present the id is 205, and a row of three buttons and its hidden slider raises the next one
    // to at least 209.
    const int radioGroup = firstRadioGroup + (int) controls.size();
    std::vector<juce::TextButton*> row;

    for (const auto& text : texts)
    {
        auto& button = addStyledKey (text, {});
        button.setClickingTogglesState (true);
        button.setRadioGroupId (radioGroup);
        row.push_back (&button);
    }

    auto& slider = addHiddenSlider (key,
                                    [row] (const HCSlider& hidden) {
                                        const int index = getItemIndex (hidden, (int) row.size());
                                        // Lighting one button puts out the others of its group, so
                                        // the old one needs no call of its own.
                                        row[(size_t) index]->setToggleState (true, juce::dontSendNotification);
                                    });

    // The buttons that the click switches off are told of it too.
    for (int i = 0; i < (int) row.size(); ++i)
        row[(size_t) i]->onClick = [button = row[(size_t) i], &slider, i] {
            // Without this check a button that has just gone dark would choose its own item again.
            if (button->getToggleState())
                setItemIndexByUser (slider, i);
        };

    return row;
}

std::vector<juce::TextButton*> PanelControls::addRadioRowWithOff (const juce::String& key, const juce::StringArray& texts, int offItem)
{
    // Skips the item that has no button: with offItem 1, the buttons 0, 1 and 2 stand for the
    // items 0, 2 and 3.
    const auto itemOf = [offItem] (size_t button) { return (int) button < offItem ? (int) button : (int) button + 1; };
    std::vector<juce::TextButton*> row;

    // These buttons get no radio group, since a group would keep the lit button on when it is
    // clicked, and "off" could not be reached.
    for (const auto& text : texts)
        row.push_back (&addStyledKey (text, {}));

    auto& slider = addHiddenSlider (key,
                                    [row, itemOf] (const HCSlider& hidden) {
                                        // One more item than buttons, because "off" counts as
                                        // well. When it is chosen, no button matches and the whole
                                        // row goes dark.
                                        const int item = getItemIndex (hidden, (int) row.size() + 1);

                                        for (size_t i = 0; i < row.size(); ++i)
                                            row[i]->setToggleState (itemOf (i) == item, juce::dontSendNotification);
                                    });

    for (size_t i = 0; i < row.size(); ++i)
    {
        row[i]->setClickingTogglesState (true);
        row[i]->onClick = [button = row[i], &slider, item = itemOf (i), offItem] {
            // The button has already flipped: if it is now lit, its item is chosen, and if it went
            // dark, "off" is. The callback above then puts out the button that was lit before.
            setItemIndexByUser (slider, button->getToggleState() ? item : offItem);
        };
    }

    return row;
}

//==============================================================================
juce::ComboBox& PanelControls::addBoundBox (const juce::String& key, std::function<void (juce::ComboBox&)> fill)
{
    auto& box = add (std::make_unique<juce::ComboBox>());
    theme.styleComboBox (box);
    // The box must be filled before the hidden slider is made, because the slider's first callback
    // counts the items to find the one to select.
    fill (box);

    auto& slider = addHiddenSlider (
        key,
        [&box] (const HCSlider& hidden) {
            // Item ids are one above the index, as a combo box uses 0 for no selection: item 2 has
            // id 3. This relies on fill numbering the items from 1 without a break.
            box.setSelectedId (getItemIndex (hidden, box.getNumItems()) + 1, juce::dontSendNotification);
        });
    box.onChange = [&box, &slider] {
        // With nothing selected the id is 0, which would ask for item -1.
        if (box.getSelectedId() > 0)
            setItemIndexByUser (slider, box.getSelectedId() - 1);
    };
    return box;
}

juce::ComboBox& PanelControls::addComboBox (const juce::String& key, const juce::StringArray& items)
{
    // Capturing the items by reference is enough, because addBoundBox() calls fill before it
    // returns and doesn't keep it.
    return addBoundBox (key, [&items] (juce::ComboBox& box) { box.addItemList (items, 1); });
}

juce::ComboBox& PanelControls::addDivisionBox (const juce::String& key)
{
    return addBoundBox (key, fillTempoDivisionCombo);
}

} // namespace halcyne
