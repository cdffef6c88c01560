// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "theme/DefaultLook.h"

#include <array>

namespace halcyne
{

class KnobDrawing;

enum class ButtonStyle
{
    flat = 0,   // light, and filled with its accent while it is on
    tinted = 7, // light, and tinted under the mouse; for keys that are never on
    raised = 8  // dark, with a glowing text while it is on: the keys of panels
};

/** The look of the whole editor.

    The editor owns one and hands it to every panel. How a single control looks is steered by its "ds_" component
    properties, which the functions in ControlStyles.h write and the drawing reads at each paint.
*/
class DesignSystem : public MenuLook
{
public:
    /** Entries of the palette that more than one place uses by name. */
    enum PaletteEntry
    {
        editorBackground = 0,
        lightSurface = 1,
        darkSurface = 7,
        themeAccent = 8,
        outline = 9,
        titleText = 10,
        offText = 11,
        labelText = 12,
        panelText = 16,
        tooltipBackground = 35,
        keyAccent = 43
    };

    DesignSystem();
    ~DesignSystem() override;

    juce::Colour getPaletteColour (int entry) const noexcept { return juce::Colour (palette[(size_t) entry]); }

    juce::Font getRegularFont (float height) const;
    juce::Font getMediumFont (float height) const;
    juce::Font getMediumFont14() const { return getMediumFont (14.0f); }
    juce::Font getRegularFont13() const { return getRegularFont (13.0f); }
    juce::Font getRegularFont12() const { return getRegularFont (12.0f); }
    juce::Font getRegularFont11() const { return getRegularFont (11.0f); }

    /** Themed knobs report their name and value here while they are dragged. */
    std::function<void (const juce::String&)> onValueReadout;
    std::function<void()> onValueReadoutEnd;

    /** The window is silent and left alone: what moves by itself is painted less often (see FrameTimer). */
    bool isResting = false;

    juce::Image alertBackdrop;
    juce::Image knobTexture;

    //==============================================================================
    /** Makes a slider a themed knob whose value arc runs from one colour to another. */
    void styleRotaryKnob (juce::Slider&,
                          juce::Colour accent,
                          juce::Colour arcStart,
                          juce::Colour arcEnd,
                          const juce::String& tooltip);

    void setButtonStyle (juce::Button&, ButtonStyle);
    void styleToggleButton (juce::Button&);
    void styleLabel (juce::Label&);
    void styleComboBox (juce::ComboBox&);
    void styleDarkComboBox (juce::ComboBox&);
    void styleLcdComboBox (juce::ComboBox&);

    /** Call it last, when the alert has all its buttons and fields. */
    void styleAlertWindow (juce::AlertWindow&);

    //==============================================================================
    juce::Typeface::Ptr getTypefaceForFont (const juce::Font&) override;

    void drawButtonBackground (juce::Graphics&, juce::Button&, const juce::Colour&, bool hovered, bool down) override;
    juce::Font getTextButtonFont (juce::TextButton&, int buttonHeight) override;
    void drawButtonText (juce::Graphics&, juce::TextButton&, bool hovered, bool down) override;

    void drawLabel (juce::Graphics&, juce::Label&) override;

    void fillTextEditorBackground (juce::Graphics&, int width, int height, juce::TextEditor&) override;

    void drawAlertBox (juce::Graphics&, juce::AlertWindow&, const juce::Rectangle<int>& textArea, juce::TextLayout&) override;
    int getAlertWindowButtonHeight() override;
    juce::Font getAlertWindowTitleFont() override;
    juce::Font getAlertWindowMessageFont() override;
    juce::Font getAlertWindowFont() override;

    juce::Font getPopupMenuFont() override;

    void drawComboBox (juce::Graphics&, int width, int height, bool down, int x, int y, int w, int h, juce::ComboBox&) override;
    juce::Font getComboBoxFont (juce::ComboBox&) override;
    void positionComboBoxText (juce::ComboBox&, juce::Label&) override;

    void drawRotarySlider (juce::Graphics&,
                           int x,
                           int y,
                           int width,
                           int height,
                           float position,
                           float startAngle,
                           float endAngle,
                           juce::Slider&) override;

    juce::Rectangle<int>
    getTooltipBounds (const juce::String& text, juce::Point<int> screenPosition, juce::Rectangle<int> parentArea) override;
    void drawTooltip (juce::Graphics&, const juce::String& text, int width, int height) override;

    void drawCornerResizer (juce::Graphics&, int width, int height, bool hovered, bool dragged) override;

protected:
    float fontScale = 1.0f;

private:
    const std::array<juce::uint32, 44>& palette;
    const juce::SharedResourcePointer<DefaultLook> defaultLook;
    const std::unique_ptr<KnobDrawing> knobs;
};

} // namespace halcyne
