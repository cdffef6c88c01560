// SPDX-License-Identifier: AGPL-3.0-or-later
#include "theme/synth/SynthLookAndFeel.h"

#include "theme/HardwareDrawing.h"
#include "theme/synth/SynthFaderDrawing.h"
#include "theme/synth/SynthKnobDrawing.h"

namespace halcyne
{

namespace
{
// Sends each control either to the drawing of the synthesiser's panel or to the base theme, by the
// text of its "synth_skin" property. The property is read at every call, so no state is kept here
// and a control can change its skin with a repaint. A control without the property matches no skin
// and looks as it does in the rest of the theme.
juce::String getSkin (const juce::Component& control)
{
    return control.getProperties()["synth_skin"].toString();
}
} // namespace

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
    const auto skin = getSkin (slider);

    // SynthKnobDrawing reads the property again to choose between its two sizes, so the names here
    // and there must agree.
    if (skin == "knob_large" || skin == "knob_small")
        SynthKnobDrawing ({ x, y, width, height }, { startAngle, endAngle }, position, slider).draw (g);
    else
        DesignSystem::drawRotarySlider (g, x, y, width, height, position, startAngle, endAngle, slider);
}

void SynthLookAndFeel::drawLinearSlider (juce::Graphics& g,
                                         int x,
                                         int y,
                                         int width,
                                         int height,
                                         float position,
                                         float minPosition,
                                         float maxPosition,
                                         juce::Slider::SliderStyle style,
                                         juce::Slider& slider)
{
    // The fader needs only the position of the value; the other two positions and the style go on
    // to the base theme alone.
    if (getSkin (slider) == "vslider")
        SynthFaderDrawing ({ x, y, width, height }, position, slider).draw (g);
    else
        DesignSystem::drawLinearSlider (g, x, y, width, height, position, minPosition, maxPosition, style, slider);
}

int SynthLookAndFeel::getSliderThumbRadius (juce::Slider& slider)
{
    // The property replaces the theme's radius and adds nothing to it. It works for a slider of
    // any skin.
    return slider.getProperties().getWithDefault ("synth_thumbR", DesignSystem::getSliderThumbRadius (slider));
}

void SynthLookAndFeel::drawButtonBackground (juce::Graphics& g, juce::Button& button, const juce::Colour& colour, bool hovered, bool down)
{
    const bool on = button.getToggleState();

    // A key is lit while it is held as well as when it is switched on, but the flag after that
    // follows the toggle state alone. The background colour passed in has no effect on this skin.
    if (getSkin (button) == "button")
        drawKeyButtonBody (g, button.getLocalBounds().toFloat(), synthColours::lamp, on || down, on, hovered, button.isEnabled());
    else
        DesignSystem::drawButtonBackground (g, button, colour, hovered, down);
}

void SynthLookAndFeel::drawButtonText (juce::Graphics& g, juce::TextButton& button, bool hovered, bool down)
{
    // Body and caption test the same skin, so that a key never mixes the two styles.
    if (getSkin (button) != "button")
        return DesignSystem::drawButtonText (g, button, hovered, down);

    const auto area = button.getLocalBounds().toFloat();
    const auto colour = button.getProperties()["white_text"] ? juce::Colours::white : synthColours::caption.withAlpha (0.8f);
    const bool on = button.getToggleState();
    // The caption follows the height of the key, not its width: a key 20 high gets letters of 8.4.
    // It lights up by the same rule as the body.
    drawGlowText (g, area, button.getButtonText(), makeTrackedFont (0.42f * area.getHeight()), synthColours::lamp, colour, on || down, on);
}

} // namespace halcyne
