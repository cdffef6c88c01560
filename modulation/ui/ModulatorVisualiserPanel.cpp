// SPDX-License-Identifier: AGPL-3.0-or-later
#include "modulation/ui/ModulatorVisualiserPanel.h"

namespace halcyne
{

// Repaints on the timer's frames when the timer's test passes, and draws a backdrop beneath the
// subclass's picture.
ModulatorVisualiserPanel::ModulatorVisualiserPanel (DesignSystem& t) : theme (t) {}

void ModulatorVisualiserPanel::nextFrame()
{
    // While hidden, advanceFrame() isn't called, so the subclass's state stands still.
    if (isVisible() && timer.isTimeToPaint (advanceFrame(), theme.isResting))
        repaint();
}

void ModulatorVisualiserPanel::paint (juce::Graphics& g)
{
    constexpr float margin = 2.0f, corner = 4.0f;
    const auto frame = getLocalBounds().toFloat().reduced (margin);
    g.setColour (juce::Colours::black.withAlpha (0.1f));
    g.fillRoundedRectangle (frame, corner);

    // Subclasses can rely on a frame with a width and height above zero.
    if (! frame.isEmpty())
        paintContent (g, frame);
}

} // namespace halcyne
