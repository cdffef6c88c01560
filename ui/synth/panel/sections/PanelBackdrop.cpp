// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/synth/panel/sections/PanelBackdrop.h"

#include "resources/Pictures.h"
#include "theme/DrawingBasics.h"
#include "ui/synth/panel/display/ScreenGlass.h"

namespace halcyne
{

namespace
{
using Area = juce::Rectangle<float>;
using Gradient = juce::ColourGradient;

// Draws everything on the panel that does not move, once for a pixel size, and copies the
// resulting image at each paint. paint() looks for the image in its own member, then in
// juce::ImageCache, and calls render() when neither has it. render() scales its graphics context,
// so the fixed numbers in the drawing functions are design units, whatever the size on screen. The
// sections are painted in layers over the picture: inner shadows, edges, recessed panels,
// dividers, then the display housing. The order matters, as later layers cover parts of earlier
// ones.
juce::Path makeOutline (Area area, float corner)
{
    juce::Path outline;
    outline.addRoundedRectangle (area, corner);
    return outline;
}

void drawRule (juce::Graphics& g, juce::Colour colour, Area across, float inset, float y, float thickness)
{
    g.setColour (colour);
    g.drawLine (across.getX() + inset, y, across.getRight() - inset, y, thickness);
}

/** Ring by ring, as blurring such large shapes would take longer than all the rest of the panel. */
void drawOuterShadow (juce::Graphics& g, Area area, float corner)
{
    constexpr float reach = 6.0f;

    // Twelve rings at -5.5, -4.5 and so on up to 5.5 from the outline. Each is one unit wide and
    // one unit from the next, so they meet without gaps.
    for (float distance = 0.5f - reach; distance < reach; distance += 1.0f)
    {
        // The argument falls from about 0.96 at the innermost ring through 0.5 at the outline to
        // about 0.04 at the outermost, so the shadow fades outwards.
        g.setColour (blackAt (0.6f * synthMath::raisedCosine (0.5f - 0.5f * distance / reach)));
        // The shift puts the light at the upper left. The corner needs its lower limit because a
        // corner of 5 would become -0.5 at the innermost ring.
        g.drawRoundedRectangle (area.translated (1.0f, 3.0f).expanded (distance), juce::jmax (1.0f, corner + distance), 1.0f);
    }
}

void drawInnerShadow (juce::Graphics& g, Area area)
{
    const auto top = area.withHeight (14.0f), left = area.withWidth (10.0f);
    g.setGradientFill (Gradient::vertical (blackAt (0.65f), blackAt (0.0f), top));
    g.fillRect (top);
    g.setGradientFill (Gradient::horizontal (blackAt (0.45f), blackAt (0.0f), left));
    g.fillRect (left);
    drawRule (g, whiteAt (0.08f), area, 2.0f, area.getBottom() - 1.5f, 1.0f);
}

void drawEdges (juce::Graphics& g)
{
    constexpr struct
    {
        float left, top, right, bottom;
        juce::uint32 colour;
    } edges[] { { 0, 0, 1111, 0, 0xff838d96 },
                { 0, 0, 0, 218, 0xff6b7d91 },
                { 0, 218, 88, 218, 0xff61737f },
                { 88, 218, 88, 590, 0xff6a7c90 },
                { 453, 0, 453, 590, 0xff8aa7b6 },
                { 453, 315, 1111, 315, 0xffa3a4a9 },
                { 88, 590, 453, 590, 0xff66788c },
                { 1112, 590, 1573, 590, 0xff4f6377 },
                { 1112, 350, 1112, 590, 0xff7b9baa },
                { 1573, 350, 1573, 590, 0xff5b7085 } };

    for (const auto& edge : edges)
    {
        g.setColour (juce::Colour (edge.colour));
        // The ends are inclusive: adding 1 turns the first entry, which has no height, into a bar
        // of 1112 by 1. Without it, these rectangles would be empty.
        g.fillRect (Area::leftTopRightBottom (edge.left, edge.top, edge.right + 1.0f, edge.bottom + 1.0f));
    }
}

void drawRecessedPanel (juce::Graphics& g, Area area)
{
    const auto outline = makeOutline (area, 5.0f);

    {
        // The panel's own fill is almost transparent, so rings inside the outline would show
        // through it. The middle is therefore cut out of the clip region, leaving a margin of 3
        // units, and the saved state brings the full region back before the fill.
        const juce::Graphics::ScopedSaveState state (g);
        g.excludeClipRegion (area.reduced (3.0f).toNearestInt());
        drawOuterShadow (g, area, 5.0f);
    }

    g.setGradientFill (Gradient::vertical (whiteAt (0.05f), blackAt (0.1f), area));
    g.fillPath (outline);
    drawRule (g, whiteAt (0.14f), area, 5.0f, area.getY() + 0.7f, 1.0f);
    g.setColour (whiteAt (0.06f));
    g.drawLine (area.getX() + 0.7f, area.getY() + 5.0f, area.getX() + 0.7f, area.getBottom() - 5.0f, 1.0f);
    drawRule (g, blackAt (0.45f), area, 5.0f, area.getBottom() - 0.7f, 1.2f);
    g.setColour (blackAt (0.55f));
    g.strokePath (outline, juce::PathStrokeType (0.8f));
}

void drawDividers (juce::Graphics& g)
{
    const juce::Line<float> dividers[] { { 225.5f, 14, 225.5f, 203 },
                                         { 103, 401.5f, 436, 401.5f },
                                         { 672.5f, 14, 672.5f, 61 },
                                         { 672.5f, 125, 672.5f, 221 },
                                         { 672.5f, 275, 672.5f, 300 },
                                         { 890.5f, 14, 890.5f, 300 },
                                         { 782.5f, 331, 782.5f, 365 },
                                         { 782.5f, 408, 782.5f, 475 },
                                         { 782.5f, 560, 782.5f, 576 } };

    for (const auto& line : dividers)
    {
        // A wide translucent stroke makes the glow, and the thin opaque one goes on top of it. The
        // coordinates end in .5 so that the thin line covers one whole unit: 225.5 gives 225 to
        // 226.
        g.setColour (juce::Colour (0x2932b8ff));
        g.drawLine (line, 4.0f);
        g.setColour (juce::Colour (0xff1c6797));
        g.drawLine (line, 1.0f);
    }

    g.setColour (juce::Colour (0xff285279));

    for (const float behindFaders : { 289.0f, 304.0f, 319.0f, 334.0f, 471.0f, 486.0f, 501.0f, 516.0f })
        g.fillRect (103.0f, behindFaders, 268.0f, 1.0f);
}

void drawDisplayHousing (juce::Graphics& g, Area screen)
{
    const Area housing (1115.0f, 3.0f, 456.0f, 337.0f);
    const auto outline = makeOutline (housing, 6.0f);

    // No clipping is needed here, unlike in drawRecessedPanel(): the gradient that follows is
    // opaque and hides the rings inside the outline.
    drawOuterShadow (g, housing, 6.0f);
    g.setGradientFill ({ juce::Colour (0xff3a4150), housing.getTopLeft(), juce::Colour (0xff0e1015), housing.getBottomRight(), false });
    g.fillPath (outline);
    drawRule (g, whiteAt (0.12f), housing, 6.0f, housing.getY() + 0.7f, 1.0f);
    g.setColour (blackAt (0.7f));
    g.strokePath (outline, juce::PathStrokeType (0.8f));

    paintScreen (g, screen);
    drawRule (g, whiteAt (0.12f), screen, 3.0f, screen.getBottom() + 0.6f, 0.8f);
}

void paintSectionDecorations (juce::Graphics& g, Area displayBox)
{
    for (const auto& area : { Area (0, 218, 88, 373), Area (1113, 344, 461, 247) })
        drawInnerShadow (g, area);

    // After the inner shadows, which begin on the same lines, such as the one at y = 218, and
    // would darken the edges if drawn later.
    drawEdges (g);

    for (const auto& area : { Area (8, 6, 436, 205), Area (95, 218, 349, 366), Area (462, 6, 640, 302), Area (462, 323, 641, 261) })
        drawRecessedPanel (g, area);

    drawDividers (g);
    drawDisplayHousing (g, displayBox);
}
} // namespace

// A layout without a region for the wave display gets a fixed box that lies within the housing
// drawn by drawDisplayHousing().
PanelBackdrop::PanelBackdrop (const SynthPanelLayout& layout) : displayBox (layout.waveDisplayRegion.value_or (Area (1120, 6, 447, 302))) {}

void PanelBackdrop::paint (juce::Graphics& g, juce::Rectangle<int> panelBounds)
{
    // The size in physical pixels: bounds of 400 by 200 at a scale factor of 2 give 800 by 400.
    // Dropping the origin lets a panel that merely moves keep its image.
    const auto pixels = (panelBounds.toFloat() * g.getInternalContext().getPhysicalPixelScaleFactor()).toNearestInt().withZeroOrigin();

    if (pixels.isEmpty())
        return;

    // An image that is still null has empty bounds, which differ from the size checked above, so
    // the first paint comes in here as well.
    if (backgroundCache.getBounds() != pixels)
    {
        // The display box is part of the key because two panels of equal size whose layouts put
        // the screen elsewhere must not share an image.
        const auto key = ("synth panel " + pixels.toString() + " " + displayBox.toString()).hashCode64();
        backgroundCache = juce::ImageCache::getFromHashCode (key);

        if (backgroundCache.isNull())
        {
            backgroundCache = render (pixels.getWidth(), pixels.getHeight());
            juce::ImageCache::addImageToCache (backgroundCache, key);
        }
    }

    // drawImage() uses the opacity of the current colour, so whatever was set before would
    // otherwise make the backdrop translucent.
    g.setOpacity (1.0f);
    g.drawImage (backgroundCache, panelBounds.toFloat());
}

juce::Image PanelBackdrop::render (int width, int height) const
{
    const Area design (synthPanel::designWidth, synthPanel::designHeight);
    const auto file = resources::find (resources::pictures::synthPanel);

    juce::Image image (juce::Image::RGB, width, height, true);
    juce::Graphics g (image);
    // Width and height are scaled separately, so the design fills the image even if the
    // proportions differ.
    g.addTransform (juce::AffineTransform::scale ((float) width / design.getWidth(), (float) height / design.getHeight()));
    g.drawImage (juce::ImageCache::getFromMemory (file.data, (int) file.size), design);
    paintSectionDecorations (g, displayBox);

    // With the even-odd rule, the area inside both shapes counts twice and stays unpainted, which
    // leaves the four slivers outside the rounded corners. They need a colour of their own, as an
    // RGB image cannot be transparent there.
    auto corners = makeOutline (design, 6.0f);
    corners.addRectangle (design);
    corners.setUsingNonZeroWinding (false);
    g.setColour (juce::Colour (0xff0d0f14));
    g.fillPath (corners);
    return image;
}

} // namespace halcyne
