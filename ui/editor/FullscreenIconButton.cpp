// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/editor/FullscreenIconButton.h"

namespace halcyne
{

// Draws an L in each corner of the area, with arms 0.35 of the shorter side long.
void FullscreenIconButton::drawIcon (juce::Graphics& g, juce::Rectangle<float> area) const
{
    const auto length = 0.35f * juce::jmin (area.getWidth(), area.getHeight());

    // The signs point the arms inwards: the top right corner takes -1 and 1, so they run left and
    // down.
    const auto drawBracket = [&] (juce::Point<float> corner, float x, float y) {
        g.drawLine ({ corner, corner.translated (x * length, 0.0f) }, 1.5f);
        g.drawLine ({ corner, corner.translated (0.0f, y * length) }, 1.5f);
    };

    drawBracket (area.getTopLeft(), 1.0f, 1.0f);
    drawBracket (area.getTopRight(), -1.0f, 1.0f);
    drawBracket (area.getBottomLeft(), 1.0f, -1.0f);
    drawBracket (area.getBottomRight(), -1.0f, -1.0f);
}

} // namespace halcyne
