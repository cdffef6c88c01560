// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/synth/panel/binding/SynthControlSet.h"

#include "plugin/parameters/TempoDivisions.h"
#include "processor/TransformerProcessor.h"
#include "theme/ControlStyles.h"
#include "ui/synth/panel/binding/SynthValueFormats.h"

namespace halcyne
{

namespace
{
/** Says which parameter a widget that is no slider stands for, as a binding does for sliders. */
void nameParameter (juce::Component& widget, const BoundSynthParam& parameter)
{
    // An unbound parameter has no slot to name, so the widget goes without these properties.
    if (! parameter.isBound())
        return;

    const auto& descriptor = parameter.getDescriptor();
    auto& properties = widget.getProperties();
    properties.set ("poolSlot", parameter.getSlot());
    properties.set ("paramDisplayName", descriptor.name);

    if (descriptor.id.endsWith ("_octave") || descriptor.id.endsWith ("_velocity"))
        properties.set ("synthModTarget", descriptor.id);
}
} // namespace

void SynthControlSet::adopt (std::unique_ptr<juce::Component> widget)
{
    leaveKeysToHost (*widget);
    parent.addAndMakeVisible (*widget);
    // The vector holds pointers, so the references that add() and its relatives return stay valid
    // when it grows.
    widgets.push_back (std::move (widget));
}

void SynthControlSet::follow (std::function<void()> show)
{
    // The stored function runs at once, so a widget is right before the first refresh(). It must
    // not call follow() itself, as the vector could then move it while it runs.
    followers.emplace_back (std::move (show))();
}

void SynthControlSet::refresh()
{
    for (const auto& show : followers)
        show();
}

//==============================================================================
HCSlider& SynthControlSet::addKnob (const juce::String& id, bool isLarge)
{
    return addSlider (id, juce::Slider::RotaryHorizontalVerticalDrag, isLarge ? "knob_large" : "knob_small");
}

HCSlider& SynthControlSet::addFader (const juce::String& id)
{
    return addSlider (id, juce::Slider::LinearVertical, "vslider");
}

HCSlider& SynthControlSet::addSlider (const juce::String& id, juce::Slider::SliderStyle style, const char* skin)
{
    auto& slider = add<DetentSlider>();
    slider.setTextBoxStyle (juce::Slider::NoTextBox, true, 0, 0);
    slider.setSliderStyle (style);
    slider.setScrollWheelEnabled (false); // the wheel scrolls the layers

    auto& properties = slider.getProperties();
    properties.set ("synth_skin", skin);

    // A fully transparent accent counts as none and sets no property. The cast to 64 bits keeps an
    // opaque colour such as 0xff3d84ff positive, which a 32-bit int could not.
    if (const auto accent = context.parameters[id].getDescriptor().accentColour; ! juce::Colour (accent).isTransparent())
        properties.set ("synth_accent", (juce::int64) accent);

    if (isSynthModTarget (id))
        properties.set ("synthModTarget", id);

    applySynthValueFormat (slider, id, context.parameters, context.processor.getTransport());
    sliderBindings.push_back (attachSliderToPool (context.parameters.getTree(), slider, context.parameters.getBindings(), id));
    installValueReadout (slider);
    return slider;
}

void SynthControlSet::installValueReadout (juce::Slider& slider) const
{
    auto& theme = context.theme;

    slider.onDragStart = [&theme, &slider] {
        // The name is looked up at each readout and not captured, so it is the one that the slider
        // carries at that moment.
        const auto name = slider.getProperties()["paramDisplayName"].toString();
        juce::NullCheckedInvocation::invoke (theme.onValueReadout, name + "  " + getSliderValueText (slider));
    };

    slider.onValueChange = [&slider] {
        // Automation and presets change the value too, but the readout is for the user's own drag,
        // so it needs a mouse button held on the slider.
        if (slider.isMouseButtonDown())
            slider.onDragStart();
    };

    slider.onDragEnd = [&theme] { juce::NullCheckedInvocation::invoke (theme.onValueReadoutEnd); };
}

//==============================================================================
juce::TextButton& SynthControlSet::addKey (const juce::String& text, std::function<void()> onClick, const juce::String& tooltip)
{
    auto& key = add<juce::TextButton>();
    key.setButtonText (text);
    key.setTooltip (tooltip);
    key.getProperties().set ("synth_skin", "button");

    // The click takes effect first and the refresh then shows it. refreshPanel is looked up at the
    // time of the click, so keys made before the panel has assigned it still reach the right
    // function.
    key.onClick = [this, onClick = std::move (onClick)] {
        onClick();
        context.refreshPanel();
    };

    return key;
}

juce::TextButton&
SynthControlSet::addBoundKey (const BoundSynthParam& parameter, std::function<void()> onClick, const juce::String& tooltip)
{
    auto& key = addKey ({}, std::move (onClick), tooltip.isNotEmpty() ? tooltip : parameter.getDescriptor().description);
    nameParameter (key, parameter);
    return key;
}

juce::TextButton& SynthControlSet::addSwitch (const juce::String& id, const juce::StringArray& texts, const juce::String& tooltip)
{
    const auto parameter = context.parameters[id];
    auto& key = addBoundKey (
        parameter, [parameter] { parameter.flip(); }, tooltip);

    follow ([&key, parameter, texts] {
        key.setToggleState (parameter.isOn(), juce::dontSendNotification);
        // With two texts, off takes index 0 and on takes index 1. With a single text both come to
        // index 0, and the key tells its state by its light alone.
        key.setButtonText (texts[parameter.isOn() ? texts.size() - 1 : 0]);
    });

    return key;
}

juce::TextButton& SynthControlSet::addCycleKey (const juce::String& id, const juce::StringArray& texts, const juce::String& tooltip)
{
    const auto parameter = context.parameters[id];
    auto& key = addBoundKey (
        parameter, [parameter] { parameter.stepOn(); }, tooltip);
    // Texts are counted from the parameter's minimum: if that is -2, a value of -2 shows texts[0]
    // and 0 shows texts[2]. An index outside the array gives an empty string.
    follow ([&key, parameter, texts] { key.setButtonText (texts[parameter.getIndex() - (int) parameter.getDescriptor().minValue]); });
    return key;
}

juce::TextButton& SynthControlSet::addSyncKey (const juce::String& syncId, const juce::String& divisionId, const juce::String& tooltip)
{
    const auto sync = context.parameters[syncId], division = context.parameters[divisionId];
    auto& key = addBoundKey (sync, {}, tooltip);
    // Replaces the handler from addKey(), which would call the empty function passed above. The
    // menu opens asynchronously, so there is nothing to refresh yet; the key shows the choice at
    // the next refresh().
    key.onClick = [&key, sync, division] { showMenuFor (key, makeDivisionMenu (sync, division)); };

    follow ([&key, sync, division] {
        key.setToggleState (sync.isOn(), juce::dontSendNotification);
        key.setButtonText (sync.isOn() ? tempoDivisions[(size_t) tempoDivisionFromValue (division.get())].label : "SYNC");
    });

    return key;
}

//==============================================================================
template <typename Widget>
Widget& SynthControlSet::addChoice (const juce::String& id)
{
    const auto parameter = context.parameters[id];
    auto& widget = add<Widget>();
    widget.getIndex = [parameter] { return parameter.getIndex(); };

    // The refresh follows the change at once, so controls that depend on this choice don't lag
    // until the next tick.
    widget.setIndex = [this, parameter] (int index) {
        parameter.setIndex (index);
        context.refreshPanel();
    };

    nameParameter (widget, parameter);
    // The index is read now and compared at each refresh(), so the widget also repaints when
    // automation or a preset moves the parameter.
    repaintOnChange (widget, widget.getIndex);
    return widget;
}

SynthSelectorBox& SynthControlSet::addSelector (const juce::String& id)
{
    auto& selector = addChoice<SynthSelectorBox> (id);
    selector.setItems (context.parameters[id].getChoices());
    return selector;
}

SynthLedRow& SynthControlSet::addLedRow (const juce::String& id)
{
    auto& row = addChoice<SynthLedRow> (id);
    row.labels = context.parameters[id].getChoices();
    // A parameter without choices still gives a count of one, so the row never has to divide
    // itself among zero entries.
    row.count = juce::jmax (1, row.labels.size());
    return row;
}

SynthArrowStepper& SynthControlSet::addStepper (const juce::String& id)
{
    auto& stepper = addChoice<SynthArrowStepper> (id);
    stepper.count = juce::jmax (1, context.parameters[id].getChoices().size());
    return stepper;
}

//==============================================================================
void setControlEnabledDimmed (juce::Component& control, bool applies)
{
    control.setEnabled (applies);
    control.setAlpha (applies ? 1.0f : synthPanel::dimmedAlpha);

    // Or the framework would blend a layer as large as all that is being repainted, wherever the control stands.
    control.setBufferedToImage (! applies);
}

juce::PopupMenu makeDivisionMenu (BoundSynthParam sync, BoundSynthParam division)
{
    juce::PopupMenu menu;
    menu.addItem ("NO SYNC", true, ! sync.isOn(), [sync] { sync.setIndex (0); });
    menu.addSeparator();

    for (int i = 0; i < numTempoDivisions; ++i)
    {
        // While sync is off no length is ticked, even though the parameter still holds one; "NO
        // SYNC" has the tick then.
        menu.addItem (tempoDivisions[(size_t) i].label, true, sync.isOn() && i == division.getIndex(), [sync, division, i] {
            // The length is set before sync goes on, so sync never starts with the previous
            // length.
            division.setIndex (i);
            sync.setIndex (1);
        });
    }

    return menu;
}

void showMenuFor (juce::Component& owner, juce::PopupMenu menu, std::optional<juce::Point<int>> screenPosition)
{
    // The framework would post an item's action and run it whatever has become of the owner. So it is taken out and run here.
    std::vector<std::function<void()>> actions;

    // The true makes the iterator go into submenus as well, so their actions are taken out too.
    for (juce::PopupMenu::MenuItemIterator items (menu, true); items.next();)
    {
        if (auto& item = items.getItem(); item.action != nullptr)
        {
            actions.push_back (std::exchange (item.action, nullptr));
            // IDs start at 1 because a result of 0 means that the menu was dismissed: the first
            // action, at index 0, gets ID 1. An item that can be chosen must carry an action,
            // since one without keeps its own ID, which the callback would take for a position in
            // the list.
            item.itemID = (int) actions.size();
        }
    }

    const auto options = juce::PopupMenu::Options().withTargetComponent (owner);

    // A given point becomes an area of one pixel, at which the menu opens; without one it opens at
    // the owner.
    menu.showMenuAsync (screenPosition.has_value() ? options.withTargetScreenArea ({ screenPosition->x, screenPosition->y, 1, 1 })
                                                   : options,
                        [safeOwner = juce::Component::SafePointer (&owner), actions = std::move (actions)] (int result) {
                            // The safe pointer turns null when the owner is deleted, which is
                            // tested before an action that may refer to it runs. A result of 3
                            // runs actions[2].
                            if (safeOwner != nullptr && result > 0)
                                actions[(size_t) result - 1]();
                        });
}

} // namespace halcyne
