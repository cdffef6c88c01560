// SPDX-License-Identifier: AGPL-3.0-or-later
#include "theme/LevelMeter.h"

#include "theme/HardwareDrawing.h"

namespace halcyne
{

// Repaints the meter once its bar has moved by half a pixel or more. The new level is compared
// with the one last shown, not the one last passed in, so slow changes add up until they can be
// seen.
void LevelMeter::setLevel (float level)
{
    constexpr float smallestStep = 0.5f; // pixels
    const float movement = getMeterPosition (level) - getMeterPosition (shownLevel);

    if (std::abs (movement) * (float) (getWidth() - 2 * glow) < smallestStep)
        return;

    shownLevel = level;
    repaint();
}

void LevelMeter::paint (juce::Graphics& g)
{
    // Takes off the margin that setMeterBounds added.
    drawLevelMeter (g, getLocalBounds().reduced (glow).toFloat(), shownLevel, true, highlighted);
}

} // namespace halcyne
