// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/filters/flanger/FlangerVisualiser.h"

#include "engines/filters/flanger/FlangerTransformer.h"
#include "theme/Curves.h"

#include <complex>

namespace halcyne
{

// Draws one comb for each side and a dot for the sweep, from the values that the core publishes in
// its Display. advanceFrame() hands the same values to ShownValues and returns its answer; paint()
// reads them afresh. The engine is kept by reference and has to outlive the visualiser.
FlangerVisualiser::FlangerVisualiser (DesignSystem& themeToUse, const FlangerTransformer& engineToShow)
    : EngineVisualiser (themeToUse, engineToShow), engine (engineToShow)
{
}

bool FlangerVisualiser::advanceFrame()
{
    const auto& display = engine.getCore().getDisplay();
    return shown.update (
        { display.level, display.phase, display.milliseconds[0], display.milliseconds[1], display.feedback, display.polarity });
}

void FlangerVisualiser::paint (juce::Graphics& g)
{
    const auto area = getLocalBounds().toFloat().reduced (2.0f);

    if (area.getWidth() < 40.0f || area.getHeight() < 30.0f)
        return;

    const auto& display = engine.getCore().getDisplay();
    // Silence gives 0.25, and a level of 0.1875 or more gives full brightness.
    const float brightness = juce::jlimit (0.15f, 1.0f, 0.25f + 4.0f * display.level);
    // The right side comes first, so that the left one lies on top.
    paintComb (g, area, display.milliseconds[1], tertiary.withAlpha (0.8f * brightness));
    paintComb (g, area, display.milliseconds[0], secondary.withAlpha (brightness));

    const float phase = display.phase;
    // The same triangle as in the core, for the left channel: at phase 0.25 the dot is halfway
    // across. It shows the place in the sweep, not a frequency.
    const float sweep = phase < 0.5f ? 2.0f * phase : 2.0f - 2.0f * phase;
    g.setColour (secondary.withAlpha (0.8f));
    g.fillEllipse (
        juce::Rectangle (6.0f, 6.0f).withCentre ({ area.getX() + sweep * area.getWidth(), area.getBottom() - 3.0f }));
}

/** Draws what the delayed signal and the dry one make together. */
void FlangerVisualiser::paintComb (juce::Graphics& g,
                                   juce::Rectangle<float> area,
                                   float milliseconds,
                                   juce::Colour colour) const
{
    constexpr DecibelAxis levels { 12.0f, -24.0f };
    constexpr float silence = -80.0f; // dB
    // At the strongest feedback of 0.98 this is 0.833, so the divisor below stays at 0.167 or
    // more.
    const float feedback = 0.85f * engine.getCore().getDisplay().feedback;
    const float polarity = engine.getCore().getDisplay().polarity;
    // The mean of the level in decibels over a whole turn of the delayed signal. The feedback
    // below 1 adds nothing to it, so only the numerator counts: polarity -1 and feedback 0.5 give
    // 1.5, or 3.5 dB.
    const float meanLevel = juce::Decibels::gainToDecibels (std::max (1.0f, std::abs (polarity - feedback)));

    const auto yAt = [&] (float place) {
        // At 1000 Hz a delay of 2 ms is 2 turns.
        const float turns = FrequencyAxis::at (place) * 0.001f * milliseconds;
        const auto delayed = std::polar (1.0f, -juce::MathConstants<float>::twoPi * turns);
        // The quotient is the sum of all repeats of the loop, and the 1 is the dry signal.
        const float gain = std::abs (1.0f + polarity * delayed / (1.0f - feedback * delayed));

        // Teeth that are too narrow to be seen one by one fade into their mean.
        const float teethInFourPixels = 4.0f * turns * std::log (1000.0f) / area.getWidth();
        // With a width of 400 pixels, 1 turn leaves 99 percent of the depth and 14 turns leave
        // about 15.
        const float depth = std::exp (-2.0f * teethInFourPixels * teethInFourPixels);
        // The floor of -80 dB keeps a complete notch finite.
        const float level = meanLevel + depth * (juce::Decibels::gainToDecibels (gain, silence) - meanLevel);
        return levels.clampedYOf (level, area);
    };

    const auto curve = makeCurve (area, yAt);
    g.setColour (colour.withMultipliedAlpha (0.25f));
    g.strokePath (curve, juce::PathStrokeType (4.0f));
    g.setColour (colour);
    g.strokePath (curve, juce::PathStrokeType (1.4f));
}

} // namespace halcyne
