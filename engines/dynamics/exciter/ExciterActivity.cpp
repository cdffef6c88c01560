// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/dynamics/exciter/ExciterActivity.h"

#include "engines/dynamics/exciter/ExciterColours.h"
#include "engines/dynamics/Inks.h"
#include "theme/Curves.h"
#include "theme/DesignSystem.h"

namespace halcyne
{

namespace
{
// Sketches how the exciter's sections shape the spectrum, computed from their current tunings and
// gains and not from an analysis of the sound. Each frame moves a local copy of the engine's meter
// values part of the way to their targets, and painting evaluates one response function per
// section over frequency. The regions share one logarithmic frequency axis and one decibel axis,
// and two bars below show auto gain and sibilance.
constexpr float margin = 7.0f, barHeight = 5.0f, fontHeight = 7.8f;
constexpr float largestDecibels = 18.0f;

// What follows a knob is quick, and what follows the sound is calmer.
using Values = ExciterMeterValues;
constexpr float quick = 0.5f, calm = 0.35f;
constexpr std::pair<Values::Number Values::*, float> sharesPerFrame[] {
    { &Values::highTune, quick },
    { &Values::airFrequency, quick },
    { &Values::highLevel, quick },
    { &Values::harmonicMix, quick },
    { &Values::lowTune, quick },
    { &Values::lowShape, quick },
    { &Values::clarityDecibels, quick },
    { &Values::demudDecibels, quick },
    { &Values::adaptiveHighGain, calm },
    { &Values::airGain, calm },
    { &Values::sibilanceFactor, calm },
    { &Values::lowGain, calm },
    { &Values::autoGainDecibels, calm },
};

float toDecibels (std::complex<double> response) noexcept
{
    return juce::Decibels::gainToDecibels ((float) std::abs (response));
}

// An analogue model, so it needs no sample rate: a second-order Butterworth low-pass, mixed with a
// copy of itself turned in phase by a first-order all-pass, is added to the dry signal. With shape
// 0 only the plain band remains, and a gain of 1 doubles the lowest frequencies, about +6 dB.
float findLowResponse (const Values& values, float frequency) noexcept
{
    const std::complex s (0.0, (double) (frequency / values.lowTune));
    const auto band = 1.0 / (1.0 + s * (juce::MathConstants<double>::sqrt2 + s)), turned = (1.0 - s) / (1.0 + s);
    const double angle = juce::MathConstants<double>::pi * values.lowShape;
    return toDecibels (1.0 + (double) values.lowGain * band * (std::cos (angle) - std::sin (angle) * turned));
}

float findHighResponse (const Values& values, float frequency, double sampleRate) noexcept
{
    const auto above = [&] (float corner) {
        // The frequency stops just below half the sample rate, where a digital response would
        // start to mirror: at 44.1 kHz it is held at 21609 Hz.
        return BiquadCoefficients::highPass (corner, BiquadCoefficients::butterworthQ, sampleRate)
            .responseAt (std::min<double> (frequency, 0.49 * sampleRate), sampleRate);
    };

    const auto band = above (values.highTune);
    const auto clean = (double) values.adaptiveHighGain * band + (double) values.airGain * above (values.airFrequency);
    // Fades from the clean boost at a harmonic mix of 0 to the fully boosted band at 1.
    const auto added = clean + (double) values.harmonicMix * (ExciterHighSection::fullBoost * band - clean);
    // Phase can make the sum smaller than the dry signal; the limit at 0 keeps this region above
    // the zero line.
    return std::max (0.0f, toDecibels (1.0 + added * (double) (values.highLevel * values.sibilanceFactor)));
}

float findClarityResponse (const Values& values, float frequency) noexcept
{
    // At the section's frequency steep is 1, so half of the added gain applies; an octave higher
    // it is 256 and nearly all does.
    const float steep = std::pow (frequency / ExciterClaritySection::frequency, 8.0f);
    return toDecibels (std::lerp (1.0f, juce::Decibels::decibelsToGain<float> (values.clarityDecibels), steep / (steep + 1.0f)));
}

float findMudResponse (const Values& values, float frequency) noexcept
{
    // A bell over octaves: the full cut at the centre, and exp (-2), about 14 % of its decibels,
    // one octave to either side.
    return values.demudDecibels * std::exp (-2.0f * juce::square (std::log2 (frequency / ExciterCore::mudFrequency)));
}
} // namespace

ExciterActivity::ExciterActivity (DesignSystem& themeToUse, const ExciterCore::Display& displayToShow)
    : theme (themeToUse), display (displayToShow)
{
    setInterceptsMouseClicks (false, false);
}

bool ExciterActivity::advanceFrame()
{
    std::vector<float> numbers;

    for (const auto& [member, share] : sharesPerFrame)
    {
        // A target that is not finite is skipped, because once blended in it would stay in the
        // value for good.
        if (const float target = display.meters.*member; std::isfinite (target))
            values.*member = std::lerp ((float) (values.*member), target, share);

        numbers.push_back (values.*member);
    }

    return shown.update (numbers);
}

float ExciterActivity::xOf (float frequency) const noexcept
{
    return margin + juce::mapFromLog10 (frequency, FrequencyAxis::lowest, FrequencyAxis::highest) * ((float) getWidth() - 2.0f * margin);
}

float ExciterActivity::yOf (float decibels) const noexcept
{
    // Zero lies at 38 % of the height and each dB takes 2.2 %. So +18 dB ends just above the top
    // edge and -18 dB at about 78 %, which leaves the bottom for labels and bars.
    return (float) getHeight() * (0.38f - 0.022f * std::clamp (decibels, -largestDecibels, largestDecibels));
}

void ExciterActivity::paint (juce::Graphics& g)
{
    if (std::min (getWidth(), getHeight()) < 30)
        return;

    const auto ink = theme.getPaletteColour (DesignSystem::labelText);
    const auto font = theme.getRegularFont (fontHeight);
    g.setColour (ink.withAlpha (0.5f));
    drawRow (g, getLocalBounds().toFloat().reduced (margin), yOf (0.0f));
    paintSections (g);

    g.setColour (ink);
    g.setFont (font);

    for (const auto& [text, frequency] : { std::pair { "100", 100.0f }, { "1k", 1000.0f }, { "10k", 10000.0f } })
        drawLabel (g, text, { xOf (frequency) - 20.0f, yOf (-0.6f * largestDecibels), 40.0f, 12.0f });

    const float firstBar = 0.72f * (float) getHeight();
    // Grows from the middle, where 24 dB fill the track: +6 dB reaches 0.75 and -6 dB 0.25.
    paintBar (g, "AUTO GAIN", firstBar, 0.5f, 0.5f + values.autoGainDecibels / 24.0f);
    g.setFont (font.withExtraKerningFactor (0.08f));
    // A factor of 1 means no reduction and an empty bar; 0.6 fills 0.4 of it.
    paintBar (g, "SIBILANCE", firstBar + barHeight + fontHeight + 9.0f, 0.0f, 1.0f - values.sibilanceFactor);
}

void ExciterActivity::paintSections (juce::Graphics& g) const
{
    constexpr float smallestShown = 0.05f; // dB
    fillRegion (g, { 20.0f, 1000.0f }, exciterColours::low, [this] (float f) { return findLowResponse (values, f); });

    if (values.demudDecibels < -smallestShown)
        fillRegion (g, { 150.0f, 1250.0f }, exciterColours::clarity, [this] (float f) { return findMudResponse (values, f); });

    fillRegion (g, { 100.0f, 20000.0f }, exciterColours::high, [this] (float f) {
        return findHighResponse (values, f, display.sampleRate);
    });

    if (values.clarityDecibels > smallestShown)
        fillRegion (g, { 300.0f, 20000.0f }, exciterColours::clarity.withAlpha (0.6f), [this] (float f) {
            return findClarityResponse (values, f);
        });
}

void ExciterActivity::fillRegion (juce::Graphics& g,
                                  juce::Range<float> frequencies,
                                  juce::Colour colour,
                                  const std::function<float (float)>& decibelsAt) const
{
    const auto area = juce::Rectangle<float>::leftTopRightBottom (
        xOf (frequencies.getStart()), 0.0f, xOf (frequencies.getEnd()), (float) getHeight());
    const auto curve = makeCurve (area, [&] (float place) {
        // Spaced logarithmically like xOf, so equal steps across the area match the axis.
        return yOf (decibelsAt (juce::mapToLog10 (place, frequencies.getStart(), frequencies.getEnd())));
    });
    g.setColour (colour);
    // Closed at 0 dB, so a boost fills upwards and a cut downwards.
    g.fillPath (closeCurve (curve, area, yOf (0.0f)));
}

/** The bar reaches from its origin to its value, both 0..1. */
void ExciterActivity::paintBar (juce::Graphics& g, const juce::String& name, float y, float origin, float value) const
{
    const auto ink = theme.getPaletteColour (DesignSystem::labelText);
    const juce::Rectangle track (margin, y - 0.5f * barHeight, (float) getWidth() - 2.0f * margin, barHeight);
    // Given by two opposite corners, which the rectangle sorts, so a value below the origin draws
    // to the left.
    const juce::Rectangle bar (track.getRelativePoint (origin, 0.0f), track.getRelativePoint (std::clamp (value, 0.0f, 1.0f), 1.0f));

    g.setColour (ink.withAlpha (0.5f));
    drawRow (g, track, y);
    g.setColour (exciterColours::clarity);
    g.fillRect (bar.withWidth (std::max (bar.getWidth(), 1.0f)));
    g.setColour (ink);
    drawLabel (g, name, track.withY (track.getBottom() + 1.0f).withHeight (fontHeight + 2.0f));
}

} // namespace halcyne
