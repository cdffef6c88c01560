// SPDX-License-Identifier: AGPL-3.0-or-later
#include "theme/DesignSystem.h"

#include "theme/ControlStyles.h"
#include "theme/HardwareDrawing.h"
#include "theme/HCSlider.h"
#include "theme/KnobDrawing.h"

namespace halcyne
{

namespace
{
// Alpha comes first in these values, so 0x80ffffff is a half transparent white. A list shorter
// than 44 would still compile and end in transparent black.
constexpr std::array<juce::uint32, 44> paletteColours {
    0xff1a1e2e, 0xffedf2f5, 0xfff5f8fa, 0xddffffff, 0xffe0e4e8, 0xff283454, 0xff000000, 0xff2a2e3e, 0xff13ad9a,
    0xffd0d8e0, 0xff2a3a4a, 0xff6a7a8a, 0xff4a5a6a, 0xffc8d4e0, 0xff8899aa, 0x80ffffff, 0xffccd0d8, 0xffd8dce0,
    0xff5588cc, 0xff55cc88, 0xff999999, 0xffe2964a, 0xffaaaaaa, 0xffcc4444, 0xffdd4444, 0xffeebb44, 0xffee6688,
    0xffffffff, 0xff888888, 0x1a000000, 0xff3a8ac0, 0xff9070c8, 0xff30a878, 0xffc08030, 0xff44bb44, 0xf0202030,
    0xff44ff44, 0xff1a3318, 0xffffcc44, 0xff33291a, 0xffff4444, 0xff331a1a, 0xff444444, 0xffdd6633
};

// The cast picks the overload that takes alpha as a byte instead of a share from 0 to 1: 140 means
// about 0.55.
juce::Colour withAlphaByte (juce::Colour colour, int alpha)
{
    return colour.withAlpha ((juce::uint8) alpha);
}

//==============================================================================
/** The looks that a button can have, as its properties choose them. */
struct KeyStyle
{
    enum class Look
    {
        flat,
        browser,
        raised,
        lcd
    };

    // The value of "ds_toggleStyle" that styleToggleButton() writes and the constructor below
    // looks for.
    static constexpr int raisedToggle = 2;

    // Built anew from the button's properties whenever its background or its text is drawn, so a
    // changed property shows at the next repaint and both agree on the look.
    KeyStyle (const juce::Button& button, juce::Colour themeAccent)
        : style ((ButtonStyle) getInt (button, "ds_buttonStyle")),
          accent (getColourProperty (button, "ds_buttonAccent", themeAccent))
    {
        const auto& properties = button.getProperties();
        const bool isDark = properties["ds_darkKey"];
        const bool isToggle = getInt (button, "ds_toggleStyle") == raisedToggle;

        // The order decides where several properties are set: a browser key stays one even if it
        // is also dark or a toggle.
        if (properties["ds_browserKey"])
            look = Look::browser;
        else if (isDark || style == ButtonStyle::raised || isToggle)
            look = Look::raised;

        if (look == Look::raised)
        {
            hasLcdText = properties["ds_lcdKey"];

            // A dark key with LCD text gets the LCD body as well. One that isn't dark keeps the
            // raised body, but hasLcdText stays set and drawButtonText() goes by that.
            if (isDark && hasLcdText)
                look = Look::lcd;

            // A key that is raised merely because it is a toggle takes the theme's accent,
            // whatever its "ds_buttonAccent" holds. Dark keys and those of the raised style keep
            // their own.
            if (! isDark && style != ButtonStyle::raised)
                accent = themeAccent;
        }
    }

    static int getInt (const juce::Button& button, const juce::Identifier& name)
    {
        // A property that was never set reads as -1, so that it can't be mistaken for
        // raisedToggle.
        return button.getProperties().getWithDefault (name, -1);
    }

