// SPDX-License-Identifier: AGPL-3.0-or-later
#include "tests/support/Mouse.h"
#include "theme/ControlStyles.h"
#include "theme/DesignSystem.h"
#include "theme/HCSlider.h"

using namespace halcyne;

// A theme supplies typefaces, styles controls, reports the value of a knob while it is handled and
// places tooltips. Each test builds a theme of its own and checks the result through fonts,
// callbacks, pixels or rectangles. The theme has to exist before a font is resolved, since the
// fonts here are requested by size and style without a typeface name.
TEST (DesignSystem, setsTextsWithoutATypefaceInItsOwn)
{
    const DesignSystem theme;
    const auto nameOf = [] (int style) {
        const juce::Font font (juce::FontOptions (14.0f, style));
        return font.getTypefacePtr()->getName() + " " + font.getTypefacePtr()->getStyle();
    };

    EXPECT_EQ (nameOf (juce::Font::plain), "Inter Regular");
    EXPECT_EQ (nameOf (juce::Font::bold), "Inter Medium");
    EXPECT_EQ (theme.getRegularFont13().getHeight(), 13.0f);
}

TEST (DesignSystem, reportsAKnobOnlyWhileItIsHandled)
{
    DesignSystem theme;
    juce::StringArray reports;
    theme.onValueReadout = [&] (const juce::String& text) { reports.add (text); };
    theme.onValueReadoutEnd = [&] { reports.add ("end"); };

    HCSlider knob;
    knob.setRange (0.0, 100.0);
    theme.styleRotaryKnob (knob, {}, {}, {}, "Depth");
    setSliderValueFormat (knob, "%", 1);

    // A value that changes without a hand on the knob, as under automation, is not reported, even
    // though listeners are notified.
    knob.setValue (20.0, juce::sendNotificationSync);
    EXPECT_TRUE (reports.isEmpty());

    // The name is looked up when the knob is pressed, and this property takes precedence over the
    // "Depth" given at styling.
    knob.getProperties().set ("paramDisplayName", "Sweep");
    Mouse mouse (knob);
    mouse.press();
    mouse.release();
    EXPECT_EQ (reports.joinIntoString ("|"), "Sweep  20.0 %|end");
}

TEST (DesignSystem, lightsAKeyWithoutTextInItsAccent)
{
    DesignSystem theme;
    juce::TextButton key;
    theme.setButtonStyle (key, ButtonStyle::raised);
    setButtonAccent (key, juce::Colours::orange);
    key.setSize (10, 10);

    for (const bool isOn : { false, true })
    {
        key.setToggleState (isOn, juce::dontSendNotification);
        // The key has no text to light up, so its face must carry the state. The middle pixel is
        // bright when the key is on and darker when it is off.
        EXPECT_EQ (key.createComponentSnapshot (key.getLocalBounds()).getPixelAt (5, 5).getBrightness() > 0.8f, isOn);
    }
}

TEST (DesignSystem, opensTooltipsBesideThePointerAndWithinTheWindow)
{
    DesignSystem theme;
    const juce::Rectangle<int> window (100, 100, 400, 300);
    const auto left = theme.getTooltipBounds ("Depth", { 150, 150 }, window);
    const auto right = theme.getTooltipBounds ("Depth", { 450, 150 }, window);

    // The tooltip opens 12 pixels to the right of the pointer and 20 below it. At x = 450 it would
    // cross the window's right edge at 500, so it ends at the pointer instead.
    EXPECT_EQ (left.getPosition(), juce::Point (162, 170));
    EXPECT_EQ (right.getTopRight(), juce::Point (450, 170));
    // 395 + 20 would lie below the window's bottom edge at 400, so the tooltip is moved up to end
    // there.
    EXPECT_EQ (theme.getTooltipBounds ("Depth", { 450, 395 }, window).getBottom(), window.getBottom());

    const auto longText = theme.getTooltipBounds (juce::String::repeatedString ("Depth ", 100) + "\n\nEnd", { 150, 150 }, window);
    EXPECT_TRUE (window.contains (longText));
    EXPECT_GT (longText.getHeight(), 4 * left.getHeight()) << "it takes several lines";
}
