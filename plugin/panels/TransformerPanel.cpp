// SPDX-License-Identifier: AGPL-3.0-or-later
#include "plugin/panels/TransformerPanel.h"

#include "resources/Pictures.h"
#include "theme/ControlStyles.h"
#include "theme/DesignSystem.h"
#include "theme/PicturePixels.h"

namespace halcyne
{

// Paints the card behind an engine's controls, tints the labels and reports drags of the header
// strip. loadBackdrop() fetches the picture once; paintBackdrop() draws it from a copy made for
// the screen's scale, which renderBackdrop() discards. The label tint feeds the card, the title
// and the labels alike. A header drag runs from mouseDown() to mouseUp() under one flag, and the
// owner does the actual moving through the callbacks.
TransformerPanel::TransformerPanel() = default;
TransformerPanel::~TransformerPanel() = default;

//==============================================================================
void TransformerPanel::loadBackdrop (const AudioTransformer& engine)
{
    // Without a picture the source stays invalid, and paintBackdrop() then draws nothing.
    if (engine.getBackdropImageData() == nullptr || engine.getBackdropImageSize() < 1)
        return;

    backdropSource = juce::ImageCache::getFromMemory (engine.getBackdropImageData(), engine.getBackdropImageSize());
    backdropOpacity = resources::pictures::getShownOpacity (engine.getBackdropOpacity());
    backdropOffsetX = engine.getBackdropOffsetX();
    backdropOffsetY = engine.getBackdropOffsetY();
    backdropScale = engine.getBackdropScale();
}

void TransformerPanel::renderBackdrop()
{
    // Only drops the copy; the next paint makes one in the new size. paintBackdrop() compares just
    // the scale, so without this a resized panel would keep a copy of the old size.
    backdropImage = {};
}

juce::Image TransformerPanel::makeBackdropImage (float scale) const
{
    constexpr float cornerSize = 8.0f;
    // Rounds up so that the copy covers the whole panel: 101 units at a scale of 1.5 give 152
    // pixels. At least 1, because an image can't be empty.
    const auto toPixels = [scale] (int length) { return juce::jmax (1, (int) std::ceil ((float) length * scale)); };
    juce::Image image (juce::Image::ARGB, toPixels (getWidth()), toPixels (getHeight()), true, juce::SoftwareImageType());
    juce::Graphics g (image);
    // From here on everything is drawn in the panel's units, though the image is measured in
    // pixels.
    g.addTransform (juce::AffineTransform::scale (scale));

    juce::Path outline;
    outline.addRoundedRectangle (0.0f,
                                 0.0f,
                                 (float) getWidth(),
                                 (float) getHeight(),
                                 juce::jmin (cornerSize, (float) getWidth() * 0.5f),
                                 juce::jmin (cornerSize, (float) getHeight() * 0.5f));
    g.reduceClipRegion (outline);

    const juce::Rectangle<int> area ((int) backdropOffsetX,
                                     (int) backdropOffsetY,
                                     (int) ((float) backdropSource.getWidth() * backdropScale),
                                     (int) ((float) backdropSource.getHeight() * backdropScale));
    g.setOpacity (backdropOpacity);
    // The width is handed over in pixels: an area 200 units wide needs 400 at a scale of 2. The
    // opacity set above becomes part of the copy.
    g.drawImage (halveDownTo (backdropSource, toPixels (area.getWidth())), area.toFloat());
    return image;
}

void TransformerPanel::paintBackdrop (juce::Graphics& g) const
{
    if (! backdropSource.isValid() || getLocalBounds().isEmpty() || g.getClipBounds().isEmpty())
        return;

    const float scale = g.getInternalContext().getPhysicalPixelScaleFactor();

    // The scale changes when the window moves to a screen of another density, and a copy for the
    // old one would look blurred or jagged.
    if (! backdropImage.isValid() || ! juce::approximatelyEqual (scale, backdropImageScale))
    {
        backdropImage = makeBackdropImage (scale);
        backdropImageScale = scale;
    }

    // The copy already holds the backdrop's opacity; any other value here would fade it twice.
    g.setOpacity (1.0f);
    // Undoes the enlargement, so that a copy of 400 pixels at a scale of 2 covers 200 units again,
    // one image pixel to one of the screen.
    g.drawImageTransformed (backdropImage,
                            juce::AffineTransform::scale (1.0f / scale).translated (getOffsetToPixel (*this, {}, scale)));
}

void TransformerPanel::paintCard (juce::Graphics& g, DesignSystem& theme, const Card& card) const
{
    constexpr float cornerSize = 8.0f;
    const auto body = getLocalBounds().toFloat().reduced (card.margin);

    // The tint is translucent, so it needs a white ground or whatever lies behind the panel would
    // show through.
    g.setColour (juce::Colours::white);
    g.fillRoundedRectangle (body, cornerSize);

    // With the default tints and a label tint of 0.5 this is 0.15 + 0.4 * 0.5 = 0.35.
    const float tint = juce::jlimit (0.0f, 1.0f, card.idleTint + card.hoverTint * labelTint);
    const auto startColour = card.accent.withAlpha (tint), endColour = card.accentEnd.withAlpha (tint);

    // A transparent end colour, the default, means a single tint. The card's own colour is asked,
    // since endColour has had its alpha replaced.
    if (card.accentEnd.isTransparent())
        g.setColour (startColour);
    else
        g.setGradientFill ({ startColour, body.getTopLeft(), endColour, body.getBottomRight(), false });

    g.fillRoundedRectangle (body, cornerSize);
    paintBackdrop (g);

    g.setColour (theme.getPaletteColour (DesignSystem::outline));
    // Without a margin the body touches the panel's edge, where half of the line's width would be
    // cut off. Half a unit inwards keeps it whole.
    g.drawRoundedRectangle (card.margin > 0.0f ? body : body.reduced (0.5f), cornerSize, 1.0f);

    paintTitle (g, theme, card);
}

void TransformerPanel::paintTitle (juce::Graphics& g, DesignSystem& theme, const Card& card) const
{
    constexpr int margin = 4, dragHandleWidth = 18;
    auto area = getLocalBounds().removeFromTop (headerHeight).reduced (margin, 0);

    // The same condition as in paintOverChildren(), so the title makes room just when the dots are
    // there.
    if (canBeDragged())
        area.removeFromLeft (dragHandleWidth);

    // The title follows the labels only in panels that recolour them; elsewhere it would brighten
    // alone.
    const float brightening = labelRecolouring && card.titleBrightens ? labelTint : 0.0f;
    const auto dark = theme.getPaletteColour (DesignSystem::titleText);

    constexpr int mostLines = 2; // the handle leaves a narrow panel little room
    juce::GlyphArrangement title;
    title.addFittedText (theme.getMediumFont14(), card.title, (float) area.getX(), (float) area.getY(), //
                         (float) area.getWidth(), (float) area.getHeight(), card.titlePlace, mostLines);

    drawTextShadow (g, title, area.expanded (margin / 2, 0), brightening);
    g.setColour ((card.titleInAccent ? card.accent : dark).interpolatedWith (juce::Colours::white, brightening));
    title.draw (g);
}

//==============================================================================
void TransformerPanel::setLabelTint (float newTint)
{
    constexpr float smallestStep = 0.0001f;
    newTint = juce::jlimit (0.0f, 1.0f, newTint);

    // Measured from the tint last applied, so steps too small to count on their own still add up.
    // The recolouring walks through all the children and is worth sparing.
    if (std::abs (newTint - labelTint) >= smallestStep)
    {
        // Has to be stored first, because recolourLabels() takes the tint from here.
        labelTint = newTint;
        recolourLabels();
        repaint();
    }
}

void TransformerPanel::recolourLabels()
{
    if (labelRecolouring)
        recolourLabelsIn (*this);
}

void TransformerPanel::recolourLabelsIn (juce::Component& parent) const
{
    static const juce::Identifier originalColour ("ds_origTextColour");

    for (auto* child : parent.getChildren())
    {
        if (auto* label = dynamic_cast<juce::Label*> (child))
        {
            auto& properties = label->getProperties();

            // Noted on the first pass only. Later the label holds a mixed colour, and mixing from
            // that would drift to white and never find the way back at a tint of 0. A colour given
            // to the label after this pass is therefore overwritten by the next one.
            if (! properties.contains (originalColour))
                properties.set (originalColour, label->findColour (juce::Label::textColourId).toString());

            const auto original = juce::Colour::fromString (properties[originalColour].toString());
            label->setColour (juce::Label::textColourId, original.interpolatedWith (juce::Colours::white, labelTint));
            setLabelShadow (*label, labelTint);
        }

        // The text of a box stands on a ground of its own, which stays light.
        if (dynamic_cast<juce::ComboBox*> (child) == nullptr)
            recolourLabelsIn (*child);
    }
}

//==============================================================================
void TransformerPanel::setHeaderHovered (bool isHovered)
{
    // The mouse reports every move, but the cursor and the strip need attention only when the
    // state flips.
    if (std::exchange (headerHovered, isHovered) == isHovered)
        return;

    setMouseCursor (isHovered ? juce::MouseCursor::DraggingHandCursor : juce::MouseCursor::NormalCursor);
    repaint (0, 0, getWidth(), headerHeight);
}

void TransformerPanel::mouseMove (const juce::MouseEvent& event)
{
    setHeaderHovered (event.y < headerHeight && canBeDragged());
}

void TransformerPanel::mouseExit (const juce::MouseEvent&)
{
    setHeaderHovered (false);
}

void TransformerPanel::mouseDown (const juce::MouseEvent& event)
{
    if (event.y >= headerHeight || ! canBeDragged() || event.mods.isRightButtonDown())
        return;

    // mouseDrag() and mouseUp() go by this flag and don't ask again where the mouse is, so a drag
    // may leave the strip and still gets its end.
    headerDragging = true;

    if (onHeaderDragStart != nullptr)
        onHeaderDragStart (slotIndex, event);
}

void TransformerPanel::mouseDrag (const juce::MouseEvent& event)
{
    if (headerDragging && onHeaderDrag != nullptr)
        onHeaderDrag (slotIndex, event);
}

void TransformerPanel::mouseUp (const juce::MouseEvent&)
{
    // The flag is lowered even when nobody listens, and before the callback runs.
    if (std::exchange (headerDragging, false) && onHeaderDragEnd != nullptr)
        onHeaderDragEnd (slotIndex);
}

/** Two columns of three dots: the sign of something to take hold of. */
void TransformerPanel::paintOverChildren (juce::Graphics& g)
{
    if (! canBeDragged())
        return;

    constexpr float dotSize = 1.8f, spacing = 3.6f;
    const juce::Point<float> firstDot (7.0f, 7.0f);
    g.setColour (headerColour.withAlpha (headerHovered ? 1.0f : 0.7f));

    // The columns start at 7 and 10.6, the rows at 7, 10.6 and 14.2; the last dot ends at 16,
    // inside the strip's 22.
    for (int column = 0; column < 2; ++column)
        for (int row = 0; row < 3; ++row)
            g.fillEllipse (firstDot.x + spacing * (float) column, firstDot.y + spacing * (float) row, dotSize, dotSize);
}

} // namespace halcyne
