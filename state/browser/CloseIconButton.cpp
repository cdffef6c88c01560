// SPDX-License-Identifier: AGPL-3.0-or-later
#include "state/browser/CloseIconButton.h"

#include "theme/HardwareDrawing.h"

namespace halcyne
{

// Draws the key three pixels inside the component's bounds, which leaves a margin that still takes
// clicks, and centres a cross of fixed size on it; the mouse over it darkens both rim and cross.
void CloseIconButton::paintButton (juce::Graphics& g, bool highlighted, bool down)
{
    const auto area = getLocalBounds().toFloat();
    const juce::Colour face (0xfff5f8fa), rim (highlighted ? 0xff8093a5 : 0xffb8c4cf);
    drawBrowserKeyBody (g, area.reduced (3.0f), face, rim, down, isEnabled());

    const auto cross = area.withSizeKeepingCentre (10.0f, 10.0f);
    g.setColour (juce::Colour (0xff2a3a4a).withAlpha (highlighted ? 1.0f : 0.75f));
    g.drawLine ({ cross.getTopLeft(), cross.getBottomRight() }, 2.2f);
    g.drawLine ({ cross.getTopRight(), cross.getBottomLeft() }, 2.2f);
}

} // namespace halcyne
