// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/dynamics/bitfold/BitfoldViews.h"

#include "engines/dynamics/Inks.h"
#include "theme/Curves.h"

#include <numeric>

namespace halcyne
{

namespace
{
// Paints one picture for each mode from the scene alone, and keeps nothing between frames. Shared
// helpers turn a place from 0 to 1 into a sample, a level into a height and the loudness into a
// brightness. The signals run from oldest to newest, so each painter takes its window from the
// end, and they must be long enough for it: 512 samples for the crusher.
constexpr float corner = 6.0f;
constexpr float highestShown = 1.5f;
constexpr size_t crushWindow = 512;

float yOf (float level, juce::Rectangle<float> area) noexcept
{
    // A level of 1 lies 0.45 of the height above the middle. At 1.5 it would be 0.675, outside the
    // area, so the caller has to clip.
    return area.getCentreY() - 0.45f * area.getHeight() * level;
}

float sampleAt (std::span<const float> signal, float place) noexcept
{
    // Takes the sample at or before the place, without interpolation: of 512 samples, 0.5 picks
    // index 255. The signal can't be empty, or the size less one would wrap round.
    return std::clamp (signal[(size_t) (place * (float) (signal.size() - 1))], -highestShown, highestShown);
}

juce::Path makeTrace (std::span<const float> signal, juce::Rectangle<float> area, float zoom = 1.0f)
{
    return makeCurve (area, [&] (float place) { return yOf (zoom * sampleAt (signal, place), area); });
}

/** From the given share in silence to 1 for a loud signal. */
float findBrightness (std::span<const float> signal, float dimmest) noexcept
{
    // The mean of the squares, whose root is the RMS level. Full brightness comes at an RMS of
    // 1/6; with a dimmest of 0.35, an RMS of 0.1 gives 0.74.
    const float power = std::inner_product (signal.begin(), signal.end(), signal.begin(), 0.0f) / (float) signal.size();
    return std::lerp (dimmest, 1.0f, std::min (6.0f * std::sqrt (power), 1.0f));
}

void paintGround (juce::Graphics& g, juce::Rectangle<float> area)
{
    g.setColour (juce::Colours::black.withAlpha (0.4f));
    g.fillRoundedRectangle (area, corner);
}

void drawHairline (juce::Graphics& g, juce::Rectangle<float> area, float level)
{
    g.fillRect (area.withY (yOf (level, area) - 0.25f).withHeight (0.5f));
}
} // namespace

void paintFoldView (juce::Graphics& g, const BitfoldScene& scene)
{
    const juce::Colour curveColour (0xfff5a64a), dotColour (0xffe84326);
    const auto area = scene.area;
    const auto& settings = scene.settings;

    paintGround (g, area);
    g.setColour (whiteAt (0.08f));
    drawHairline (g, area, 0.0f);
    g.drawLine ({ area.getRelativePoint (0.5f, 0.0f), area.getRelativePoint (0.5f, 1.0f) }, 0.5f);
    g.setColour (whiteAt (0.06f));
    g.drawLine ({ area.getBottomLeft(), area.getTopRight() }, 0.5f);

    // Uses the folder's curve without memory, so painting needs none of the state that the audio
    // runs on. The width spans levels from -1.5 to 1.5.
    const auto curve = makeCurve (area, [&] (float place) {
        return yOf (BitfoldFolder::curveAt (
                        std::lerp (-highestShown, highestShown, place), settings.amount, settings.extra, settings.getNumStages()),
                    area);
    });

    for (const auto& [width, alpha] : { std::pair { 5.0f, 0.2f }, { 2.5f, 0.45f }, { 1.2f, 1.0f } })
        stroke (g, curve, width, curveColour.withAlpha (alpha));

    // From the oldest to the newest, so that the latest and largest dot ends up on top.
    for (int age = 7; age >= 0; --age)
    {
        // The first of the last 1 + 4 * age samples: age 0 is the latest, and age 7 lies 28
        // samples before it.
        const auto levelOf = [age] (std::span<const float> signal) { return sampleAt (signal.last ((size_t) (1 + 4 * age)), 0.0f); };
        const juce::Point place (area.getCentreX() + 0.5f * area.getWidth() * levelOf (scene.input) / highestShown,
                                 yOf (levelOf (scene.output), area));
        const float brightness = 1.0f - 0.125f * (float) age, diameter = age == 0 ? 16.0f : 12.0f - 0.8f * (float) age;
        fillDot (g, place, diameter, dotColour.withAlpha (0.4f * brightness));
        fillDot (g, place, 0.4f * diameter, dotColour.withAlpha (brightness));
    }
}

void paintCrushView (juce::Graphics& g, const BitfoldScene& scene)
{
    constexpr float mostBitsShown = 6.0f;
    const juce::Colour inputColour (0xff22d8e8), outputColour (0xff7af542);
    const auto area = scene.area;
    const auto& settings = scene.settings;
    // At 1 bit this is 2 / 2 = 1, so the division below never meets a zero. From 6 bits upwards it
    // stays at 32, or the lines would run together.
    const int stepsToEachSide = juce::roundToInt (std::exp2 (std::min (BitfoldCrusher::bitsFor (settings.amount), mostBitsShown))) / 2;

    paintGround (g, area);
    g.setColour (inputColour.withAlpha (0.05f + 0.55f * settings.amount));

    for (int step = -stepsToEachSide; step <= stepsToEachSide; ++step)
        drawHairline (g, area, (float) step / (float) stepsToEachSide);

    const auto output = scene.output.last (crushWindow);
    const float brightness = findBrightness (output, 0.35f);
    // Zero unless both noise shaping and dither are turned up, and at most 0.02.
    const float scatter = 0.01f * (float) settings.getShapingOrder() * settings.shape;
    drawTrace (g, makeTrace (scene.input.last (crushWindow), area), 1.0f, inputColour.withAlpha (0.35f * brightness));

    for (float x = 0.0f; x < area.getWidth(); x += 4.0f)
    {
        const float place = x / area.getWidth();
        // The scatter is a sine of the place and not a random draw, so the specks don't flicker
        // from frame to frame.
        const juce::Point speck (area.getX() + x, yOf (sampleAt (output, place) + scatter * std::sin (0.3f * place * crushWindow), area));
        fillDot (g, speck, 5.0f, outputColour.withAlpha (0.35f * brightness));
        fillDot (g, speck, 2.5f, outputColour.withAlpha (brightness));
    }

    drawTrace (g, makeTrace (output, area), 1.2f, outputColour.withAlpha (0.55f * brightness));
}

std::span<const float> findReduceWindow (std::span<const float> signal, float width) noexcept
{
    // A width of 400 shows the last 800 samples, or all if there are fewer. The signal must hold
    // at least one, as the clamp needs its upper bound no lower than 1, and the width must not be
    // negative, as it becomes unsigned.
    return signal.last (std::clamp<size_t> (2 * (size_t) width, 1, signal.size()));
}

void paintReduceView (juce::Graphics& g, const BitfoldScene& scene)
{
    const juce::Colour inputColour (0xff5cb8f0), colour (0xff7e6ad8), groundColour (0xff1a2440);
    const auto area = scene.area;
    const auto input = findReduceWindow (scene.input, area.getWidth()), output = findReduceWindow (scene.output, area.getWidth());
    const float brightness = findBrightness (input, 0.8f), middle = area.getCentreY();
    const auto lit = [brightness] (juce::Colour base, float alpha) { return base.withAlpha (alpha * brightness); };

    g.setGradientFill ({ groundColour, area.getCentre(), juce::Colours::black, area.getTopLeft(), true });
    g.fillRoundedRectangle (area, corner);
    g.setColour (whiteAt (0.1f));
    drawHairline (g, area, 0.0f);

    const auto trace = makeTrace (output, area, scene.zoom);
    const auto glowColour = colour.withMultipliedSaturation (1.5f).brighter (0.5f);

    // A glow is too broad to show detail, and costs by the points of its path.
    constexpr float glowCoarseness = 6.0f;
    auto coarse = makeTrace (output, area.withWidth (area.getWidth() / glowCoarseness), scene.zoom);
    // Stretches about the left edge of the area, so that the glow lies under the fine trace.
    coarse.applyTransform (juce::AffineTransform::scale (glowCoarseness, 1.0f, area.getX(), 0.0f));

    // From 4 wide at an alpha of 0.55 to 34 wide at 0.15, so the light fades outwards.
    for (int layer = 0; layer < 6; ++layer)
        stroke (g, coarse, 4.0f + 6.0f * (float) layer, lit (glowColour, 0.55f - 0.08f * (float) layer));

    auto upwards = juce::ColourGradient::vertical (
        lit (colour.brighter (0.9f), 0.92f), middle, lit (colour.darker (0.4f), 0.2f), area.getY());
    upwards.addColour (0.5, lit (colour.brighter (0.3f), 0.65f));
    const auto downwards = juce::ColourGradient::vertical (
        lit (colour.brighter (0.5f), 0.55f), middle, lit (colour.darker (0.5f), 0.1f), area.getBottom());
    const auto body = closeCurve (trace, area, middle);

    // Each fills the whole body. Beyond its ends a gradient keeps its end colour, so each half
    // gets its own fade together with the flat middle colour of the other.
    for (const auto& gradient : { upwards, downwards })
    {
        g.setGradientFill (gradient);
        g.fillPath (body);
    }

    drawTrace (g, makeTrace (input, area, scene.zoom), 1.6f, lit (inputColour, 0.85f));
    stroke (g, trace, 3.0f, lit (colour, 0.95f));
    drawTrace (g, trace, 1.4f, colour.brighter (1.0f));

    const auto highlight = makeCurve (area, [&] (float place) {
        const float level = sampleAt (output, place);
        return yOf (scene.zoom * level, area) + (level < 0.0f ? 3.0f : -3.0f);
    });

    drawTrace (g, highlight, 1.1f, whiteAt (0.85f * brightness));
}

} // namespace halcyne
