// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace halcyne
{

// Paints a rotary knob from its arguments alone, keeping nothing between calls.
class DesignSystem;

/** Draws the theme's rotary knobs. */
class KnobDrawing
{
public:
    struct Travel
    {
        float position; // 0..1
        float startAngle, endAngle;

        // Linear and not clamped: angles from -2 to 2 put 0.75 at 1.
        float angleAt (float proportion) const noexcept { return startAngle + proportion * (endAngle - startAngle); }
    };

    void draw (juce::Graphics&, juce::Rectangle<int> area, const Travel&, const juce::Slider&, const DesignSystem&);
};

} // namespace halcyne
