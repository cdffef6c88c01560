// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/filters/phaser/PhaserVisualiser.h"

#include "engines/filters/phaser/PhaserTransformer.h"
#include "theme/Grids.h"

namespace halcyne
{

namespace
{
// Shows the left channel's notches as bars on a logarithmic frequency axis, with fading trails and
// a dot for the LFO. advanceFrame() records the core's notches at the front of the trail and
// reports whether there is anything new to draw. paint() then draws the grid, the trails, the
// newest notches and the dot, each on top of the one before.
constexpr float lowest = 40.0f, highest = 12000.0f; // Hz
// Lies between the 0 of an unused section and the core's lowest notch of 40 Hz. Such a 0 must not
// reach xOf(), whose logarithm has no finite value there.
constexpr float lowestNotch = 20.0f;

float xOf (float frequency, juce::Rectangle<float> area)
{
    // Equal ratios take equal widths: 40 Hz is at the left edge, 12000 Hz at the right and about
    // 693 Hz in the middle.
    return area.getX() + area.getWidth() * std::log (frequency / lowest) / std::log (highest / lowest);
}

juce::Rectangle<float> barAt (float frequency, float width, juce::Rectangle<float> area)
{
    constexpr float roomBelow = 14.0f;
    return area.withTrimmedBottom (roomBelow).withWidth (width).withCentre (
        { xOf (frequency, area), area.withTrimmedBottom (roomBelow).getCentreY() });
}
} // namespace

PhaserVisualiser::PhaserVisualiser (DesignSystem& themeToUse, const PhaserTransformer& engineToShow)
    : EngineVisualiser (themeToUse, engineToShow), engine (engineToShow)
{
}

/** Its strength, 0..1. */
float PhaserVisualiser::getFeedback() const
{
    // The parameter is a percentage with a sign, so -50 and 50 both give 0.5.
    return 0.01f * std::abs (engine.getParameters()[PhaserTransformer::Parameter::feedback]);
}

bool PhaserVisualiser::advanceFrame()
{
    const auto before = trail;
    // Brings the oldest entry to the front, where the loop below overwrites it.
    std::rotate (trail.begin(), trail.end() - 1, trail.end());

    for (int i = 0; i < PhaserCore::maxSections; ++i)
        trail.front()[(size_t) i] = engine.getCore().getNotch (i);

    // The phase is updated first, so it is taken in even if the trail has changed too. Once the
    // notches stand still, the trail goes on changing until its older entries have caught up.
    return shownPhase.update ({ engine.getCore().getPhase() }) || trail != before;
}

void PhaserVisualiser::paint (juce::Graphics& g)
{
    const auto area = getLocalBounds().toFloat().reduced (4.0f);
    const GridStyle grid { primary.withAlpha (0.1f), primary.withAlpha (0.7f), theme.getRegularFont11() };
    paintFrequencyGrid (g, area, { 50, 100, 500, 1000, 5000, 10000 }, grid, { lowest, highest });
    paintTrails (g, area);
    paintNotches (g, area);
    paintLfo (g, area);
}

void PhaserVisualiser::paintTrails (juce::Graphics& g, juce::Rectangle<float> area) const
{
    const float width = 2.0f + 2.0f * getFeedback();

    // From the oldest to the newest, so that newer bars cover older ones. Age 0 is left to
    // paintNotches().
    for (size_t age = trail.size() - 1; age > 0; --age)
    {
        const float share = (float) age / (float) trail.size();
        // Fades slowly at first and then faster: age 1 of 10 has an alpha of about 0.59, age 9
        // about 0.11.
        g.setColour (secondary.withAlpha (0.6f * (1.0f - share * share)));

        for (const float frequency : trail[age])
            if (frequency >= lowestNotch)
                g.fillRoundedRectangle (barAt (frequency, width, area), 1.0f);
    }
}

void PhaserVisualiser::paintNotches (juce::Graphics& g, juce::Rectangle<float> area) const
{
    const float feedback = getFeedback();
    // The gradient spans the whole area, so one serves all the bars.
    const auto glow = juce::ColourGradient::vertical (secondary.withAlpha (0.5f + 0.3f * feedback),
                                                      area.getY(),
                                                      tertiary.withAlpha (0.1f),
                                                      area.getBottom());

    for (const float frequency : trail.front())
    {
        if (frequency < lowestNotch)
            continue;

        const auto bar = barAt (frequency, 3.0f + 4.0f * feedback, area);
        g.setGradientFill (glow);
        g.fillRoundedRectangle (bar, 1.5f);
        g.setColour (primary.withAlpha (0.6f + 0.3f * feedback));
        g.drawVerticalLine ((int) bar.getCentreX(), bar.getY(), bar.getBottom());
    }
}

/** A dot that swings with the LFO, on the line that it swings about. */
void PhaserVisualiser::paintLfo (juce::Graphics& g, juce::Rectangle<float> area) const
{
    const float depth = 0.01f * engine.getParameters()[PhaserTransformer::Parameter::depth];
    const float phase = juce::MathConstants<float>::twoPi * engine.getCore().getPhase();
    // A sine of the phase, scaled by the depth: at full depth and phase 0.25 the dot is 0.3 of the
    // height from the line. It is subtracted below because y grows downwards.
    const float swing = 0.3f * area.getHeight() * depth * std::sin (phase);

    g.setColour (primary.withAlpha (0.8f));
    g.fillEllipse (juce::Rectangle (6.0f, 6.0f).withCentre ({ area.getX() + 20.0f, area.getCentreY() - swing }));
    g.setColour (juce::Colours::white.withAlpha (0.06f));
    g.drawHorizontalLine ((int) area.getCentreY(), area.getX(), area.getRight());
}

} // namespace halcyne
