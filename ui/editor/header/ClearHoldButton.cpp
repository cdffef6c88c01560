// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/editor/header/ClearHoldButton.h"

#include "theme/HardwareDrawing.h"

namespace halcyne
{

namespace
{
// Turns a press that lasts into one call of onClear, and draws a bar that grows while the press
// goes on. mouseDown starts a timer, each timer step raises ticks, and painting shows ticks as a
// share of ticksToHold. A release before the last step sets everything back, so nothing is called.
// With these values the press has to last 15 * 33 = 495 ms.
constexpr int tickMilliseconds = 33;
constexpr int ticksToHold = 15;
constexpr int fullBarMilliseconds = 300;
} // namespace

void ClearHoldButton::mouseDown (const juce::MouseEvent&)
{
    held = true;
    ticks = 0;
    startTimer (tickMilliseconds);
    repaint();
}

void ClearHoldButton::mouseUp (const juce::MouseEvent&)
{
    held = false;
    ticks = 0;
    stopTimer();
    repaint();
}

void ClearHoldButton::timerCallback()
{
    ++ticks;
    repaint();

    if (ticks < ticksToHold)
        return;

    // The press counts as over here although the mouse button may still be down. ticks stays at
    // 15, which keeps the full bar on show until the delay or mouseUp sets it to 0.
    held = false;
    stopTimer();

    juce::Timer::callAfterDelay (fullBarMilliseconds,
                                 [safeThis = SafePointer (this)] {
                                     // A new press within the 300 ms has set held again, and its
                                     // own count must not be wiped.
                                     if (safeThis != nullptr && ! safeThis->held)
                                     {
                                         safeThis->ticks = 0;
                                         safeThis->repaint();
                                     }
                                 });

    juce::NullCheckedInvocation::invoke (onClear);
}

//==============================================================================
void ClearHoldButton::paint (juce::Graphics& g)
{
    if (keyLook)
        paintKey (g);
    else
        paintField (g);
}

void ClearHoldButton::paintKey (juce::Graphics& g) const
{
    const auto bounds = getLocalBounds().toFloat();
    drawKeyButtonBody (g, bounds, colours.fill, held, false, isMouseOver(), isEnabled());
    fillProgress (g, bounds.reduced (2.0f), 2.5f, 0x73);

    g.setColour (held ? juce::Colours::white : juce::Colour (0xffd0d6de));
    g.setFont (font);
    g.drawText ("CLR", bounds.translated (0.0f, held ? 1.0f : 0.0f), juce::Justification::centred);
}

void ClearHoldButton::paintField (juce::Graphics& g) const
{
    constexpr auto corner = 4.0f;
    const auto field = getLocalBounds().toFloat().reduced (0.5f);

    g.setColour (colours.background);
    g.fillRoundedRectangle (field, corner);
    fillProgress (g, field, corner, 0x99);

    g.setColour (held ? colours.heldOutline : colours.outline);
    g.drawRoundedRectangle (field, corner, 1.0f);

    g.setColour (colours.text);
    g.setFont (font);
    g.drawText ("CLR", getLocalBounds(), juce::Justification::centred);
}

void ClearHoldButton::fillProgress (juce::Graphics& g, juce::Rectangle<float> area, float corner, juce::uint8 alpha) const
{
    if (ticks == 0)
        return;

    // At 5 of 15 ticks an area 30 wide gets a bar 10 wide; at 15 the bar fills the area and
    // changes to fullFill.
    g.setColour ((ticks < ticksToHold ? colours.fill : colours.fullFill).withAlpha (alpha));
    g.fillRoundedRectangle (area.withWidth (area.getWidth() * (float) ticks / (float) ticksToHold), corner);
}

} // namespace halcyne
