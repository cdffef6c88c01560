// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/dynamics/compressor/CompressorVisualiserPanel.h"

#include "engines/dynamics/compressor/CompressorTransformer.h"
#include "engines/dynamics/Inks.h"
#include "theme/ControlStyles.h"
#include "theme/Curves.h"

namespace halcyne
{

namespace
{
using Place = juce::Justification;

// Draws the compressor's transfer curve, its level and reduction meters and a scrolling trace of
// gain reduction. Each frame copies the core's histories into members and advances the meters, and
// painting then works from those copies and the current parameters. The limits come from
// CompressorMeters, so the scales end where the meters clamp.
constexpr float lowestLevel = CompressorMeters::lowestLevel, deepestReduction = CompressorMeters::deepestReduction;
constexpr DecibelAxis levels { 0.0f, lowestLevel }, reductions { 0.0f, -deepestReduction };

// Runs from 0 at -60 dB to 1 at 0 dB: a level of -15 gives 1 - 0.25 = 0.75.
float shareOf (float level)
{
    return 1.0f - level / lowestLevel;
}

float xOf (float level, juce::Rectangle<float> graph)
{
    return graph.getX() + shareOf (level) * graph.getWidth();
}

juce::String formatMs (float milliseconds)
{
    return formatValue (milliseconds, milliseconds < 9.999f ? 1 : 0, "ms"); // 10 comes back from a host a hair short
}

/** Of all that has happened since the last frame. */
template <typename History>
float findRecentPeak (const History& history)
{
    // Nine entries of 4 ms span about 36 ms, so frames further apart than that would miss peaks.
    // The peak histories hold 16 entries, which bounds this size.
    std::array<float, 9> recent;
    history.readLatest (recent);
    return std::ranges::max (recent);
}
} // namespace

CompressorVisualiserPanel::CompressorVisualiserPanel (DesignSystem& themeToUse, const CompressorTransformer& engineToShow)
    : EngineVisualiser (themeToUse, engineToShow), engine (engineToShow)
{
}

// Returns whether the picture differs from the one last shown.
bool CompressorVisualiserPanel::advanceFrame()
{
    const auto& display = engine.getCore().getDisplay();
    display.reduction.readLatest (history);
    meters.advance (juce::Decibels::gainToDecibels (findRecentPeak (display.inputPeak)),
                    juce::Decibels::gainToDecibels (findRecentPeak (display.outputPeak)),
                    findRecentPeak (display.reduction));

    // Kept in a variable so that both updates run in every frame; joined directly by ||, a change
    // in one would skip the other and leave its shown values stale.
    const bool metersHaveMoved = shownMeters.update ({ meters.input, meters.output, meters.reduction, meters.heldReduction });
    return shownHistory.update (history) || metersHaveMoved;
}

void CompressorVisualiserPanel::paint (juce::Graphics& g)
{
    const auto frame = getLocalBounds().toFloat().reduced (1.0f);
    g.setColour (theme.getPaletteColour (DesignSystem::darkSurface));
    g.fillRoundedRectangle (frame, 8.0f);
    g.setColour (theme.getPaletteColour (DesignSystem::outline));
    g.drawRoundedRectangle (frame, 8.0f, 1.0f);

    // Each removeFrom call cuts its strip off graph, so the order fixes the layout: meters on the
    // right, history below, and what remains for the curve. The curve is painted last to lie over
    // its scales.
    auto graph = frame.reduced (9.0f);
    paintMeters (g, graph.removeFromRight (78.0f));
    graph.removeFromRight (6.0f);
    paintHistory (g, graph.removeFromBottom (34.0f));
    graph.removeFromBottom (5.0f);
    paintScales (g, graph);
    paintCurve (g, graph);
}

void CompressorVisualiserPanel::paintScales (juce::Graphics& g, juce::Rectangle<float> graph) const
{
    using Parameter = CompressorTransformer::Parameter;
    const auto& parameters = engine.getParameters();
    g.setFont (theme.getRegularFont (9.0f));

    for (const int level : { -48, -36, -24, -12 })
    {
        const float x = xOf ((float) level, graph);
        g.setColour (whiteAt (0.06f));
        drawColumn (g, graph, x);
        drawRow (g, graph, levels.yOf ((float) level, graph));
        g.setColour (whiteAt (0.35f));
        drawLabel (g, juce::String (level), { x - 12.0f, graph.getBottom() - 11.0f, 24.0f, 10.0f });
    }

    g.setColour (whiteAt (0.12f));
    // Both axes run from -60 to 0 dB, so the diagonal is where output equals input; the curve's
    // distance below it is the reduction less the make-up.
    g.drawLine ({ graph.getBottomLeft(), graph.getTopRight() });
    g.setColour (whiteAt (0.25f));
    drawColumn (g, graph, xOf (parameters[Parameter::threshold], graph));

    const auto topRow = graph.withTrimmedTop (2.0f).withHeight (11.0f);
    g.setColour (whiteAt (0.5f));
    drawLabel (g, "ATK " + formatMs (parameters[Parameter::attack]) + "   REL " + formatMs (parameters[Parameter::release]), topRow);

    g.setColour (whiteAt (0.4f));
    g.setFont (theme.getRegularFont (8.0f));
    drawLabel (g, "OUT dB", topRow.withTrimmedLeft (4.0f), Place::centredLeft);
    drawLabel (g, "IN dB", { graph.getRight() - 40.0f, graph.getBottom() - 22.0f, 36.0f, 10.0f }, Place::centredRight);
}

void CompressorVisualiserPanel::paintCurve (juce::Graphics& g, juce::Rectangle<float> graph) const
{
    const auto settings = engine.getSettings();
    // The inverse of shareOf: place 0.75 gives -60 * 0.25 = -15 dB. The clamp keeps the curve
    // inside the graph when make-up gain lifts the output above 0 dB.
    const auto yAt = [&] (float place) { return levels.clampedYOf (settings.outputAt (lowestLevel * (1.0f - place)), graph); };
    stroke (g, makeCurve (graph, yAt), 1.6f, primary);

    // The dot takes the metered input but reads its height off the static curve, so it stays on
    // the line even while the follower is still moving.
    const juce::Point operatingPoint (xOf (meters.input, graph), yAt (shareOf (meters.input)));
    fillDot (g, operatingPoint, 12.0f, primary.withAlpha (0.25f));
    fillDot (g, operatingPoint, 7.0f, primary.brighter (0.3f));
}

// The three meters stand 16 apart, with 11 left free below them for names and the rest of the
// column on the right for the level scale.
void CompressorVisualiserPanel::paintMeters (juce::Graphics& g, juce::Rectangle<float> column) const
{
    constexpr float width = 12.0f, pitch = 16.0f;
    const auto first = column.withTrimmedBottom (11.0f).withTrimmedLeft (2.0f).withWidth (width);
    const auto second = first.translated (pitch, 0.0f), third = second.translated (pitch, 0.0f);

    const auto paintMeter =
        [&] (const char* name, juce::Rectangle<float> meter, juce::Rectangle<float> bar, juce::Colour colour, int numParts) {
            g.setColour (whiteAt (0.1f));
            g.fillRoundedRectangle (meter, 2.0f);
            g.setColour (whiteAt (0.18f));

            // Only the inner divisions get a tick. Five parts of the 60 dB scale are 12 dB each,
            // and four parts of the 24 dB scale are 6 dB each.
            for (int tick = 1; tick < numParts; ++tick)
                drawRow (g, meter.withWidth (3.0f), meter.getY() + meter.getHeight() * (float) tick / (float) numParts);

            g.setColour (colour.withAlpha (0.9f));
            g.fillRoundedRectangle (bar, 2.0f);
            g.setColour (whiteAt (0.45f));
            drawLabel (g, name, { meter.getX() - 4.0f, meter.getBottom(), width + 8.0f, 10.0f });
        };

    g.setFont (theme.getRegularFont (8.0f));
    // Level bars rise from the bottom, while the reduction bar hangs from the top. Reductions are
    // stored positive and their axis runs from 0 down to -24, hence the minus sign.
    paintMeter ("IN", first, first.withTop (levels.yOf (meters.input, first)), secondary, 5);
    paintMeter ("GR", second, second.withBottom (reductions.yOf (-meters.reduction, second)), tertiary, 4);
    paintMeter ("OUT", third, third.withTop (levels.yOf (meters.output, third)), primary, 5);

    g.setColour (tertiary);
    // Two units high and centred on the held reduction, which sinks later than the bar.
    g.fillRect (second.withY (reductions.yOf (-meters.heldReduction, second) - 1.0f).withHeight (2.0f));

    g.setColour (whiteAt (0.4f));
    g.setFont (theme.getRegularFont (6.5f));

    for (const int level : { -6, -12, -18 })
        drawLabel (g,
                   juce::String (level),
                   { second.getX(), reductions.yOf ((float) level, second) - 4.0f, 11.0f, 8.0f },
                   Place::centredRight);

    g.setFont (theme.getRegularFont (7.0f));

    for (const int level : { 0, -12, -24, -36, -48, -60 })
        drawLabel (g,
                   juce::String (level),
                   { third.getX() + pitch, levels.yOf ((float) level, third) - 4.0f, 27.0f, 8.0f },
                   Place::centredLeft);
}

void CompressorVisualiserPanel::paintHistory (juce::Graphics& g, juce::Rectangle<float> strip) const
{
    g.setColour (whiteAt (0.05f));
    g.fillRoundedRectangle (strip, 3.0f);
    g.setColour (whiteAt (0.1f));

    for (const float level : { -6.0f, -12.0f, -18.0f })
        drawRow (g, strip, reductions.yOf (level, strip));

    // The 1024 entries of 4 ms fill the strip with about 4.1 seconds.
    const float entryWidth = strip.getWidth() / (float) history.size();
    g.setColour (whiteAt (0.3f));
    g.setFont (theme.getRegularFont (7.0f));

    for (const int seconds : { -1, -2, -3, -4 })
    {
        // Time counts back from the right edge: -1 second is -1 / 0.004 = -250 entries. The mark
        // at -4 seconds lies 1000 entries back, still inside the strip.
        const float x = strip.getRight() + entryWidth * (float) (seconds / CompressorCore::Display::intervalSeconds);
        drawColumn (g, strip, x);
        drawLabel (g, juce::String (seconds) + "s", { x + 2.0f, strip.getY() + 1.0f, 22.0f, 8.0f }, Place::centredLeft);
    }

    // Each point sits in the middle of its entry's width, and a reduction beyond 24 dB stays at
    // the bottom edge.
    const auto trace = makePolyline ((int) history.size(), [&] (int i) {
        return juce::Point (strip.getX() + ((float) i + 0.5f) * entryWidth, reductions.clampedYOf (-history[(size_t) i], strip));
    });

    g.setColour (tertiary.withAlpha (0.22f));
    // Closed along the top, where the reduction is 0, so the filled area grows downwards with the
    // reduction.
    g.fillPath (closeCurve (trace, strip, strip.getY()));
    stroke (g, trace, 1.2f, tertiary.withAlpha (0.85f));

    g.setColour (whiteAt (0.4f));
    g.setFont (theme.getRegularFont (7.5f));
    drawLabel (g, "GR / TIME", { strip.getX() + 3.0f, strip.getBottom() - 10.0f, 52.0f, 9.0f }, Place::centredLeft);
}

} // namespace halcyne
