// SPDX-License-Identifier: AGPL-3.0-or-later
#include "plugin/panels/TransformerVisualiserPanel.h"

namespace halcyne
{

// Each tick of the timer moves the picture on by a frame and repaints it if the timer agrees. A
// panel that is hidden inside a parent skips its ticks, while a direct call of showNextFrame()
// always counts.
TransformerVisualiserPanel::TransformerVisualiserPanel() = default;

void TransformerVisualiserPanel::stopUpdates()
{
    timer.stop();
}

void TransformerVisualiserPanel::nextFrame()
{
    if (isVisible() || getParentComponent() == nullptr)
        showNextFrame();
}

bool TransformerVisualiserPanel::showNextFrame()
{
    // Called on its own line, as behind the || a changed setting would skip it and the animation
    // would miss a frame.
    const bool hasMoved = advanceFrame();
    const bool isNew = timer.isTimeToPaint (settingsHaveChanged() || hasMoved, isResting);

    if (isNew)
        repaint();

    return isNew;
}

void TransformerVisualiserPanel::mouseDoubleClick (const juce::MouseEvent&)
{
    if (onDoubleClick != nullptr)
        onDoubleClick();
}

// Swallowed, so that the strip underneath doesn't scroll.
void TransformerVisualiserPanel::mouseWheelMove (const juce::MouseEvent&, const juce::MouseWheelDetails&) {}

} // namespace halcyne
