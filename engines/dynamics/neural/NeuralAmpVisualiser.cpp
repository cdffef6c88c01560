// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/dynamics/neural/NeuralAmpVisualiser.h"

#include "engines/dynamics/Inks.h"
#include "engines/dynamics/neural/NeuralAmpTransformer.h"

namespace halcyne
{

// Shows the loaded model's name over a level bar, or a hint while there is no model. Each frame
// fetches the core's latest peak and the name, and asks for a repaint only if one of them has
// visibly changed. Painting uses the smoothed level kept here.
NeuralAmpVisualiser::NeuralAmpVisualiser (DesignSystem& themeToUse, const NeuralAmpTransformer& engineToShow)
    : EngineVisualiser (themeToUse, engineToShow), engine (engineToShow), modelName (engine.getCore().modelSlot.getModelName())
{
}

bool NeuralAmpVisualiser::advanceFrame()
{
    constexpr float share = 0.1f; // 15 % in 50 ms
    // Each frame covers a tenth of the remaining distance: towards a peak of 1 the level goes 0,
    // 0.1, 0.19. The limit of 100 keeps a huge peak from holding the bar up for long.
    level += (std::min (engine.getCore().getOutputPeak(), 100.0f) - level) * share;

    const auto formerName = std::exchange (modelName, engine.getCore().modelSlot.getModelName());
    return shown.update ({ level }) || formerName != modelName;
}

void NeuralAmpVisualiser::paint (juce::Graphics& g)
{
    constexpr float corner = 4.0f;
    const auto area = getLocalBounds().toFloat().reduced (4.0f);

    if (! engine.getCore().modelSlot.hasModel())
    {
        g.setColour (whiteAt (0.3f));
        g.setFont (theme.getRegularFont (14.0f));
        drawLabel (g, "Load a .nam model to begin", area);
        return;
    }

    const auto box = area.withSizeKeepingCentre (0.6f * area.getWidth(), 0.4f * area.getHeight());
    g.setColour (juce::Colours::black.withAlpha (0.3f));
    g.fillRoundedRectangle (box, corner);
    g.setGradientFill (juce::ColourGradient::horizontal (primary.withAlpha (0.8f), secondary.withAlpha (0.8f), box));
    // The bar is full at a peak of 1 and grows no further.
    g.fillRoundedRectangle (box.withWidth (box.getWidth() * std::min (level, 1.0f)), corner);
    g.setColour (primary.withAlpha (0.4f));
    g.drawRoundedRectangle (box, corner, 1.0f);

    g.setColour (whiteAt (0.6f));
    g.setFont (theme.getRegularFont11());
    drawLabel (g, modelName, area.reduced (8.0f, 6.0f).withHeight (14.0f), juce::Justification::centredLeft);
}

} // namespace halcyne
