// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/panels/PoolAttachment.h"
#include "theme/HCSlider.h"
#include "theme/synth/SynthArrowStepper.h"
#include "theme/synth/SynthLedRow.h"
#include "theme/synth/SynthSelectorBox.h"
#include "ui/synth/panel/SynthPanelContext.h"

namespace halcyne
{

/** Makes the controls of the synthesiser's panel or of one of its pages, binds each to its parameter, and owns them.

    They become visible children of the parent, with the skin, tooltip, value text, readout and modulation that their
    parameter calls for. Knobs and faders follow it by themselves, everything else at refresh().
*/
class SynthControlSet
{
public:
    SynthControlSet (SynthPanelContext& c, juce::Component& p) : context (c), parent (p) {}

    /** Its drag snaps to whatever setSliderDetents() gives it. */
    HCSlider& addKnob (const juce::String& id, bool isLarge = false);
    HCSlider& addFader (const juce::String& id);

    /** A key that is no parameter's, and is lit only by its owner. */
    juce::TextButton& addKey (const juce::String& text, std::function<void()> onClick, const juce::String& tooltip = {});

    /** On and off, and lit while on. With two texts, the second is for on. The tooltip may be left to the parameter. */
    juce::TextButton& addSwitch (const juce::String& id, const juce::StringArray& texts, const juce::String& tooltip = {});

    /** Steps through the parameter's whole numbers, from its lowest, and shows the text of each. */
    juce::TextButton& addCycleKey (const juce::String& id, const juce::StringArray& texts, const juce::String& tooltip = {});

    /** Shows "SYNC" or the note length, and opens a menu of them. */
    juce::TextButton& addSyncKey (const juce::String& syncId, const juce::String& divisionId, const juce::String& tooltip = {});

    SynthSelectorBox& addSelector (const juce::String& id);
    SynthLedRow& addLedRow (const juce::String& id);
    SynthArrowStepper& addStepper (const juce::String& id);

    /** Any other component. */
    template <typename Widget, typename... Arguments>
    Widget& add (Arguments&&... arguments)
    {
        auto widget = std::make_unique<Widget> (std::forward<Arguments> (arguments)...);
        auto& added = *widget;
        adopt (std::move (widget));
        return added;
    }

    /** Calls the function now and at every refresh(). */
    void follow (std::function<void()> show);

    /** Paints the widget anew at the first refresh() after the function has begun to say something else. */
    template <typename Read>
    void repaintOnChange (juce::Component& widget, Read read)
    {
        follow ([&widget, read, shown = read()]() mutable {
            if (const auto now = read(); std::exchange (shown, now) != now)
                widget.repaint();
        });
    }

    void refresh();

private:
    void adopt (std::unique_ptr<juce::Component>);
    HCSlider& addSlider (const juce::String& id, juce::Slider::SliderStyle, const char* skin);
    juce::TextButton& addBoundKey (const BoundSynthParam&, std::function<void()> onClick, const juce::String& tooltip);
    void installValueReadout (juce::Slider&) const;

    template <typename Widget>
    Widget& addChoice (const juce::String& id);

    SynthPanelContext& context;
    juce::Component& parent;
    std::vector<std::unique_ptr<juce::Component>> widgets;
    std::vector<SliderBinding> sliderBindings; // go before their sliders
    std::vector<std::function<void()>> followers;

    JUCE_DECLARE_NON_COPYABLE (SynthControlSet)
};

/** A control that does not apply is disabled and dimmed. */
void setControlEnabledDimmed (juce::Component&, bool applies);

/** The menu of a sync key. "NO SYNC" keeps the note length for the next time. */
juce::PopupMenu makeDivisionMenu (BoundSynthParam sync, BoundSynthParam division);

/** Opens a menu of actions at its owner, or at a point of the screen. Once the owner is gone, a choice does nothing. */
void showMenuFor (juce::Component& owner, juce::PopupMenu, std::optional<juce::Point<int>> screenPosition = {});

} // namespace halcyne
