// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/spectral/flow/FlowVisualiser.h"

#include "engines/spectral/flow/FlowTransformer.h"

namespace halcyne
{

// Draws the held spectrum as a filled outline over a frequency grid, and changes colour and status
// text with the freeze switch. New data comes in through advanceFrame; paint draws what held has
// by then.
FlowVisualiser::FlowVisualiser (DesignSystem& themeToUse, const FlowTransformer& engineToShow)
    : EngineVisualiser (themeToUse, engineToShow), engine (engineToShow), held (engine.heldSpectrum)
{
    setOpaque (true);
}

void FlowVisualiser::paint (juce::Graphics& g)
{
    const auto area = getLocalBounds().toFloat();
    // Grid and shape share this axis, so they stay aligned at another sample rate.
    const auto axis = FallingSpectrum::makeAxis (20.0f, engine.getSampleRate());
    // An opaque component has to cover its whole area itself, which this fill does.
    g.fillAll (juce::Colour (0xff0a0a12));
    FallingSpectrum::paintGrid (g, area, axis);

    const bool isFrozen = engine.getParameters().isOn (FlowTransformer::Parameter::freeze);
    const auto colour = isFrozen ? tertiary : primary;
    const auto shape = held.makeShape (area, engine.getSampleRate(), axis);
    g.setColour (colour.withAlpha (0.28f));
    g.fillPath (shape);
    g.setColour (colour.withAlpha (0.95f));
    g.strokePath (shape, juce::PathStrokeType (1.4f));

    FallingSpectrum::paintStatus (g, area, isFrozen ? "HELD" : "LIVE", theme.getMediumFont14(), isFrozen ? 0.85f : 0.35f);
}

} // namespace halcyne
