// SPDX-License-Identifier: AGPL-3.0-or-later
#include "theme/ControlStyles.h"
#include "theme/DesignSystem.h"
#include "theme/IconOrb.h"

namespace halcyne
{

namespace
{
// Gives alert windows their themed look in two stages. styleAlertWindow() works once on a finished
// alert: it colours and resizes the buttons, styles the text fields, lets the framework lay
// everything out again and then lines the buttons up at the right. At each paint, drawAlertBox()
// builds the picture from the back to the front: textured frame, header band, icon, title and
// message. The two stages share the measures below, so the painted message ends above the controls
// that the layout has placed.
constexpr int headerHeight = 40;
constexpr int messageTop = 54;
constexpr int messageLineHeight = 17;
constexpr int sideMargin = 18;
constexpr int buttonHeight = 26;

const juce::Colour messageColour { 0xffc4cad3 };
const juce::Colour lightBlue { 0xff32b8ff };
const juce::Colour warningOrange { 0xffff9a2e };

/** Fills the window with one part of the picture, mirrored at every second tile so that no seam shows. */
void drawTexture (juce::Graphics& g, const juce::Image& backdrop, int width, int height)
{
    // The clip is cut to the picture's own bounds, so the tile may be smaller than asked for, or
    // empty when the picture is null.
    const auto tile = backdrop.getClippedImage ({ 464, 330, 640, 250 });
    const auto tileWidth = tile.getWidth();
    const auto tileHeight = tile.getHeight();

    // An empty tile would never advance the loops below, and they would not end.
    if (tileWidth <= 0 || tileHeight <= 0)
        return;

    for (int row = 0; row * tileHeight < height; ++row)
    {
        for (int column = 0; column * tileWidth < width; ++column)
        {
            const auto mirroredX = column % 2 != 0;
            const auto mirroredY = row % 2 != 0;

            // A negative scale flips the tile to the far side of the origin, so a mirrored tile is
            // moved one tile further. With a tile 640 wide, column 1 is flipped to -640..0 and
            // then moved by 1280, which puts it at 640..1280.
            g.drawImageTransformed (tile,
                                    juce::AffineTransform::scale (mirroredX ? -1.0f : 1.0f, mirroredY ? -1.0f : 1.0f)
                                        .translated ((float) ((column + (mirroredX ? 1 : 0)) * tileWidth),
                                                     (float) ((row + (mirroredY ? 1 : 0)) * tileHeight)));
        }
    }
}

void drawHeaderBand (juce::Graphics& g, float width)
{
    const juce::Rectangle band (width, (float) headerHeight);

    g.setColour (juce::Colours::black.withAlpha ((juce::uint8) 71));
    g.fillRect (band);
    g.setGradientFill (juce::ColourGradient::vertical (
        juce::Colours::black.withAlpha ((juce::uint8) 128), 0.0f, juce::Colours::transparentBlack, 8.0f));
    g.fillRect (band);

    // Three bars centred on the header's lower edge, from wide and faint to thin and bright, add
    // up to a glowing line. At a header height of 40 they cover 37.5..42.5, 38.5..41.5 and
    // 39.5..40.5.
    for (const auto& [alpha, thickness] : { std::pair (31, 5.0f), std::pair (64, 3.0f), std::pair (230, 1.0f) })
    {
        g.setColour (lightBlue.withAlpha ((juce::uint8) alpha));
        g.fillRect (10.0f, (float) headerHeight - thickness * 0.5f, width - 20.0f, thickness);
    }
}

void drawFrame (juce::Graphics& g, const juce::Image& backdrop, int width, int height)
{
    const auto w = (float) width;
    const auto h = (float) height;

    juce::Path frame;
    // The inset of half a pixel puts the one pixel wide outline wholly inside the window.
    frame.addRoundedRectangle (0.5f, 0.5f, juce::jmax (0.0f, w - 1.0f), juce::jmax (0.0f, h - 1.0f), 6.0f);

    {
        // The clip to the round corners ends with this block. The outline is stroked after it, as
        // the clip would cut off its outer half.
        const juce::Graphics::ScopedSaveState state (g);
        g.reduceClipRegion (frame);
        // This colour is what remains to be seen when there is no texture to draw.
        g.fillAll (juce::Colour (0xff1d2442));
        drawTexture (g, backdrop, width, height);

        g.setGradientFill (juce::ColourGradient::vertical (
            juce::Colours::white.withAlpha ((juce::uint8) 13), 0.0f, juce::Colours::black.withAlpha ((juce::uint8) 26), h));
        g.fillRect (0, 0, width, height);

        drawHeaderBand (g, w);

        g.setColour (juce::Colours::white.withAlpha ((juce::uint8) 36));
        g.drawLine (6.0f, 1.2f, w - 6.0f, 1.2f, 1.0f);
    }

    g.setColour (juce::Colours::black.withAlpha ((juce::uint8) 178));
    g.strokePath (frame, juce::PathStrokeType (1.0f));
}

/** The framework keeps the message only as a part of the window's description. */
juce::String getMessage (const juce::AlertWindow& window)
{
    const auto description = window.getDescription();
    // A window named "Save" with the description "Save. Keep it?" gives "Keep it?". A description
    // that does not begin this way gives an empty string, and no message is painted.
    const auto prefix = window.getName() + ". ";
    return description.startsWith (prefix) ? description.substring (prefix.length()).trim() : juce::String();
}

/** Where the message has to end so that it stays clear of fields, which may have a caption above them, and buttons. */
int getMessageBottom (const juce::AlertWindow& window)
{
    auto bottom = window.getHeight() - 8;

    for (auto* child : window.getChildren())
    {
        if (! child->isVisible() || dynamic_cast<juce::Label*> (child) != nullptr)
            continue;

        // The highest control decides. In a window 200 high the start is 192; a button at 150
        // allows 144 and a text field at 120 allows 98, so the message ends at 98.
        const auto gap = dynamic_cast<juce::TextEditor*> (child) != nullptr ? 22 : 6;
        bottom = juce::jmin (bottom, child->getY() - gap);
    }

    return bottom;
}

bool losesData (const juce::String& buttonText)
{
    // The comparison is exact and in capitals, so the text has to be converted before it is passed
    // in.
    return juce::StringArray ({ "DISCARD", "DISCARD AND CONTINUE", "DELETE", "OVERWRITE", "REPLACE" }).contains (buttonText);
}

void styleAlertButton (juce::TextButton& button, juce::Colour primary)
{
    // This comes first, because both the test for lost data and the fitted width depend on the
    // final text.
    button.setButtonText (button.getButtonText().toUpperCase());

    // The order matters: a button that loses data is orange whatever its result. The command ID of
    // an alert's button is its result, so 0 marks the ones that merely close or cancel.
    if (losesData (button.getButtonText()))
        setDarkKeyStyle (button, juce::Colour (0xffff8c2e), juce::Colour (0xffffb070));
    else if (button.getCommandID() == 0)
        setDarkKeyStyle (button, lightBlue, juce::Colour (0xffd0d6de));
    else
        setDarkKeyStyle (button, primary, primary.brighter (0.35f));

    button.changeWidthToFitText (buttonHeight);
    button.setSize (button.getWidth() + 12, buttonHeight);
}

/** Moves two or more buttons to the window's right edge, in the order in which they stand. */
void alignButtons (std::vector<juce::TextButton*> buttons, int windowWidth)
{
    // A single button stays where the framework's layout has put it.
    if (buttons.size() < 2)
        return;

    // The rightmost button comes first, since the places are given out from the right edge
    // inwards.
    std::sort (buttons.begin(), buttons.end(), [] (auto* a, auto* b) { return a->getX() > b->getX(); });

    auto right = windowWidth - 16;

    for (auto* button : buttons)
    {
        // In a window 400 wide, a right button of 80 goes to x = 304. The next one then has to end
        // at 296, so with a width of 100 it goes to 196.
        button->setTopLeftPosition (right - button->getWidth(), button->getY());
        right = button->getX() - 8;
    }
}
} // namespace

//==============================================================================
int DesignSystem::getAlertWindowButtonHeight() { return buttonHeight; }
juce::Font DesignSystem::getAlertWindowTitleFont() { return getMediumFont (15.0f); }
juce::Font DesignSystem::getAlertWindowMessageFont() { return getRegularFont (14.0f); }
juce::Font DesignSystem::getAlertWindowFont() { return getRegularFont (13.0f); }

// The framework's text area and layout are ignored; the message is taken from the window's
// description and fitted here.
void DesignSystem::drawAlertBox (juce::Graphics& g, juce::AlertWindow& window, const juce::Rectangle<int>&, juce::TextLayout&)
{
    const auto width = window.getWidth();

    // An opaque window has to paint what its round corners leave free.
    if (window.isOpaque())
        g.fillAll (juce::Colours::black);

    drawFrame (g, alertBackdrop, width, window.getHeight());

    auto titleX = sideMargin;

    if (const auto icon = window.getAlertType(); icon != juce::MessageBoxIconType::NoIcon)
    {
        const auto isWarning = icon == juce::MessageBoxIconType::WarningIcon;
        drawIconOrb (g, 25.0f, 20.0f, 10.0f, 1.0f, isWarning ? warningOrange : lightBlue);
        titleX = 40;
    }

    g.setColour (juce::Colours::white);
    g.setFont (getAlertWindowTitleFont());
    g.drawText (window.getName().toUpperCase(),
                juce::Rectangle (titleX, 0, width - titleX - 12, headerHeight),
                juce::Justification::centredLeft);

    if (const auto message = getMessage (window); message.isNotEmpty())
    {
        // Never less than 20, so that one line is still tried when the controls sit high. A
        // message that ends at 98 gets a height of 44 and thus at most two lines of 17.
        const auto height = juce::jmax (20, getMessageBottom (window) - messageTop);

        g.setColour (messageColour);
        g.setFont (getAlertWindowMessageFont());
        g.drawFittedText (message,
                          { sideMargin, messageTop, width - 2 * sideMargin, height },
                          juce::Justification::topLeft,
                          juce::jmax (1, height / messageLineHeight),
                          1.0f);
    }
}

void DesignSystem::styleAlertWindow (juce::AlertWindow& window)
{
    window.setColour (juce::AlertWindow::textColourId, messageColour);
    // Set before the loop, because the buttons inherit this look and their widths are measured
    // with its font.
    window.setLookAndFeel (this);

    std::vector<juce::TextButton*> buttons;

    for (auto* child : window.getChildren())
    {
        if (auto* button = dynamic_cast<juce::TextButton*> (child))
        {
            styleAlertButton (*button, getPaletteColour (themeAccent));
            buttons.push_back (button);
        }
        else if (auto* editor = dynamic_cast<juce::TextEditor*> (child))
        {
            styleLcdTextEditor (*editor);
        }
    }

    window.sendLookAndFeelChange(); // lays out the buttons anew, in their new widths
    window.setDropShadowEnabled (true);
    // Has to follow the new layout, which places the buttons itself and may change the window's
    // width.
    alignButtons (std::move (buttons), window.getWidth());
}

} // namespace halcyne
