// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/dynamics/bitfold/BitfoldVisualiserPanel.h"

#include "dsp/SampleMath.h"
#include "engines/dynamics/bitfold/BitfoldTransformer.h"
#include "engines/dynamics/bitfold/BitfoldViews.h"
#include "engines/dynamics/Inks.h"

namespace halcyne
{

namespace
{
// Copies the latest input and output out of the engine for each frame, eases the zoom towards
// their peak, and asks for a repaint only if something shown has changed. Painting then picks the
// view of the current mode and works from those copies.
constexpr float margin = 8.0f;
constexpr float largestZoom = 8.0f, zoomShare = 0.1f;
} // namespace

BitfoldVisualiserPanel::BitfoldVisualiserPanel (DesignSystem& themeToUse, const BitfoldTransformer& engineToShow)
    : EngineVisualiser (themeToUse, engineToShow), engine (engineToShow)
{
}

bool BitfoldVisualiserPanel::advanceFrame()
{
    const auto& display = engine.getCore().getDisplay();
    // Both are read up to the output's position. The input is pushed first, so it has already got
    // that far, and the samples stay in pairs.
    const auto end = display.output.getPosition();
    display.input.readBefore (end, input);
    display.output.readBefore (end, output);

    // Starting here limits the zoom to 8 and keeps silence from dividing by zero.
    float peak = 1.0f / largestZoom;

    for (const auto* signal : { &input, &output })
    {
        const auto window = findReduceWindow (*signal, std::max (0.0f, (float) getWidth() - 2.0f * margin));
        peak = std::max (peak, samples::peakOf (window.data(), (int) window.size()));
    }

    // Covers a tenth of the way each frame: from 1 towards 8, the first step gives 1.7.
    zoom += (std::max (1.0f, 1.0f / peak) - zoom) * zoomShare;

    // All three are updated before any is tested, as a chain of || would skip the later ones.
    const std::array changes { shownInput.update (input), shownOutput.update (output), shownZoom.update ({ zoom }) };
    return std::ranges::any_of (changes, std::identity());
}

void BitfoldVisualiserPanel::paint (juce::Graphics& g)
{
    // In the order of BitfoldShaper::Mode, which indexes it.
    constexpr std::array paintViewOfMode { paintFoldView, paintCrushView, paintReduceView };
    const BitfoldScene scene { getLocalBounds().toFloat().reduced (margin), engine.getSettings(), input, output, zoom };
    const auto mode = (size_t) scene.settings.mode;

    if (scene.area.isEmpty())
        return;

    g.reduceClipRegion (scene.area.toNearestInt());
    paintViewOfMode[mode](g, scene);

    g.setColour (whiteAt (0.45f));
    g.setFont (theme.getRegularFont12());
    const auto& modeNames = engine.getParameterDescriptors()[(size_t) BitfoldTransformer::Parameter::mode].choices;
    drawLabel (g, modeNames[mode], scene.area.reduced (margin, 0.0f), juce::Justification::topRight);
}

} // namespace halcyne
