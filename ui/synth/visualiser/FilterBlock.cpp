// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/synth/visualiser/FilterBlock.h"

#include "synth/engine/SynthSource.h"
#include "theme/Curves.h"
#include "theme/ThinCurve.h"
#include "ui/synth/visualiser/FilterResponse.h"

namespace halcyne
{

namespace
{
// Plots the responses of two filters, as set and as they sound now, with their combined response,
// over a spectrum. update() reads the settings, rebuilds the stored paths when these differ, and
// passes the PRE/POST choice to the spectrum; paint() only draws what is stored. A flip of the
// switch therefore shows at once on the switch itself, but reaches the spectrum with the next
// update().
constexpr DecibelAxis levels { 18.0f, -48.0f };
// Indexed by the value of Routing, so the order here must match it.
constexpr const char* routingNames[] { "SERIES", "STEREO", "PARALLEL" };

juce::Colour colourOfFilter (size_t filter)
{
    return filter == 0 ? juce::Colour::fromHSV (0.42f, 0.65f, 1.0f, 1.0f) : juce::Colour::fromHSV (0.92f, 0.62f, 1.0f, 1.0f);
}

template <typename Response>
juce::Path makeResponseCurve (juce::Rectangle<float> plot, const Response& responseAt)
{
    return makeCurve (plot, [&] (float place) {
        // A gain of 0.5 is about -6 dB. gainToDecibels() returns a finite floor for a gain of
        // zero, and the clamp then keeps the curve inside the plot.
        return levels.clampedYOf ((float) juce::Decibels::gainToDecibels (std::abs (responseAt (FrequencyAxis::at (place)))), plot);
    });
}
} // namespace

void FilterBlock::update (float elapsedSeconds)
{
    // exchange() stores the new settings and returns the old ones, which are compared with those
    // now stored.
    const bool hasOtherCurves = std::exchange (settings, readSettings()) != settings;

    if (hasOtherCurves)
        makeCurves();

    // The spectrum stands first because || stops at the first true operand: the other way round it
    // would miss an update whenever the curves change.
    if (spectrum.update (synth, showPost, (int) getPlot().getWidth(), elapsedSeconds) || hasOtherCurves)
        repaint();
}

FilterBlock::FilterDisplaySettings FilterBlock::readSettings() const
{
    const auto& values = synth.getParameters();
    const auto whole = [&] (const SynthParameter& p) { return juce::roundToInt (values[p.index]); };
    // Choices are stored as floats; rounding keeps a value just below a whole number from falling
    // to the one before.
    FilterDisplaySettings now { .routing = (Routing) whole (SynthParameters::get().filterOrder) };

    for (size_t i = 0; i < now.set.size(); ++i)
    {
        const auto& p = SynthParameters::get().filters[i];

        // The live settings start as a copy of the set ones and differ from them in the cutoff at
        // most.
        now.live[i] = now.set[i] = { .structure = { (SynthFilterModel) whole (p.model),
                                                    (SynthFilterType) whole (p.type),
                                                    whole (p.lowPassPoles),
                                                    whole (p.highPassPoles) },
                                     .cutoff = values[p.cutoff.index],
                                     .resonance = values.getShare (p.resonance.index),
                                     .vowel = cutoffKnobPosition (values[p.cutoff.index]),
                                     .voice = values[p.voice.index],
                                     .formantShift = values[p.formantShift.index] };

        // Without live values, or with one that is not finite, the set cutoff stays. jlimit()
        // alone would let NaN through.
        if (const float cutoff = synth.liveFilters[i].cutoffHz; synth.hasLiveValues && std::isfinite (cutoff))
            now.live[i].cutoff = juce::jlimit (FrequencyAxis::lowest, FrequencyAxis::highest, cutoff);
    }

    return now;
}

void FilterBlock::makeCurves()
{
    const FilterResponse live[] { FilterResponse (settings.live[0]), FilterResponse (settings.live[1]) };

    for (size_t i = 0; i < liveCurves.size(); ++i)
    {
        setCurves[i] = makeResponseCurve (getPlot(), FilterResponse (settings.set[i]));
        liveCurves[i] = makeResponseCurve (getPlot(), live[i]);
    }

    // The responses are combined before the magnitude is taken. For two equal responses of 0.5,
    // series gives 0.25, about -12 dB, and parallel their mean of 0.5, about -6 dB.
    const auto together = [&] (double f) {
        return settings.routing == Routing::series ? live[0](f) * live[1](f) : 0.5 * (live[0](f) + live[1](f));
    };
    // Stereo gets an empty path, so paintCurves() has no combined curve to show.
    routedCurve = settings.routing == Routing::stereo ? juce::Path() : makeResponseCurve (getPlot(), together);
}

juce::Rectangle<int> FilterBlock::getSwitchBounds() const
{
    // In the parent's coordinates, 64 by 14 px and 4 px away from the plot's right and bottom
    // edges. Painting has to subtract the position again.
    const auto corner = getPlot().getBottomRight().toInt() + getPosition();
    return hasRoom() ? juce::Rectangle (corner.x - 68, corner.y - 18, 64, 14) : juce::Rectangle<int>();
}

void FilterBlock::flipSwitch()
{
    showPost = ! showPost;
    repaint();
}

//==============================================================================
void FilterBlock::paint (juce::Graphics& g)
{
    paintFrame (g, "FILTER", synthColours::caption, routingNames[(size_t) settings.routing]);

    if (! hasRoom())
        return;

    paintGrid (g);
    spectrum.paint (g, getPlot());
    paintCurves (g);
    paintSwitch (g);
}

void FilterBlock::paintGrid (juce::Graphics& g) const
{
    const auto plot = getPlot(), theSwitch = (getSwitchBounds() - getPosition()).toFloat();
    g.setFont (makeTrackedFont (9.0f));

    for (const auto& [frequency, label] : { std::pair { 100.0f, "100" }, { 1000.0f, "1K" }, { 10000.0f, "10K" } })
    {
        const float x = FrequencyAxis { plot.getX(), plot.getWidth() }.xOf (frequency);
        g.setColour (withAlpha (gridColour, 76));
        g.drawVerticalLine ((int) x, plot.getY(), plot.getBottom());
        g.setColour (withAlpha (synthColours::caption, 166));

        // A label that would run into the switch moves up to 2 px above it.
        const juce::Rectangle place (x + 2.0f, plot.getBottom() - 12.0f, 28.0f, 11.0f);
        drawText (g,
                  label,
                  place.intersects (theSwitch) ? place.withBottomY (theSwitch.getY() - 2.0f) : place,
                  juce::Justification::bottomLeft);
    }

    g.setColour (withAlpha (gridColour, 64));
    g.drawHorizontalLine ((int) levels.yOf (0.0f, plot), plot.getX(), plot.getRight());
}

void FilterBlock::paintCurves (juce::Graphics& g) const
{
    const auto strokeGlowing = [&] (const juce::Path& curve, float thickness, juce::Colour colour) {
        stroke (g, curve, thickness + 2.5f, withAlpha (colour, 41));
        stroke (g, curve, thickness, colour);
    };

    // From faint to strong: the set curves lie lowest, the live ones cover them, and the combined
    // curve comes last and thickest.
    for (size_t i = 0; i < setCurves.size(); ++i)
    {
        g.setColour (withAlpha (colourOfFilter (i), 33));
        drawThinCurve (g, setCurves[i]);
    }

    for (size_t i = 0; i < liveCurves.size(); ++i)
        strokeGlowing (liveCurves[i], 1.6f, colourOfFilter (i));

    strokeGlowing (routedCurve, 2.4f, synthColours::brightLamp);
}

void FilterBlock::paintSwitch (juce::Graphics& g) const
{
    constexpr float corner = 3.0f;
    const auto whole = (getSwitchBounds() - getPosition()).toFloat();
    // The halves meet at the centre; the chosen one is filled and has its name in full white,
    // while the other's is dimmed.
    const auto left = whole.withRight (whole.getCentreX()), right = whole.withLeft (whole.getCentreX());

    g.setColour (withAlpha (juce::Colours::black, 89));
    g.fillRoundedRectangle (whole, corner);
    g.setColour (juce::Colour (0x8c7799bb));
    g.fillRoundedRectangle (showPost ? right : left, corner);
    g.setColour (withAlpha (juce::Colours::white, 64));
    g.drawRoundedRectangle (whole, corner, 1.0f);

    g.setFont (makeTrackedFont (9.0f));
    g.setColour (withAlpha (juce::Colours::white, showPost ? 115 : 255));
    drawText (g, "PRE", left, juce::Justification::centred);
    g.setColour (withAlpha (juce::Colours::white, showPost ? 255 : 115));
    drawText (g, "POST", right, juce::Justification::centred);
}

} // namespace halcyne