    Look look = Look::flat;
    const ButtonStyle style;
    juce::Colour accent;
    bool hasLcdText = false;
};

void drawBrowserKey (juce::Graphics& g, juce::Button& button, juce::Colour accent, bool hovered, bool down)
{
    const auto area = button.getLocalBounds().toFloat();
    const bool on = button.getToggleState();
    const auto fill = on ? juce::Colours::white.interpolatedWith (accent, 0.12f) : juce::Colour (0xfff5f8fa);
    const auto rim = on ? accent : (hovered ? withAlphaByte (accent, 140) : juce::Colour (0xffb8c4cf));
    // A key that is on is drawn as if held down; drawBrowserKeyText() moves its text by a pixel in
    // the same two states.
    drawBrowserKeyBody (g, area, fill, rim, down || on, button.isEnabled());

    if (on)
    {
        // A tint of about 0.18 over the finished body, inset by two pixels so that the rim keeps
        // its full colour.
        g.setColour (withAlphaByte (accent, 46));
        g.fillRoundedRectangle (area.reduced (2.0f), 3.0f);
    }
}

void drawFlatKey (juce::Graphics& g,
                  juce::Button& button,
                  const DesignSystem& theme,
                  const KeyStyle& key,
                  bool hovered,
                  bool down)
{
    const auto face = theme.getPaletteColour (DesignSystem::lightSurface);
    const bool on = button.getToggleState();
    auto fill = face;
    auto rim = theme.getPaletteColour (DesignSystem::offText).withAlpha (0.45f);

    // Tinted keys go by the theme's accent and ignore both the toggle state and the key's own
    // accent. They return before the states below are looked at.
    if (key.style == ButtonStyle::tinted)
    {
        const auto accent = theme.getPaletteColour (DesignSystem::themeAccent);

        if (hovered)
            rim = accent.withAlpha (0.6f);

        // Pressing wins over hovering, since the pointer is usually over a key that is held: the
        // tint rises from 0.22 to 0.38.
        if (hovered || down)
            fill = face.overlaidWith (accent.withAlpha (down ? 0.38f : 0.22f));

        drawBrowserKeyBody (g, button.getLocalBounds().toFloat(), fill, rim, down, button.isEnabled());
        return;
    }

    // On comes before down and down before hovered, so a key that is on doesn't change its colours
    // under the pointer.
    if (on)
    {
        fill = withAlphaByte (key.accent, 171);
        rim = key.accent;
    }
    else if (down)
    {
        fill = face.overlaidWith (withAlphaByte (key.accent, 82));
        rim = withAlphaByte (key.accent, 217);
    }
    else if (hovered)
    {
        fill = face.brighter (0.18f);
        rim = withAlphaByte (key.accent, 140);
    }

    drawBrowserKeyBody (g, button.getLocalBounds().toFloat(), fill, rim, down || on, button.isEnabled());
}

void drawBrowserKeyText (juce::Graphics& g, juce::TextButton& button, const juce::Font& font, juce::Colour accent, bool down)
{
    const bool on = button.getToggleState();
    juce::Colour text (0xff2a3a4a);

    // The key's own text colour holds whether it is on or off. Otherwise a key that is on takes
    // its accent, darkened; an accent brighter than 0.55 would be too faint on the nearly white
    // face, so dark text stands in for it.
    if (button.getProperties()["ds_keyOwnText"])
        text = button.findColour (juce::TextButton::textColourOffId);
    else if (on)
        text = accent.getPerceivedBrightness() > 0.55f ? juce::Colour (0xff1d2a3a) : accent.darker (0.35f);

    g.setColour (text.withMultipliedAlpha (button.isEnabled() ? 1.0f : 0.4f));
    g.setFont (font);
    // Four pixels stay free on either side. A longer text is squeezed to 0.8 of its width at most,
    // and the width can't go below zero on a very narrow key.
    g.drawFittedText (button.getButtonText(),
                      4,
                      on || down ? 1 : 0,
                      juce::jmax (0, button.getWidth() - 8),
                      button.getHeight(),
                      juce::Justification::centred,
                      1,
                      0.8f);
}

void drawLcdKeyText (juce::Graphics& g, juce::TextButton& button, const juce::Font& font)
{
    const bool enabled = button.isEnabled();
    // Leaves 8 pixels at both sides and 3 above and below: a key 60 wide gives (60 - 6) - 10 = 44,
    // from 8 to 52.
    const juce::Rectangle<float> area (8.0f,
                                       3.0f,
                                       (float) juce::jmax (0, juce::jmax (0, button.getWidth() - 6) - 10),
                                       (float) juce::jmax (0, button.getHeight() - 6));
    g.setFont (font);
    // A faint blue copy half a pixel lower goes first, so that the sharp text drawn over it seems
    // to glow.
    g.setColour (juce::Colour (0xff32b8ff).withAlpha (enabled ? 0.35f : 0.12f));
    g.drawText (button.getButtonText(), area.translated (0.0f, 0.5f), juce::Justification::centred);
    g.setColour (button.findColour (juce::TextButton::textColourOffId).withMultipliedAlpha (enabled ? 1.0f : 0.45f));
    g.drawText (button.getButtonText(), area, juce::Justification::centred);
}

/** The text of keys and boxes follows their height where they are too low for the usual one. */
float fontHeightWithin (int controlHeight)
{
    constexpr int usual = 14, smallest = 8, air = 2;
    // A control 12 high gets 10, one of 9 gets the smallest, 8, and from 16 on it stays at 14. A
    // height of 0, as before the first layout, counts as the usual case.
    return (float) (controlHeight > 0 ? juce::jlimit (smallest, usual, controlHeight - air) : usual);
}

/** Tells the theme's owner what a knob is set to. */
void reportValue (const DesignSystem& theme, juce::Slider& slider)
{
    if (theme.onValueReadout == nullptr)
        return;

    // A knob without a display name is announced by its tooltip.
    const auto name = slider.getProperties()["paramDisplayName"].toString();
    theme.onValueReadout ((name.isNotEmpty() ? name : slider.getTooltip()) + "  " + getSliderValueText (slider));
}
} // namespace

//==============================================================================
DesignSystem::DesignSystem()
    : MenuLook (DefaultLook::getColours()), palette (paletteColours), knobs (std::make_unique<KnobDrawing>())
{
    // These are what findColour() falls back on for controls that have no colour of their own; the
    // style methods below set colours on the control itself, which take precedence.
    setColour (juce::Slider::rotarySliderFillColourId, getPaletteColour (themeAccent));
    setColour (juce::Slider::rotarySliderOutlineColourId, getPaletteColour (lightSurface));
    setColour (juce::Slider::thumbColourId, getPaletteColour (titleText));
    setColour (juce::TextButton::buttonColourId, getPaletteColour (lightSurface));
    setColour (juce::TextButton::textColourOnId, getPaletteColour (titleText));
    setColour (juce::TextButton::textColourOffId, getPaletteColour (offText));
    setColour (juce::TooltipWindow::backgroundColourId, getPaletteColour (tooltipBackground));
    setColour (juce::TooltipWindow::textColourId, juce::Colours::white);
    setColour (juce::TooltipWindow::outlineColourId, juce::Colours::transparentBlack);
}

// Defined here because destroying the unique_ptr needs the complete type KnobDrawing.
DesignSystem::~DesignSystem() = default;

//==============================================================================
juce::Font DesignSystem::getRegularFont (float height) const
{
    // Heights are given unscaled. As fontScale is applied here and in getMediumFont(), callers
    // must not apply it themselves.
    return juce::FontOptions (defaultLook->regular).withHeight (height * fontScale);
}

juce::Font DesignSystem::getMediumFont (float height) const
{
    return juce::FontOptions (defaultLook->medium).withHeight (height * fontScale);
}

juce::Typeface::Ptr DesignSystem::getTypefaceForFont (const juce::Font& font)
{
    // Passing this on to the shared look gives themed controls the same typefaces as everything
    // that has no theme.
    return defaultLook->getTypefaceForFont (font);
}

//==============================================================================
void DesignSystem::styleRotaryKnob (juce::Slider& slider,
                                    juce::Colour accent,
                                    juce::Colour arcStart,
                                    juce::Colour arcEnd,
                                    const juce::String& tooltip)
{
    slider.setSliderStyle (juce::Slider::RotaryHorizontalVerticalDrag);
    slider.setTextBoxStyle (juce::Slider::NoTextBox, true, 0, 0);
    slider.setScrollWheelEnabled (false);
    enableShiftFineDrag (slider);
    slider.setLookAndFeel (this);
    slider.setTooltip (tooltip);
    setKnobColours (slider, accent, arcStart, arcEnd);
    installValueFormat (slider, {}, 0);
    // The framework's own value bubble stays off, as the value goes to onValueReadout instead.
    slider.setPopupDisplayEnabled (false, false, nullptr);

    // The slider owns these callbacks, so its reference stays good in them, but the theme must
    // outlive the slider. Each is a single slot: assigning another function to it later ends the
    // reporting that it did.
    slider.onDragStart = [this, &slider] { reportValue (*this, slider); };
    // The value also changes through automation or code. Asking for the mouse button keeps the
    // readout to the knob that the user is holding.
    slider.onValueChange = [this, &slider] {
        if (slider.isMouseButtonDown())
            reportValue (*this, slider);
    };
    slider.onDragEnd = [this] {
        if (onValueReadoutEnd != nullptr)
            onValueReadoutEnd();
    };
}

void DesignSystem::setButtonStyle (juce::Button& button, ButtonStyle style)
{
    leaveKeysToHost (button);
    button.setLookAndFeel (this);
    // Stored as a number among the properties, from which KeyStyle reads it when the button is
    // drawn.
    button.getProperties().set ("ds_buttonStyle", (int) style);
    button.setColour (juce::TextButton::textColourOnId, juce::Colours::white);
    // Light text for the raised style, dark grey for the others. This replaces text colours set
    // earlier, so a button's own colour has to be set after this call.
    button.setColour (juce::TextButton::textColourOffId,
                      juce::Colour (style == ButtonStyle::raised ? 0xfff0f2f5 : 0xff444444));
}

void DesignSystem::styleToggleButton (juce::Button& button)
{
    leaveKeysToHost (button);
    button.setLookAndFeel (this);
    button.setClickingTogglesState (true);
    // "ds_buttonStyle" is left alone, so a button that was given the raised style before keeps its
    // own accent as a toggle.
    button.getProperties().set ("ds_toggleStyle", KeyStyle::raisedToggle);
    button.setColour (juce::TextButton::textColourOnId, juce::Colours::white);
    button.setColour (juce::TextButton::textColourOffId, withAlphaByte (juce::Colours::white, 0x99));
}

void DesignSystem::styleLabel (juce::Label& label)
{
    label.setLookAndFeel (this);
    label.setJustificationType (juce::Justification::centred);
    label.setFont (getRegularFont13());
    label.setBorderSize ({ 0, 2, 0, 2 }); // a longer caption is narrowed
    label.setColour (juce::Label::textColourId, getPaletteColour (labelText));
}

void DesignSystem::styleComboBox (juce::ComboBox& box)
{
    leaveKeysToHost (box);
    box.setLookAndFeel (this);
    box.setColour (juce::ComboBox::backgroundColourId, withAlphaByte (getPaletteColour (lightSurface), 0x66));
    box.setColour (juce::ComboBox::textColourId, getPaletteColour (titleText));
    box.setColour (juce::ComboBox::outlineColourId, getPaletteColour (outline));
    box.setColour (juce::ComboBox::arrowColourId, getPaletteColour (offText));
    box.setColour (juce::ComboBox::focusedOutlineColourId, getPaletteColour (themeAccent));
}

void DesignSystem::styleDarkComboBox (juce::ComboBox& box)
{
    const auto text = getPaletteColour (panelText);
    // Unlike styleComboBox(), this doesn't set the look: the box keeps the one it has or takes its
    // parent's. The same goes for styleLcdComboBox().
    leaveKeysToHost (box);
    box.setColour (juce::ComboBox::backgroundColourId, getPaletteColour (darkSurface).brighter (0.15f));
    box.setColour (juce::ComboBox::textColourId, text);
    box.setColour (juce::ComboBox::outlineColourId, withAlphaByte (text, 0x40));
    box.setColour (juce::ComboBox::arrowColourId, withAlphaByte (text, 0x99));
}

void DesignSystem::styleLcdComboBox (juce::ComboBox& box)
{
    leaveKeysToHost (box);
    // Makes drawComboBox() draw the LCD body and positionComboBoxText() leave more room at the
    // right. The body doesn't use the box's background colour, so none is set.
    box.getProperties().set ("ds_lcd", true);
    box.setColour (juce::ComboBox::textColourId, juce::Colour (0xff8fe0ff));
    box.setColour (juce::ComboBox::outlineColourId, juce::Colours::transparentBlack);
    box.setColour (juce::ComboBox::arrowColourId, juce::Colour (0xffb8c0cc));
}

//==============================================================================
void DesignSystem::drawButtonBackground (juce::Graphics& g, juce::Button& button, const juce::Colour&, bool hovered, bool down)
{
    // The colour that the framework passes in is ignored; the faces come from the palette, the
    // accent and the drawing functions.
    const KeyStyle key (button, getPaletteColour (themeAccent));
    const auto area = button.getLocalBounds().toFloat();
    const bool on = button.getToggleState();

    switch (key.look)
    {
        case KeyStyle::Look::browser:
            drawBrowserKey (g, button, key.accent, hovered, down);
            break;

        case KeyStyle::Look::lcd:
            drawLcdKeyBody (g, area, hovered, button.isEnabled(), 0.0f);
            break;

        case KeyStyle::Look::raised:
            // The pressed shape and the lit state are separate: holding down a key that is off
            // sinks it without lighting it.
            drawKeyButtonBody (g, area, key.accent, down || on, on, hovered, button.isEnabled());
            break;

        case KeyStyle::Look::flat:
            drawFlatKey (g, button, *this, key, hovered, down);
            break;
    }
}

juce::Font DesignSystem::getTextButtonFont (juce::TextButton& button, int height)
{
    // The button's own scale is applied after the limits, so it can go beyond them: a key 12 high
    // with a scale of 1.2 gets 10 * 1.2 = 12, before the theme's fontScale.
    return getMediumFont (fontHeightWithin (height) * (float) button.getProperties().getWithDefault ("ds_fontScale", 1.0));
}

void DesignSystem::drawButtonText (juce::Graphics& g, juce::TextButton& button, bool hovered, bool down)
{
    const KeyStyle key (button, getPaletteColour (themeAccent));
    const auto font = getTextButtonFont (button, button.getHeight());
    const bool on = button.getToggleState();

    if (key.look == KeyStyle::Look::browser)
        return drawBrowserKeyText (g, button, font, key.accent, down);

    // The framework's own drawing comes back to getTextButtonFont() for the font and takes the
    // colours that the button was given.
    if (key.look == KeyStyle::Look::flat)
        return LookAndFeel_V4::drawButtonText (g, button, hovered, down);

    // This asks for the text and not for the look, since a raised key can have LCD text too.
    if (key.hasLcdText)
        return drawLcdKeyText (g, button, font);

    const bool enabled = button.isEnabled();

    // A key without text shows that it is on by a lamp instead of glowing letters.
    if (on && button.getButtonText().isEmpty())
        return drawKeyLamp (g, button.getLocalBounds().toFloat(), key.accent.withMultipliedAlpha (enabled ? 1.0f : 0.5f));

    // The text follows the pressed shape when held or on, but it glows only for a key that is on
    // and enabled.
    drawGlowText (g,
                  button.getLocalBounds().toFloat(),
                  button.getButtonText(),
                  font,
                  key.accent,
                  button.findColour (juce::TextButton::textColourOffId).withMultipliedAlpha (enabled ? 1.0f : 0.5f),
                  on || down,
                  on && enabled);
}

//==============================================================================
void DesignSystem::drawLabel (juce::Graphics& g, juce::Label& label)
{
    // A label without the property reads as 0 and gets no shadow.
    if (const float shadow = label.getProperties()["ds_shadow"]; shadow > 0.0f)
    {
        // Border, font, justification, number of lines and narrowing repeat what the framework
        // uses for the label's text. If one of them differed, the shadow would not lie under the
        // letters.
        const auto area = getLabelBorderSize (label).subtractedFrom (label.getLocalBounds()).toFloat();
        const auto font = getLabelFont (label);
        // Whole lines that fit, and one at least, since a label lower than its font still shows
        // its text.
        const int numLines = juce::jmax (1, (int) (area.getHeight() / font.getHeight()));
        juce::GlyphArrangement text;
        text.addFittedText (font, label.getText(), area.getX(), area.getY(), area.getWidth(), area.getHeight(), //
                            label.getJustificationType(), numLines, label.getMinimumHorizontalScale());
        drawTextShadow (g, text, label.getLocalBounds(), shadow, getColourProperty (label, "ds_shadowColour", textShadowColour));
    }

    // Drawn last, so that the text lies on top of its shadow.
    LookAndFeel_V4::drawLabel (g, label);
}

void DesignSystem::fillTextEditorBackground (juce::Graphics& g, int width, int height, juce::TextEditor& editor)
{
    g.setColour (editor.findColour (juce::TextEditor::backgroundColourId));

    if (editor.getProperties()["ds_insetField"])
    {
        juce::Path field;
        field.addRoundedRectangle (0.0f, 0.0f, (float) width, (float) height, 3.0f);
        g.fillPath (field);
        // A second pass over the same shape darkens the top edge and fades out within 4 pixels,
        // which makes the field look sunken.
        g.setGradientFill (
            juce::ColourGradient::vertical (juce::Colours::black.withAlpha (0.1f), 0.0f, juce::Colours::transparentBlack, 4.0f));
        g.fillPath (field);
    }
    else if (dynamic_cast<juce::AlertWindow*> (editor.getParentComponent()) != nullptr)
    {
        // Fields in an alert window get a line along the bottom in place of a frame.
        g.fillRect (0, 0, width, height);
        g.setColour (editor.findColour (juce::TextEditor::outlineColourId));
        g.fillRect (0, height - 1, width, 1);
    }
    else
    {
        g.fillAll();
    }
}

juce::Font DesignSystem::getPopupMenuFont()
{
    return getMediumFont (15.0f);
}

//==============================================================================
void DesignSystem::drawComboBox (juce::Graphics& g, int width, int height, bool, int, int, int, int, juce::ComboBox& box)
{
    const juce::Rectangle<float> area ((float) width, (float) height);

    if (box.getProperties()["ds_lcd"])
    {
        constexpr float arrowWidth = 15.0f;
        drawLcdKeyBody (g, area, box.isMouseOver (true), box.isEnabled(), arrowWidth);
        return;
    }

    constexpr float corner = 4.0f;
    // Half a pixel inwards, the line of one pixel falls on whole pixels and isn't cut off at the
    // edges.
    const auto frame = area.reduced (0.5f);
    g.setColour (box.findColour (juce::ComboBox::backgroundColourId));
    g.fillRoundedRectangle (frame, corner);
    g.setColour (box.findColour (juce::ComboBox::outlineColourId));
    g.drawRoundedRectangle (frame, corner, 1.0f);

    // For a box of 100 by 24 the arrow spans 89 to 95, with its top at 10 and its tip at 14.
    const float right = area.getRight() - 5.0f, top = (area.getHeight() - 4.0f) * 0.5f;
    juce::Path arrow;
    arrow.addTriangle (right - 6.0f, top, right, top, right - 3.0f, top + 4.0f);
    g.setColour (box.findColour (juce::ComboBox::arrowColourId));
    g.fillPath (arrow);
}

juce::Font DesignSystem::getComboBoxFont (juce::ComboBox& box)
{
    return getMediumFont (fontHeightWithin (box.getHeight()));
}

void DesignSystem::positionComboBoxText (juce::ComboBox& box, juce::Label& label)
{
    // Setting the font along with the bounds lets the text follow the box's height whenever the
    // box is laid out.
    label.setFont (getComboBoxFont (box));
    label.setJustificationType (juce::Justification::centredLeft);

    // The text must end before the arrow. The LCD box keeps 20 pixels free at the right, of which
    // drawComboBox() gives 15 to the arrow; the other keeps 12, and its arrow starts 11 from the
    // edge.
    if (box.getProperties()["ds_lcd"])
        label.setBounds (5, 3, box.getWidth() - 25, box.getHeight() - 6);
    else
        label.setBounds (4, 1, box.getWidth() - 16, box.getHeight() - 2);
}

//==============================================================================
void DesignSystem::drawRotarySlider (juce::Graphics& g,
                                     int x,
                                     int y,
                                     int width,
                                     int height,
                                     float position,
                                     float startAngle,
                                     float endAngle,
                                     juce::Slider& slider)
{
    knobs->draw (g, { x, y, width, height }, { position, startAngle, endAngle }, slider, *this);
}

//==============================================================================
namespace
{
constexpr int tooltipMarginX = 8, tooltipMarginY = 5, maxTooltipWidth = 400;

/** Long texts take several lines. */
juce::TextLayout layOutTooltip (const juce::String& text, const juce::Font& font, juce::Colour colour)
{
    juce::AttributedString string;
    string.append (text, font, colour);

    juce::TextLayout layout;
    // Lines break at 400 - 2 * 8 = 384 pixels, so that the tooltip with its margins stays within
    // maxTooltipWidth.
    layout.createLayout (string, (float) (maxTooltipWidth - 2 * tooltipMarginX));
    return layout;
}
} // namespace

juce::Rectangle<int>
DesignSystem::getTooltipBounds (const juce::String& text, juce::Point<int> screenPosition, juce::Rectangle<int> parentArea)
{
    // Must use the same font as drawTooltip(), or the text would break differently from what was
    // measured. The colour has no influence on the size and is left empty.
    const auto layout = layOutTooltip (text, getRegularFont11(), {});
    const int width = (int) std::ceil (layout.getWidth()) + 2 * tooltipMarginX;
    const int height = (int) layout.getHeight() + 2 * tooltipMarginY;
    // The tooltip opens towards the middle: with a parent from 0 to 1000 and a width of 120, a
    // pointer at 700 puts it at 580, one at 300 puts it at 312. Near the edges it is then pushed
    // back inside.
    const bool inRightHalf = screenPosition.x > parentArea.getX() + parentArea.getWidth() / 2;

    return juce::Rectangle<int> (
               inRightHalf ? screenPosition.x - width : screenPosition.x + 12, screenPosition.y + 20, width, height)
        .constrainedWithin (parentArea);
}

void DesignSystem::drawTooltip (juce::Graphics& g, const juce::String& text, int width, int height)
{
    const juce::Rectangle<float> area ((float) width, (float) height);
    g.setColour (findColour (juce::TooltipWindow::backgroundColourId));
    g.fillRoundedRectangle (area, 4.0f);

    const auto layout = layOutTooltip (text, getRegularFont11(), findColour (juce::TooltipWindow::textColourId));
    // Centring the measured text in the area restores the margins that getTooltipBounds() added.
    layout.draw (g, area.withSizeKeepingCentre (layout.getWidth(), layout.getHeight()));
}

void DesignSystem::drawCornerResizer (juce::Graphics& g, int width, int height, bool hovered, bool dragged)
{
    const auto corner = juce::Point (width, height).toFloat();
    g.setColour (juce::Colours::white.withAlpha (hovered || dragged ? 0.6f : 0.25f));

    // Three diagonals across the lower right corner, the longest farthest from it. Their ends stay
    // one pixel off the edges.
    for (const float distance : { 4.0f, 7.5f, 11.0f })
        g.drawLine ({ corner.translated (-distance, -1.0f), corner.translated (-1.0f, -distance) }, 1.0f);
}

} // namespace halcyne
