// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/editor/BgToggleIconButton.h"

namespace halcyne
{

// Draws a ring while the toggle is off, and a dot with eight rays while it is on, both in the
// colour already set.
void BgToggleIconButton::drawIcon (juce::Graphics& g, juce::Rectangle<float> area) const
{
    const auto centre = area.getCentre();
    const auto radius = 0.42f * juce::jmin (area.getWidth(), area.getHeight());

    if (! getToggleState())
    {
        g.drawEllipse (juce::Rectangle<float> (2.0f * radius, 2.0f * radius).withCentre (centre), 1.4f);
        return;
    }

    g.fillEllipse (juce::Rectangle<float> (3.2f, 3.2f).withCentre (centre));

    // The direction is in radii, and from and to are shares of it.
    const auto drawRay = [&] (float x, float y, float from, float to, float thickness) {
        const juce::Point direction (x * radius, y * radius);
        g.drawLine ({ centre + direction * from, centre + direction * to }, thickness);
    };

    for (const auto sign : { -1.0f, 1.0f })
    {
        drawRay (sign, 0.0f, 0.45f, 1.0f, 1.4f);
        drawRay (0.0f, sign, 0.45f, 1.0f, 1.4f);
        // A diagonal direction is 1.41 radii long, so 0.55 ends at about 0.78 of the radius.
        drawRay (sign, sign, 0.3f, 0.55f, 1.19f);
        drawRay (sign, -sign, 0.3f, 0.55f, 1.19f);
    }
}

} // namespace halcyne
