// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/panels/PoolAttachment.h"
#include "theme/HCSlider.h"

#include <memory>
#include <vector>

namespace halcyne
{

class AudioTransformer;
class DesignSystem;

/** Makes the controls of a panel, in the look and the colours of its engine, and binds them to its parameters.

    Every control follows its parameter in both directions: knobs by themselves, buttons and boxes through a hidden
    slider of their own. Each add…() also adds the control to the panel and shows it; the panel only places it.
    @code
    cutoff (controls.addKnob ("cutoff", "CUTOFF")), mode (controls.addRadioRow ("mode", { "LP", "HP" }))
    @endcode
*/
class PanelControls
{
public:
    struct Colours
    {
        juce::Colour accent, arcStart, arcEnd;

        /** The three colours of the engine. */
        static Colours of (const AudioTransformer&);

        /** One colour, with a lighter and a darker shade of it for the arc. */
        static Colours shadesOf (juce::Colour accent) { return { accent, accent.brighter (0.3f), accent.darker (0.3f) }; }
    };

    PanelControls (juce::Component& panel,
                   DesignSystem&,
                   juce::AudioProcessorValueTreeState&,
                   const ParameterBindings&,
                   const Colours&);

    struct Knob
    {
        HCSlider& slider;
        juce::Label& label;

        /** Puts the label, 74 by 12 pixels, right under the knob's square. */
        void setBounds (int x, int y, int size = 44) const;
        void setBounds (juce::Point<int> place, int size = 44) const { setBounds (place.x, place.y, size); }
        void setVisible (bool) const;

        /** A knob that has no effect for the moment takes no input and is dimmed, with its label. */
        void setUsable (bool, float dimmedAlpha = 0.3f) const;

        // For what differs from the usual: controls.addKnob ("mix", "MIX").withFormat ("%", 0)
        Knob withFormat (const juce::String& unit, int decimals) const;
        Knob withColours (const Colours&) const;
    };

    /** The same for a key, a box or anything else. */
    static void setUsable (juce::Component&, bool, float dimmedAlpha = 0.3f);

    /** Without a tooltip of its own the knob shows the parameter's description. The parameter's unit says how the value
        reads: "Hz" as formatHz() has it, "%", "dB", "ms" and "st" with one decimal, degrees with none, others with two. */
    Knob addKnob (const juce::String& key, const juce::String& label, const juce::String& tooltip = {});

    /** The same with a slider of another class. */
    template <typename SliderClass>
    Knob addKnob (const juce::String& key, const juce::String& label, const juce::String& tooltip = {})
    {
        return addKnob (std::make_unique<SliderClass>(), key, label, tooltip);
    }

    /** A caption in the look of a knob's label, for a box or a group. */
    juce::Label& addLabel (const juce::String& text);

    /** A key that does something and stays dark afterwards, such as LOAD. */
    juce::TextButton& addKey (const juce::String& text, const juce::String& tooltip, std::function<void()> onClick);

    /** A button that is on while the parameter is above 0.5. */
    juce::TextButton& addToggle (const juce::String& key, const juce::String& text, const juce::String& tooltip = {});

    /** A key that shows the text of a choice's value, and goes on to the next value with each click. */
    juce::TextButton& addCyclingKey (const juce::String& key, const juce::StringArray& texts, const juce::String& tooltip);

    /** One button for each value of a choice, from its lowest one on. */
    std::vector<juce::TextButton*> addRadioRow (const juce::String& key, const juce::StringArray& texts);

    /** The same for a choice of which one item, "off", has no button: a click on the lit button chooses that one. */
    std::vector<juce::TextButton*> addRadioRowWithOff (const juce::String& key, const juce::StringArray& texts, int offItem);

    /** A box with one item for each value of a choice, from its lowest one on; the item ids start at 1. */
    juce::ComboBox& addComboBox (const juce::String& key, const juce::StringArray& items);

    /** A box with the 23 tempo divisions. */
    juce::ComboBox& addDivisionBox (const juce::String& key);

    /** For two controls in one place: the knob shows while a switch is off, the other one while it is on. */
    void showInTurn (const juce::String& switchKey, const Knob& whileOff, juce::Component& whileOn);

    /** Calls back now and whenever the parameter changes, from wherever. Message thread. */
    void watch (const juce::String& key, std::function<void (float value)>);

    /** The same for a control of the panel's own making. What comes back sets the parameter as the user's change. */
    std::function<void (float)> bind (const juce::String& key, std::function<void (float value)>);

private:
    /** Takes the control in and shows it on the panel. */
    template <typename Control>
    Control& add (std::unique_ptr<Control>);

    Knob addKnob (std::unique_ptr<HCSlider>,
                  const juce::String& key,
                  const juce::String& label,
                  const juce::String& tooltip);

    juce::TextButton& addStyledKey (const juce::String& text, const juce::String& tooltip);
    juce::ComboBox& addBoundBox (const juce::String& key, std::function<void (juce::ComboBox&)> fill);

    /** A slider that is never seen: it carries a parameter's value to and from controls of other kinds. */
    HCSlider& addHiddenSlider (const juce::String& key, std::function<void (HCSlider&)> onChange);

    juce::Component& panel;
    DesignSystem& theme;
    juce::AudioProcessorValueTreeState& tree;
    const ParameterBindings bindings;
    const Colours colours;

    std::vector<std::unique_ptr<juce::Component>> controls;
    std::vector<SliderBinding> sliderBindings; // go before the sliders
};

} // namespace halcyne
