// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/synth/sequencer/SequencerStyle.h"

#include "theme/synth/SynthStyle.h"

namespace halcyne::sequencerStyle
{

namespace
{
// Builds the pages' rows and keys from a filled box, an outline and a caption. These leave their
// colour and font set in the Graphics, and drawColumnRow() measures with the font that its first
// caption left there.
constexpr float margin = 5.0f;
}

void drawBox (juce::Graphics& g, Area area, juce::Colour colour)
{
    g.setColour (colour);
    g.fillRoundedRectangle (area, corner);
}

void drawOutline (juce::Graphics& g, Area area, juce::Colour colour, float thickness)
{
    g.setColour (colour);
    // The inset of half a pixel keeps a line of thickness 1 wholly inside the area.
    g.drawRoundedRectangle (area.reduced (0.5f), corner, thickness);
}

void drawCaption (
    juce::Graphics& g, const juce::String& caption, Area area, juce::Colour colour, float size, juce::Justification justification)
{
    g.setColour (colour);
    // A low area shrinks the font: at the default size 12, a height of 8 gives 10 and a height of
    // 20 gives 12. std::clamp needs a size of at least 1.
    g.setFont (makeTrackedFont (std::clamp (area.getHeight() + 2.0f, 1.0f, size)));
    g.drawFittedText (caption, area.toNearestInt(), justification, 1, 0.6f);
}

void drawKey (juce::Graphics& g, Area area, const juce::String& caption, juce::Colour colour)
{
    drawBox (g, area);
    drawOutline (g, area, colour);
    drawCaption (g, caption, area, colour);
}

void drawColumnRow (juce::Graphics& g, Area area, const juce::String& label, const juce::String& value, juce::Colour valueColour)
{
    drawBox (g, area);
    drawCaption (g, label, area.reduced (margin, 0.0f), text.withAlpha (0.55f), 12.0f, juce::Justification::centredLeft);
    // The value begins 2 px after the label's measured width, so the label has to be drawn first:
    // that sets the font asked for here.
    drawCaption (
        g,
        value,
        area.reduced (margin, 0.0f).withTrimmedLeft (juce::GlyphArrangement::getStringWidth (g.getCurrentFont(), label) + 2.0f),
        valueColour,
        12.0f,
        juce::Justification::centredRight);
}

void drawLampRow (juce::Graphics& g, Area area, const juce::String& label, bool isOn, std::optional<juce::Colour> lamp)
{
    const float diameter = 0.4f * area.getHeight();
    drawBox (g, area);
    // The lamp's colour does not depend on isOn, which dims the label only.
    g.setColour (lamp.value_or (text.withAlpha (0.25f)));
    g.fillEllipse (area.getX() + margin, area.getCentreY() - 0.5f * diameter, diameter, diameter);
    drawCaption (g,
                 label,
                 area.withTrimmedLeft (diameter + 2.0f * margin),
                 text.withAlpha (isOn ? 1.0f : 0.45f),
                 12.0f,
                 juce::Justification::centredLeft);
}

void drawRouteKeys (juce::Graphics& g, const SequencerLayout& layout, const std::function<bool (int)>& isRouted)
{
    for (const int oscillator : { 0, 1, 2 })
        drawKey (g, layout.routeKey (oscillator), juce::String (oscillator + 1), text.withAlpha (isRouted (oscillator) ? 0.9f : 0.25f));
}

} // namespace halcyne::sequencerStyle
