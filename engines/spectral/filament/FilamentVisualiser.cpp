// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/spectral/filament/FilamentVisualiser.h"

#include "engines/spectral/filament/FilamentTransformer.h"

namespace halcyne
{

// Draws the input's spectrum as a pale shape, the output's over it in colour, and a thin line at
// the fundamental. advanceFrame takes in what the engine has published and tells whether anything
// moved; paint then draws from the two falling spectra and the engine's present values. The
// spectra are bound to the engine's own, so the engine has to outlive this view.
FilamentVisualiser::FilamentVisualiser (DesignSystem& themeToUse, const FilamentTransformer& engineToShow)
    : EngineVisualiser (themeToUse, engineToShow), engine (engineToShow), input (engine.inputSpectrum), output (engine.outputSpectrum)
{
    setOpaque (true);
}

bool FilamentVisualiser::advanceFrame()
{
    // Both are updated before the || below, which would skip the second one whenever the first had
    // moved.
    const bool inputMoved = input.update(), outputMoved = output.update();
    return shownFundamental.update ({ engine.getFundamental() }) || inputMoved || outputMoved;
}

void FilamentVisualiser::paint (juce::Graphics& g)
{
    const auto area = getLocalBounds().toFloat();
    const float sampleRate = engine.getSampleRate(), fundamental = engine.getFundamental();
    const auto axis = FallingSpectrum::makeAxis (40.0f, sampleRate);
    g.fillAll (juce::Colour (0xff120a06));
    FallingSpectrum::paintGrid (g, area, axis);

    g.setColour (juce::Colours::white.withAlpha (0.28f));
    g.fillPath (input.makeShape (area, sampleRate, axis));

    const auto shape = output.makeShape (area, sampleRate, axis);
    const auto colour = primary.brighter (0.6f);
    g.setColour (colour.withAlpha (0.3f));
    g.fillPath (shape);
    g.setColour (colour.withAlpha (0.95f));
    g.strokePath (shape, juce::PathStrokeType (1.4f));

    const bool hasPitch = fundamental > 0.0f;

    if (hasPitch)
    {
        // Clipped because ROOT goes lower than the axis: 30 Hz is drawn at the left edge, at 40
        // Hz, while the status still says 30.
        const float place = juce::mapFromLog10 (axis.clipValue (fundamental), axis.getStart(), axis.getEnd());
        g.setColour (tertiary.withAlpha (0.85f));
        g.fillRect (area.withX (std::floor (place * area.getWidth())).withWidth (1.0f));
    }

    const auto status = hasPitch ? juce::String (juce::roundToInt (fundamental)) + " HZ" : "NO PITCH";
    FallingSpectrum::paintStatus (g, area, status, theme.getMediumFont14(), hasPitch ? 0.75f : 0.35f);
}

} // namespace halcyne
