// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/panels/PanelControls.h"

namespace halcyne::delays
{

// What the panels of the delays share.

/** The knob steps in whole units, while modulation may still go between them. */
inline PanelControls::Knob inWholeSteps (PanelControls::Knob knob, const juce::String& unit)
{
    knob.slider.setRange (knob.slider.getRange(), 1.0);
    return knob.withFormat (unit, 0);
}

/** Where the box of divisions stands while it takes the place of a time knob. */
inline juce::Rectangle<int> divisionBoxAt (juce::Point<int> knobPlace)
{
    return { knobPlace.x - 9, knobPlace.y + 11, 62, 22 };
}

} // namespace halcyne::delays
