// SPDX-License-Identifier: AGPL-3.0-or-later
#include "state/browser/TrashIconButton.h"

#include "theme/HardwareDrawing.h"

namespace halcyne
{

// Draws a key body and on it a dustbin, placed from the centre in fixed pixels, so that it keeps
// its size in a button of any size. Pressing wins over hovering in the choice of the icon's
// colour.
void TrashIconButton::paintButton (juce::Graphics& g, bool highlighted, bool down)
{
    const juce::Colour red (0xffe05050), darkRed (0xffc03030), grey (0xff707880);
    const auto area = getLocalBounds().toFloat();
    const auto centre = area.getCentre();
    drawBrowserKeyBody (
        g, area, juce::Colour (0xfff5f8fa), highlighted ? red.withAlpha (0.6f) : juce::Colour (0xffb8c4cf), down, isEnabled());

    const auto line = [&] (float x1, float y1, float x2, float y2, float thickness) {
        g.drawLine (centre.x + x1, centre.y + y1, centre.x + x2, centre.y + y2, thickness);
    };

    g.setColour (down ? red : (highlighted ? darkRed : grey));
    line (-6.5f, -4.0f, 6.5f, -4.0f, 1.2f); // the lid
    // The handle ends at -4.5, just inside the lid line, which is 1.2 thick around -4.
    g.fillRect (centre.x - 2.0f, centre.y - 6.0f, 4.0f, 1.5f);
    g.drawRoundedRectangle (centre.x - 5.0f, centre.y - 3.0f, 10.0f, 9.0f, 1.0f, 1.0f);

    // Three ribs, 1.5 pixels short of the can's top and bottom.
    for (const float x : { -2.5f, 0.0f, 2.5f })
        line (x, -1.5f, x, 4.5f, 0.8f);
}

} // namespace halcyne
