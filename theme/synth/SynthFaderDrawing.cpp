// SPDX-License-Identifier: AGPL-3.0-or-later
#include "theme/synth/SynthFaderDrawing.h"

#include "theme/KeptPicture.h"
#include "theme/PathShadow.h"

namespace halcyne
{

namespace
{
const auto white = juce::Colour (0xffffffff), black = juce::Colour (0xff000000);

void fillDownwards (juce::Graphics& g, juce::Rectangle<float> area, juce::uint32 top, juce::uint32 bottom)
{
    g.setGradientFill (juce::ColourGradient::vertical (juce::Colour (top), juce::Colour (bottom), area));
    g.fillRect (area);
}
} // namespace

// The thumb is built from travel and middle, so those must stay declared before it. It stands on a
// whole row of pixels to keep its edges sharp, while valueY keeps the exact position for the bar.
SynthFaderDrawing::SynthFaderDrawing (juce::Rectangle<int> area, float y, const juce::Slider& s)
    : slider (s),
      accent (SynthAccent::of (s)),
      travel (area.toFloat()),
      middle (travel.getCentreX()),
      valueY (y),
      thumb (juce::Rectangle (juce::jmax (0.0f, travel.getWidth() - 4.0f), 14.0f).withCentre ({ middle, std::round (y) }))
{
}

void SynthFaderDrawing::draw (juce::Graphics& g) const
{
    constexpr float overhang = 5.0f; // of shadows and of the slot's ends

    // Scale and slot depend on neither the value nor the accent, so the picture's name holds
    // neither. Anything drawn here that did would have to be part of the name.
    drawKeptPicture (g, travel.expanded (overhang), "synth fader slot ", [this] (auto& picture) {
        drawScale (picture);
        drawSlot (picture);
    });

    // The bar changes with the value and is drawn directly. It goes between the two pictures, so
    // it covers the slot and the thumb covers its upper end.
    drawValue (g);
    // The stripe on the thumb has the accent's colour, so the name must tell accents apart.
    drawKeptPicture (g, thumb.expanded (overhang), "synth fader thumb " + accent.bright.toString(), [this] (auto& picture) {
        drawThumb (picture);
    });

    // Without the property the count is 0, and no modulation is drawn.
    if ((int) slider.getProperties()["ds_modCount"] > 0)
        drawModulation (g);
}

void SynthFaderDrawing::drawScale (juce::Graphics& g) const
{
    constexpr int numSteps = 10;
    constexpr float gap = 5.0f;

    for (int i = 0; i <= numSteps; ++i)
    {
        // Eleven marks in all, with the long ones at both ends and in the middle.
        const bool isMajor = i % 5 == 0;
        const float y = travel.getY() + (float) i * travel.getHeight() / numSteps, length = isMajor ? 4.0f : 2.5f;
        g.setColour (white.withAlpha (isMajor ? 0.22f : 0.12f));
        g.drawLine (middle - gap - length, y, middle - gap, y, 0.8f);
        g.drawLine (middle + gap, y, middle + gap + length, y, 0.8f);
    }
}

void SynthFaderDrawing::drawSlot (juce::Graphics& g) const
{
    // Two pixels longer than the travel at each end, within the overhang that the picture allows
    // for.
    const auto slot = travel.withSizeKeepingCentre (6.0f, travel.getHeight() + 4.0f);
    g.setGradientFill (juce::ColourGradient::horizontal (juce::Colour (0xff05060a), juce::Colour (0xff11141c), slot));
    g.fillRoundedRectangle (slot, 3.0f);
    g.setColour (juce::Colour (0x1affffff));
    g.drawLine (middle + 3.5f, travel.getY() + 1.0f, middle + 3.5f, travel.getBottom() - 1.0f, 0.8f);
    g.setColour (juce::Colour (0x8c000000));
    g.drawRoundedRectangle (slot, 3.0f, 0.8f);
}

void SynthFaderDrawing::drawValue (juce::Graphics& g) const
{
    // Runs from the value's row to one pixel below the travel. With the travel ending at 100 and
    // the value at 40, it is 61 high.
    const juce::Rectangle<float> bar (middle - 2.0f, valueY, 4.0f, travel.getBottom() + 1.0f - valueY);

    if (! (bar.getHeight() > 0.5f))
        return;

    juce::Path shape;
    shape.addRoundedRectangle (bar, 2.0f);
    // Without an offset the shadow spreads evenly on all sides, as a glow.
    drawPathShadow (g, shape, { accent.normal.withAlpha (0.55f), 6, {} });
    g.setGradientFill (juce::ColourGradient::horizontal (accent.bright, accent.normal, bar));
    g.fillPath (shape);
    g.setColour (white.withAlpha (0.35f));
    g.drawLine (middle - 1.0f, bar.getY() + 2.0f, middle - 1.0f, bar.getBottom() - 2.0f, 0.6f);
}

void SynthFaderDrawing::drawThumb (juce::Graphics& g) const
{
    juce::Path shape;
    shape.addRoundedRectangle (thumb, 2.5f);
    // Blur and offset reach at most five pixels with the margin of drawPathShadow: 2 + 1 + 2. A
    // larger shadow needs a larger overhang in draw().
    drawPathShadow (g, shape, { black.withAlpha (0.8f), 2, { 1, 2 } });
    g.setGradientFill (juce::ColourGradient::vertical (juce::Colour (0xff3a4150), juce::Colour (0xff111319), thumb));
    g.fillPath (shape);

    {
        // Keeps the grip's square corners inside the rounded thumb. The clip must end before the
        // outline is stroked, as half of that lies outside the shape.
        const juce::Graphics::ScopedSaveState state (g);
        g.reduceClipRegion (shape);
        drawGrip (g);
    }

    g.setColour (juce::Colour (0xb2000000));
    g.strokePath (shape, juce::PathStrokeType (0.8f));
    g.setColour (accent.bright.withAlpha ((juce::uint8) 0xd9));
    // Takes 6.5 off the top and the bottom of the 14-pixel thumb, which leaves a line one pixel
    // high across its middle.
    g.fillRect (thumb.reduced (3.0f, 6.5f));
}

void SynthFaderDrawing::drawGrip (juce::Graphics& g) const
{
    const auto edges = thumb.reduced (2.0f, 0.8f);
    g.setColour (white.withAlpha (0.22f));
    g.drawLine ({ edges.getTopLeft(), edges.getTopRight() }, 1.0f);
    g.setColour (black.withAlpha (0.5f));
    g.drawLine ({ edges.getBottomLeft(), edges.getBottomRight() }, 1.2f);

    auto grip = thumb.reduced (1.5f, 2.0f);
    // The grip is 10 pixels high, so this takes the upper half and leaves the lower. Both are
    // darkest where they meet, which makes the middle look hollow.
    fillDownwards (g, grip.removeFromTop (5.0f), 0xff2f3542, 0xff1a1d25);
    fillDownwards (g, grip, 0xff15181e, 0xff2a2f3b);
}

/** A bar from the thumb to the place to which modulation has moved it, and a second thumb there. */
void SynthFaderDrawing::drawModulation (juce::Graphics& g) const
{
    const float offset = slider.getProperties()["ds_modOffset"];
    // The offset is a share of the travel, and y grows downwards, so a positive one moves up. With
    // a travel from 0 to 100, a value at 80 and an offset of 0.25 give 55. The limits keep the
    // second thumb on the travel.
    const float moved = juce::jlimit (travel.getY(), travel.getBottom(), valueY - offset * travel.getHeight());

    g.setColour (synthColours::modulation.withAlpha (0.3f));
    // Made from two opposite corners, so it works whether the modulation moves up or down.
    g.fillRoundedRectangle ({ juce::Point (middle - 2.0f, valueY), juce::Point (middle + 2.0f, moved) }, 2.0f);
    g.setColour (synthColours::modulation.withAlpha (0.9f));
    g.fillRoundedRectangle (thumb.getX(), moved - 5.0f, thumb.getWidth(), 10.0f, 4.0f);
}

} // namespace halcyne
