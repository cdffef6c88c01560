// SPDX-License-Identifier: AGPL-3.0-or-later
#include "theme/HardwareDrawing.h"

#include "theme/PathShadow.h"

#include <juce_audio_basics/juce_audio_basics.h>

namespace halcyne
{

namespace
{
// Paints key caps, screens, panels, lit text and meters out of gradients, thin lines and clipped
// fills, without keeping any state between calls. A key is built from the back to the front:
// shadow, body, face, rim, and for some a veil when disabled. The order matters, as most layers
// are translucent and tint what is already there. Clips are set inside saved states, so that each
// ends before the rim is stroked. Meters turn a gain into a position first, and both the length
// and the colour of the bar follow from it.
const juce::Colour screenGlow (0xff32b8ff);

// Each corner radius is held to half of its own side, so small shapes stay valid: a bar 2 wide and
// 40 high with a corner of 1.5 gets corners 1 wide and 1.5 high.
juce::Path makeRoundedShape (juce::Rectangle<float> area, float cornerSize)
{
    juce::Path shape;
    shape.addRoundedRectangle (area.getX(),
                               area.getY(),
                               area.getWidth(),
                               area.getHeight(),
                               juce::jmin (area.getWidth() * 0.5f, cornerSize),
                               juce::jmin (area.getHeight() * 0.5f, cornerSize));
    return shape;
}

// The heights are coordinates in the picture, not offsets into the shape. Beyond them the end
// colours simply go on.
juce::ColourGradient downwards (juce::Colour top, float topY, juce::Colour bottom, float bottomY)
{
    return juce::ColourGradient::vertical (top, topY, bottom, bottomY);
}

// Leaves the gradient set as the fill of the context, so whatever is drawn next has to choose its
// own colour.
void fillWithGradient (juce::Graphics& g, const juce::Path& shape, const juce::ColourGradient& gradient)
{
    g.setGradientFill (gradient);
    g.fillPath (shape);
}

/** The shadow that a key throws. It keeps to the key's bounds, whose corners a component would cut off squarely, and
    stays out from under the key, since disabled ones are translucent. */
void drawKeyShadow (juce::Graphics& g, juce::Rectangle<float> bounds, const juce::Path& key, float corner, bool pressed, float alpha)
{
    // Callers make the key by taking 1 pixel off the bounds, so a corner larger by 1 runs parallel
    // to the key's own.
    auto surround = makeRoundedShape (bounds, corner + 1.0f);
    surround.addPath (key);
    // With the even-odd rule the key, lying inside the outer shape, counts twice and becomes a
    // hole. Only the rim around it is left to paint on.
    surround.setUsingNonZeroWinding (false);

    const juce::Graphics::ScopedSaveState state (g);
    g.reduceClipRegion (surround);
    const auto colour = juce::Colours::black.withAlpha (alpha);
    // A pressed key sits lower, so its shadow is tighter and falls straight down; a raised one
    // throws a wider shadow to the lower right.
    const auto shadow = pressed ? juce::DropShadow (colour, 1, { 0, 1 }) : juce::DropShadow (colour, 3, { 1, 2 });
    shadow.drawForPath (g, key);
}

/** The darkness that a frame throws on what lies deeper, strongest at the top. */
void drawInnerShadow (juce::Graphics& g, const juce::Path& shape, float top, float depth, float strength)
{
    // Below top + depth the gradient stays transparent, so the whole shape can be filled though
    // only its upper part darkens.
    fillWithGradient (
        g, shape, downwards (juce::Colours::black.withAlpha (strength), top, juce::Colours::transparentBlack, top + depth));
}

void drawPressedFace (juce::Graphics& g, const juce::Path& shape, juce::Rectangle<float> key, juce::Colour accent, bool lit)
{
    if (lit)
    {
        const auto centre = key.getCentre();
        // The circle of light ends at the middle of the right edge, so its radius is half the
        // key's width: 20 pixels for a key 40 wide. The shadow comes afterwards and dims the light
        // near the top.
        fillWithGradient (
            g, shape, { accent.withAlpha (0.3f), centre, accent.withAlpha (0.0f), { key.getRight(), centre.y }, true });
    }

    drawInnerShadow (g, shape, key.getY(), 4.0f, 0.7f);
}

void drawRaisedFace (juce::Graphics& g, juce::Rectangle<float> key, float corner, juce::Colour hoverTint)
{
    g.setColour (juce::Colours::white.withAlpha (0.16f));
    g.drawLine (key.getX() + corner, key.getY() + 0.8f, key.getRight() - corner, key.getY() + 0.8f, 1.0f);
    g.setColour (juce::Colours::black.withAlpha (0.45f));
    g.drawLine (key.getX() + corner, key.getBottom() - 0.8f, key.getRight() - corner, key.getBottom() - 0.8f, 1.2f);

    // The face leaves 2 pixels at each side, 1.8 above and 2.6 below, where the body shows as a
    // bevel. On a key 20 high it runs from 1.8 to 17.4. Tiny keys end at a size of 0 instead of a
    // negative one.
    const juce::Rectangle<float> face (
        key.getX() + 2.0f, key.getY() + 1.8f, juce::jmax (0.0f, key.getWidth() - 4.0f), juce::jmax (0.0f, key.getHeight() - 4.4f));
    g.setGradientFill (downwards (juce::Colour (0xff2c313d), face.getY(), juce::Colour (0xff1b1f27), face.getBottom()));
    g.fillRoundedRectangle (face, corner * 0.8f);
    g.setColour (hoverTint);
    g.fillRoundedRectangle (face, corner * 0.8f);
}

void drawScreen (juce::Graphics& g, juce::Rectangle<float> screen, bool enabled)
{
    const auto shape = makeRoundedShape (screen, 2.0f);
    fillWithGradient (
        g, shape, downwards (juce::Colour (0xff0a2a3a), screen.getY(), juce::Colour (0xff06161f), screen.getBottom()));

    // The reflection at the end is a plain rectangle, and without this clip its upper corners
    // would stick out of the rounded screen.
    const juce::Graphics::ScopedSaveState state (g);
    g.reduceClipRegion (shape);
    drawInnerShadow (g, shape, screen.getY(), 3.0f, 0.8f);
    // The glow fades out exactly at the corners, since its radius runs from the centre to one of
    // them. A disabled screen keeps a faint rest of it.
    fillWithGradient (g,
                      shape,
                      { screenGlow.withAlpha (enabled ? 0.18f : 0.05f),
                        screen.getCentre(),
                        screenGlow.withAlpha (0.0f),
                        screen.getTopRight(),
                        true });
    g.setColour (juce::Colours::white.withAlpha (0.06f));
    g.fillRect (screen.withHeight (screen.getHeight() * 0.45f));
}

void drawDropDownArrow (juce::Graphics& g, juce::Rectangle<float> bounds, bool enabled, float arrowWidth)
{
    // For a right edge at 100 and an arrow width of 14, the groove lies at 84 with its light edge
    // at 85, and the triangle, centred in the 14 pixels from there, spans 88.5 to 95.5.
    const float separator = bounds.getRight() - arrowWidth - 2.0f;
    g.setColour (juce::Colours::black.withAlpha (0.6f));
    g.drawLine (separator, bounds.getY() + 4.0f, separator, bounds.getBottom() - 4.0f, 1.0f);
    g.setColour (juce::Colours::white.withAlpha (0.08f));
    g.drawLine (separator + 1.0f, bounds.getY() + 4.0f, separator + 1.0f, bounds.getBottom() - 4.0f, 0.8f);

    constexpr float width = 7.0f, height = 4.0f;
    const float left = separator + 1.0f + (arrowWidth - width) * 0.5f;
    const float top = bounds.getCentreY() - height * 0.5f;
    juce::Path arrow;
    arrow.addTriangle (left, top, left + width, top, left + width * 0.5f, top + height);
    g.setColour (juce::Colour (0xffb8c0cc).withAlpha (enabled ? 0.85f : 0.35f));
    g.fillPath (arrow);
}

//==============================================================================
struct MeterStop
{
    // Share of the meter's length on the scale of getMeterPosition(), where 0.6 stands for -24 dB
    // and 0.8 for -12 dB.
    float position;
    juce::Colour colour;
};

// Must stay in rising order from 0 to 1. makeMeterGradient() takes the ends and the two inner
// stops by index, so a further stop needs a line there as well.
const std::array<MeterStop, 4> meterStops { { { 0.0f, juce::Colour (0xff22cc66) },
                                              { 0.6f, juce::Colour (0xff44dd55) },
                                              { 0.8f, juce::Colour (0xffddcc22) },
                                              { 1.0f, juce::Colour (0xffee4422) } } };

juce::ColourGradient makeMeterGradient (juce::Rectangle<float> meter, bool horizontal)
{
    // An upright meter starts at the bottom, since it fills upwards while y grows downwards.
    const auto from = horizontal ? meter.getTopLeft() : meter.getBottomLeft();
    const auto to = horizontal ? meter.getTopRight() : meter.getTopLeft();
    juce::ColourGradient gradient (meterStops.front().colour, from, meterStops.back().colour, to, false);
    gradient.addColour (meterStops[1].position, meterStops[1].colour);
    gradient.addColour (meterStops[2].position, meterStops[2].colour);
    return gradient;
}

/** The light that the bar throws around itself, in shells, since meters are repainted all the time. */
void drawMeterGlow (juce::Graphics& g, juce::Rectangle<float> bar, juce::Colour colour)
{
    g.setColour (colour.withAlpha (0.13f));

    // The shells lie over each other, so the light builds up towards the bar: one layer of 0.13 at
    // the outside, two covering about 0.24 further in and three covering about 0.34 next to it.
    // The corners grow with the distance to stay parallel.
    for (const float distance : { 1.0f, 2.2f, 3.8f })
        g.fillRoundedRectangle (bar.expanded (distance), 1.5f + distance);
}

void drawMeterHousing (juce::Graphics& g, juce::Rectangle<float> housing, bool horizontal, bool highlighted)
{
    constexpr float corner = 1.5f;
    g.setGradientFill (
        { juce::Colour (0xff05060a), housing.getTopLeft(), juce::Colour (0xff11141c), housing.getBottomRight(), false });
    g.fillRoundedRectangle (housing, corner);

    // This edge runs half a pixel outside the housing, below a horizontal meter and to the right
    // of an upright one. Highlighting a meter changes nothing but its strength.
    g.setColour (juce::Colours::white.withAlpha (highlighted ? 0.7f : 0.1f));

    if (horizontal)
        g.drawLine (
            housing.getX() + 1.0f, housing.getBottom() + 0.5f, housing.getRight() - 1.0f, housing.getBottom() + 0.5f, 0.8f);
    else
        g.drawLine (
            housing.getRight() + 0.5f, housing.getY() + 1.0f, housing.getRight() + 0.5f, housing.getBottom() - 1.0f, 0.8f);

    // The cast selects the overload that takes alpha from 0 to 255; 0x99 is 153, or 0.6. A bare
    // integer would fit that one and the float one equally well.
    g.setColour (juce::Colours::black.withAlpha ((juce::uint8) 0x99));
    g.drawRoundedRectangle (housing, corner, 0.8f);
}
} // namespace

//==============================================================================
void drawKeyButtonBody (juce::Graphics& g,
                        juce::Rectangle<float> bounds,
                        juce::Colour accent,
                        bool pressed,
                        bool lit,
                        bool hover,
                        bool enabled)
{
    // Keeps 1 pixel free on every side, in which the shadow can show.
    const auto key = bounds.reduced (1.0f);
    const float corner = key.getHeight() * 0.22f;
    const auto shape = makeRoundedShape (key, corner);

    drawKeyShadow (g, bounds, shape, corner, pressed, pressed ? 0.35f : 0.75f);

    // A raised key is lighter at the top, a pressed one at the bottom, as if the light from above
    // met a hollow.
    const juce::Colour top (pressed ? 0xff15181e : 0xff343a48), bottom (pressed ? 0xff20242e : 0xff14171e);
    fillWithGradient (g, shape, downwards (top, key.getY(), bottom, key.getBottom()));

    {
        const juce::Graphics::ScopedSaveState state (g);
        g.reduceClipRegion (shape);

        // Only a pressed key shows that it is lit, and only a raised and enabled one reacts to the
        // mouse over it.
        if (pressed)
            drawPressedFace (g, shape, key, accent, lit);
        else
            drawRaisedFace (g, key, corner, hover && enabled ? accent.withAlpha (0.1f) : juce::Colours::transparentBlack);
    }

    g.setColour (juce::Colours::black.withAlpha (0.7f));
    g.strokePath (shape, juce::PathStrokeType (0.8f));

    // Comes last, so that it dims body, face and rim together. The shadow lies outside the shape
    // and keeps its strength.
    if (! enabled)
    {
        g.setColour (juce::Colours::black.withAlpha (0.35f));
        g.fillPath (shape);
    }
}

juce::Rectangle<float>
drawLcdKeyBody (juce::Graphics& g, juce::Rectangle<float> bounds, bool hover, bool enabled, float arrowWidth, float frame)
{
    drawKeyButtonBody (g, bounds, screenGlow, false, false, hover, enabled);

    // The arrow's width is taken off the right side: bounds 80 wide with a frame of 3 and an arrow
    // of 14 leave a screen from 3 to 63, just short of the groove at 64.
    auto screen = bounds.reduced (frame);
    screen.setWidth (juce::jmax (0.0f, screen.getWidth() - arrowWidth));
    drawScreen (g, screen, enabled);

    if (arrowWidth > 0.0f)
        drawDropDownArrow (g, bounds, enabled, arrowWidth);

    return screen;
}

void drawBrowserKeyBody (juce::Graphics& g,
                         juce::Rectangle<float> area,
                         juce::Colour fill,
                         juce::Colour rim,
                         bool pressed,
                         bool enabled)
{
    const auto key = area.reduced (1.0f);
    // The corner stops growing at 4 pixels, which a key reaches at a height of about 18.
    const float corner = juce::jmin (key.getHeight() * 0.22f, 4.0f);
    const auto shape = makeRoundedShape (key, corner);

    drawKeyShadow (g, area, shape, corner, pressed, pressed ? 0.25f : 0.45f);

    // Scales the alpha that the fill already has, so a translucent fill gets fainter still when
    // disabled. What lies behind the key then shows through.
    const auto face = fill.withMultipliedAlpha (enabled ? 1.0f : 0.3f);
    fillWithGradient (g,
                      shape,
                      downwards (pressed ? face.darker (0.1f) : face.brighter (0.06f),
                                 key.getY(),
                                 pressed ? face : face.darker (0.12f),
                                 key.getBottom()));

    {
        const juce::Graphics::ScopedSaveState state (g);
        g.reduceClipRegion (shape);

        if (pressed)
        {
            drawInnerShadow (g, shape, key.getY(), 4.0f, 0.35f);
        }
        else
        {
            g.setColour (juce::Colours::white.withAlpha (enabled ? 0.75f : 0.3f));
            g.drawLine (key.getX() + corner, key.getY() + 0.8f, key.getRight() - corner, key.getY() + 0.8f, 1.0f);
            g.setColour (juce::Colours::black.withAlpha (enabled ? 0.18f : 0.07f));
            g.drawLine (key.getX() + corner, key.getBottom() - 0.8f, key.getRight() - corner, key.getBottom() - 0.8f, 1.2f);
        }
    }

    // Stroked after the clip has ended, because half of the line's width lies outside the shape
    // and would be cut off.
    g.setColour (rim.withMultipliedAlpha (enabled ? 1.0f : 0.4f));
    g.strokePath (shape, juce::PathStrokeType (0.8f));
}

void drawInsetPanel (juce::Graphics& g, juce::Rectangle<float> area, const juce::String& title, float textInset)
{
    constexpr float corner = 5.0f;
    const auto shape = makeRoundedShape (area, corner);

    {
        const juce::Graphics::ScopedSaveState state (g);
        // Keeps the shadow to a band that reaches 3 pixels into the panel. The fill below is
        // translucent and would let a shadow under the middle show through.
        g.excludeClipRegion (area.reduced (3.0f).toNearestInt());
        drawPathShadow (g, shape, { juce::Colours::black.withAlpha (0.6f), 6, { 1, 3 } });
    }

    {
        const juce::Graphics::ScopedSaveState state (g);
        g.reduceClipRegion (shape);
        // Only tints what is behind the panel, from a little lighter at the top to a little darker
        // at the bottom, so the caller's background stays visible.
        g.setGradientFill (downwards (
            juce::Colours::white.withAlpha (0.06f), area.getY(), juce::Colours::black.withAlpha (0.12f), area.getBottom()));
        g.fillRect (area);

        const float left = area.getX() + corner, right = area.getRight() - corner;
        g.setColour (juce::Colours::white.withAlpha (0.14f));
        g.drawLine (left, area.getY() + 0.7f, right, area.getY() + 0.7f, 1.0f);
        g.setColour (juce::Colours::white.withAlpha (0.06f));
        g.drawLine (area.getX() + 0.7f, area.getY() + corner, area.getX() + 0.7f, area.getBottom() - corner, 1.0f);
        g.setColour (juce::Colours::black.withAlpha (0.45f));
        g.drawLine (left, area.getBottom() - 0.7f, right, area.getBottom() - 0.7f, 1.2f);
    }

    g.setColour (juce::Colours::black.withAlpha (0.55f));
    g.strokePath (shape, juce::PathStrokeType (0.8f));

    constexpr float titleHeight = 22.0f;
    auto text = area.reduced (textInset);
    // A panel too low for the full title row gets a shorter one, which keeps the text inside its
    // inset.
    text.setHeight (juce::jmin (titleHeight, text.getHeight()));
    g.setFont (juce::FontOptions (11.5f, juce::Font::bold));
    // A faint copy half a pixel lower goes first and serves as the glow of the bright title drawn
    // over it.
    g.setColour (screenGlow.withAlpha (0.35f));
    g.drawText (title, text.translated (0.0f, 0.5f), juce::Justification::topLeft);
    g.setColour (juce::Colour (0xff8fe0ff).withAlpha (0.95f));
    g.drawText (title, text, juce::Justification::topLeft);
}

//==============================================================================
void drawGlowText (juce::Graphics& g,
                   juce::Rectangle<float> area,
                   const juce::String& text,
                   const juce::Font& font,
                   juce::Colour litColour,
                   juce::Colour normalColour,
                   bool pressed,
                   bool lit)
{
    const auto draw = [&] (float x, float y, juce::Colour colour) {
        g.setColour (colour);
        g.drawText (text, area.translated (x, y), juce::Justification::centred, false);
    };

    constexpr float spread = 0.6f;
    // Text on a raised key sits 0.4 pixels above the centre and on a pressed one 0.6 below, so it
    // travels one whole pixel with the key.
    const float sink = pressed ? 0.6f : -0.4f;
    g.setFont (font);

    if (lit)
    {
        // Four faint copies, shifted by 0.6 pixels to each side, blur into a halo without a real
        // blur. They must precede the sharp text, which would otherwise be veiled by them.
        const auto glow = litColour.withAlpha ((juce::uint8) 0x59);
        draw (-spread, sink, glow);
        draw (spread, sink, glow);
        draw (0.0f, sink - spread, glow);
        draw (0.0f, sink + spread, glow);
    }

    draw (0.0f, sink, lit ? litColour.interpolatedWith (juce::Colours::white, 0.45f) : normalColour);
}

void drawKeyLamp (juce::Graphics& g, juce::Rectangle<float> key, juce::Colour colour)
{
    // The margin follows the shorter side: a key of 30 by 20 loses 6 pixels all round and gets a
    // lamp of 18 by 8.
    const auto lamp = key.reduced (0.3f * juce::jmin (key.getWidth(), key.getHeight()));
    g.setColour (colour.withMultipliedAlpha (0.4f));
    g.fillRoundedRectangle (lamp.expanded (1.0f), 2.0f);
    g.setColour (colour.brighter (0.3f));
    g.fillRoundedRectangle (lamp, 1.0f);
}

//==============================================================================
float getMeterPosition (float level)
{
    constexpr float floorDecibels = -60.0f;
    // A gain of 0 counts as -120 dB instead of minus infinity, and the limits turn that into 0. A
    // gain of 0.1 is -20 dB, which gives 40 / 60, or about 0.67; gains above 1 stay at 1.
    return juce::jlimit (0.0f, 1.0f, (juce::Decibels::gainToDecibels (level, -120.0f) - floorDecibels) / -floorDecibels);
}

void drawLevelMeter (juce::Graphics& g, juce::Rectangle<float> bounds, float level, bool horizontal, bool highlighted)
{
    constexpr float smallestPosition = 0.001f;
    drawMeterHousing (g, bounds.expanded (1.0f), horizontal, highlighted);

    const float position = getMeterPosition (level);

    // The housing is painted by now, so a silent meter still shows as an empty slot.
    if (! (position > smallestPosition))
        return;

    // The upright bar keeps its bottom and moves its top: at 0.25 in bounds 100 high, it starts 75
    // pixels down.
    const auto filled = horizontal ? bounds.withWidth (bounds.getWidth() * position)
                                   : bounds.withTop (bounds.getBottom() - bounds.getHeight() * position);
    const juce::Rectangle<float> bar (filled.getX() + 0.5f,
                                      filled.getY() + 0.5f,
                                      juce::jmax (0.0f, filled.getWidth() - 1.0f),
                                      juce::jmax (0.0f, filled.getHeight() - 1.0f));

    // A filled length of 1 pixel or less has nothing left after the half pixel taken off each end,
    // so neither bar nor glow is drawn.
    if (bar.isEmpty())
        return;

    // Spans the whole meter and not just the bar, so each colour keeps its place and a low level
    // stays green. The glow takes the colour at the bar's tip.
    const auto gradient = makeMeterGradient (bounds, horizontal);
    drawMeterGlow (g, bar, gradient.getColourAtPosition (position));
    fillWithGradient (g, makeRoundedShape (bar, 1.5f), gradient);

    g.setColour (juce::Colours::white.withAlpha (0.3f));

    if (horizontal)
        g.drawLine (bar.getX() + 1.0f, bar.getY() + 1.0f, bar.getRight() - 1.0f, bar.getY() + 1.0f, 0.6f);
    else
        g.drawLine (bar.getX() + 1.0f, bar.getY() + 1.0f, bar.getX() + 1.0f, bar.getBottom() - 1.0f, 0.6f);
}

//==============================================================================
juce::Colour interpolateColourHSB (juce::Colour a, juce::Colour b, float proportion)
{
    const auto blend = [proportion] (float from, float to) { return from + proportion * (to - from); };

    // The shorter way round the circle of hues.
    float hueA = a.getHue();
    const float hueB = b.getHue();

    // Hues run from 0 to 1 and meet at red. From 0.9 to 0.1 the start becomes -0.1, so halfway
    // lies at 0 and not at 0.5, on the far side of the circle.
    if (hueB - hueA > 0.5f)
        hueA += 1.0f;
    else if (hueB - hueA < -0.5f)
        hueA -= 1.0f;

    // The shifted hue can leave the range from 0 to 1, and dropping the whole part brings it back:
    // -0.05 becomes 1.95 and then 0.95.
    const float hue = blend (hueA, hueB) + 2.0f;
    return juce::Colour::fromHSV (hue - std::floor (hue),
                                  blend (a.getSaturation(), b.getSaturation()),
                                  blend (a.getBrightness(), b.getBrightness()),
                                  1.0f);
}

} // namespace halcyne
