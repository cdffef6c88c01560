// SPDX-License-Identifier: AGPL-3.0-or-later
#include "theme/SynthLookAndFeel.h"

#include "theme/SynthKnobDrawing.h"

namespace halcyne
{

void SynthLookAndFeel::drawRotarySlider (juce::Graphics& g,
                                         int x,
                                         int y,
                                         int width,
                                         int height,
                                         float position,
                                         float startAngle,
                                         float endAngle,
                                         juce::Slider& slider)
{
    // Read anew at each drawing, so a changed property shows at the next repaint. A slider without
    // the property gives an empty string and gets the base theme's knob.
    const auto skin = slider.getProperties()["synth_skin"].toString();

    // The drawing object lives for this one call only. It takes the bounds and the angles as
    // pairs, and the slider itself for whatever else it needs.
    if (skin == "knob_large" || skin == "knob_small")
        SynthKnobDrawing ({ x, y, width, height }, { startAngle, endAngle }, position, slider).draw (g);
    else
        DesignSystem::drawRotarySlider (g, x, y, width, height, position, startAngle, endAngle, slider);
}

} // namespace halcyne
