// SPDX-License-Identifier: AGPL-3.0-or-later
#include "state/browser/CategoryBackdrop.h"

#include "resources/Pictures.h"
#include "theme/DrawingBasics.h"

namespace halcyne
{

namespace
{
// Paints a light rounded panel and lays one category picture into its header and footer strips,
// mirrored in the lower one. setCategory lets only valid positions into category, which
// findPicture relies on when it indexes the table without a check.
const juce::Colour panelColour (0xffedf2f5);

juce::Image findPicture (int category)
{
    return loadPicture (resources::pictures::presetCategories[(size_t) category]);
}

/** Draws the picture across the strip, cropped to its shape, and fades it out towards one end. */
void drawStrip (juce::Graphics& g, const juce::Image& picture, juce::Rectangle<float> strip, bool upsideDown)
{
    const juce::Graphics::ScopedSaveState state (g);
    g.reduceClipRegion (strip.toNearestInt());

    if (picture.isValid())
    {
        const auto middle = picture.getBounds().toFloat().getCentre();
        // middle is half the picture's size, hence the 0.5. The larger ratio wins, so the strip is
        // covered: a 400 by 200 picture in a 300 by 60 strip gives 0.5 * max (1.5, 0.6) = 0.75, is
        // drawn 300 by 150, and the clip cuts the rest.
        const float scale = 0.5f * juce::jmax (strip.getWidth() / middle.x, strip.getHeight() / middle.y);
        g.setOpacity (0.55f);
        g.drawImageTransformed (picture,
                                juce::AffineTransform::translation (-middle)
                                    .scaled (scale, upsideDown ? -scale : scale)
                                    .translated (strip.getCentre()));
    }

    // The picture is clearest at the panel's outer edge and gone where the strip meets the middle.
    const float clear = upsideDown ? strip.getBottom() : strip.getY(), opaque = upsideDown ? strip.getY() : strip.getBottom();
    g.setGradientFill (juce::ColourGradient::vertical (panelColour.withAlpha (0.0f), clear, panelColour, opaque));
    g.fillRect (strip);
}
} // namespace

bool CategoryBackdrop::setCategory (int index)
{
    // The range is tested first, so a bad index never reaches the exchange.
    return juce::isPositiveAndBelow (index, (int) resources::pictures::presetCategories.size())
           && std::exchange (category, index) != index;
}

void CategoryBackdrop::draw (juce::Graphics& g,
                             juce::Rectangle<int> panel,
                             juce::Rectangle<int> header,
                             juce::Rectangle<int> footer) const
{
    constexpr float corner = 10.0f;
    const auto area = panel.toFloat();
    g.setColour (panelColour);
    g.fillRoundedRectangle (area, corner);

    {
        juce::Path outline;
        outline.addRoundedRectangle (area, corner);
        // Ends with this block, since half the width of the rim drawn afterwards lies outside the
        // outline.
        const juce::Graphics::ScopedSaveState state (g);
        g.reduceClipRegion (outline);

        const auto picture = findPicture (category);
        drawStrip (g, picture, header.toFloat(), false);
        drawStrip (g, picture, footer.toFloat(), true);
    }

    g.setColour (juce::Colour (0xffd0d8e0));
    g.drawRoundedRectangle (area, corner, 1.0f);
}

} // namespace halcyne
