// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/delays/pitch/PitchShifterVisualiser.h"

#include "dsp/pitch/Pitches.h"
#include "theme/Curves.h"
#include "theme/ThinCurve.h"

#include <numeric>

namespace halcyne
{

namespace
{
// Shows the latest output as three overlaid traces and, in front of them, a wheel of twelve
// intervals with a readout in its middle. advanceFrame fetches the samples and smooths their
// level, and paint uses both together with the interval that the core has glided to. The wheel
// folds the shift into one octave, while the readout keeps its sign and octaves.
constexpr int octave = 12;

void drawCentred (juce::Graphics& g, const juce::String& text, juce::Point<float> centre, float width, float height)
{
    g.drawText (text, juce::Rectangle (width, height).withCentre (centre), juce::Justification::centred);
}
} // namespace

PitchShifterVisualiser::PitchShifterVisualiser (DesignSystem& themeToUse, const PitchShifterTransformer& engineToShow)
    : EngineVisualiser (themeToUse, engineToShow), engine (engineToShow)
{
}

bool PitchShifterVisualiser::advanceFrame()
{
    engine.getLatestOutput().readLatest (samples);
    const float energy = std::inner_product (samples.begin(), samples.end(), samples.begin(), 0.0f);
    // Moves a fifth of the way to the root mean square of the samples each frame, so the
    // brightness follows the sound without flicker.
    level += 0.2f * (std::sqrt (energy / (float) samples.size()) - level);

    // Updated on a line of its own because || would skip its second operand; this way both records
    // stay current on every frame.
    const bool hasNewSamples = shownSamples.update (samples);
    return shown.update ({ level, engine.getCore().getCurrentShift() }) || hasNewSamples;
}

void PitchShifterVisualiser::paint (juce::Graphics& g)
{
    const auto area = getLocalBounds().toFloat().reduced (2.0f);

    // Below this size the traces and the wheel have no room, so nothing is drawn.
    if (area.getWidth() < 60.0f || area.getHeight() < 40.0f)
        return;

    // The trace that lags most is the tallest and goes first; the later, flatter ones lie over it.
    paintTrace (g, area, longestLag, 1.0f, secondary.withAlpha (0.25f));
    paintTrace (g, area, longestLag / 2, 0.7f, primary.withAlpha (0.18f));
    paintTrace (g, area, 0, 0.5f, tertiary.withAlpha (0.12f));

    const auto settings = engine.getSettings();
    // The wheel and the readout need a whole semitone, so the gliding interval is snapped to the
    // chosen scale and cast to int.
    const auto shift = (int) snapNoteToScale (engine.getCore().getCurrentShift(), pitchScales[(size_t) settings.scale]);
    // The smaller limit wins: an area of 400 by 200 allows 84 by height and 72 by width, so the
    // radius is 72.
    const float radius = std::min (0.42f * area.getHeight(), 0.18f * area.getWidth());
    paintWheel (g, area.getCentre(), radius, shift, settings.scale);
    paintReadout (g, area.getCentre(), radius, shift, settings);
}

void PitchShifterVisualiser::paintTrace (juce::Graphics& g, juce::Rectangle<float> area, int lag, float height, juce::Colour colour) const
{
    const int numPoints = std::min ((int) area.getWidth(), traceLength);
    // Counts back from the newest sample. With 512 points and a lag of 60 this is exactly the
    // start of the buffer, whose size is the sum of the two; a longer lag would read before it.
    const float* first = samples.data() + samples.size() - lag - numPoints;
    const float middle = area.getCentreY();

    const auto trace = makePolyline (numPoints,
                                     [&] (int i) {
                                         // Positive samples go up: at height 1, a sample of 1
                                         // lands at 0.15 of the area and silence at 0.5. The clamp
                                         // keeps loud peaks inside.
                                         const float y = std::clamp (0.5f - 0.35f * height * first[i], 0.0f, 1.0f);
                                         return area.getRelativePoint ((float) i / (float) numPoints, y);
                                     });

    // The fill fades to nothing at the middle line, and both fill and line brighten with the level
    // without vanishing in silence.
    g.setGradientFill (juce::ColourGradient::vertical (
        colour.withMultipliedAlpha (2.0f * level + 0.5f), middle - 0.3f * area.getHeight(), colour.withAlpha (0.0f), middle));
    g.fillPath (closeCurve (trace, area, middle));
    g.setColour (colour.withMultipliedAlpha (1.5f * (level + 0.5f)));
    drawThinCurve (g, trace, 1.2f);
}

void PitchShifterVisualiser::paintWheel (juce::Graphics& g, juce::Point<float> centre, float radius, int shift, int scale) const
{
    constexpr float step = juce::MathConstants<float>::twoPi / octave;
    // A rectangle of no size at the centre, grown by the radius on every side.
    const auto disc = juce::Rectangle (centre, centre).expanded (radius);
    const auto white = juce::Colours::white;

    g.setColour (juce::Colours::black.withAlpha (0.7f));
    g.fillEllipse (disc.expanded (4.0f));
    g.setFont (juce::FontOptions (10.0f));

    for (int interval = 0; interval < octave; ++interval)
    {
        const float angle = step * (float) interval;
        // Only the pitch class counts here, so +7, +19 and -5 all light segment 7.
        const bool isCurrent = interval == pitchClassOf (shift), isInScale = pitchScales[(size_t) scale].contains (interval);
        juce::Path segment;
        segment.addPieSegment (disc, angle - 0.4f * step, angle + 0.4f * step, 0.65f);

        // The current interval wins over membership of the scale. Row 0 means no scale, so it gets
        // no highlighted segments.
        g.setColour (isCurrent                ? primary.withAlpha (0.9f)
                     : isInScale && scale > 0 ? primary.withAlpha (0.3f)
                                              : white.withAlpha (0.06f));
        g.fillPath (segment);
        g.setColour (white.withAlpha (0.15f));
        g.strokePath (segment, juce::PathStrokeType (0.5f));
        g.setColour (white.withAlpha (isCurrent   ? 1.0f
                                      : isInScale ? 0.7f
                                                  : 0.25f));
        // 0.85 of the radius lies within the ring, which runs from 0.65 to 1.
        drawCentred (g,
                     (interval > 0 ? "+" : "") + juce::String (interval),
                     centre.getPointOnCircumference (0.85f * radius, angle),
                     20.0f,
                     12.0f);
    }
}

void PitchShifterVisualiser::paintReadout (juce::Graphics& g,
                                           juce::Point<float> centre,
                                           float radius,
                                           int shift,
                                           const PitchShifterCore::Settings& settings) const
{
    g.setFont (juce::FontOptions (16.0f, juce::Font::bold));
    g.setColour (juce::Colours::white);
    // A negative number brings its own sign, so only zero and above need the plus.
    drawCentred (g, (shift >= 0 ? "+" : "") + juce::String (shift) + " st", centre.translated (0.0f, -6.0f), 60.0f, 16.0f);

    g.setFont (juce::FontOptions (9.0f));
    g.setColour (primary.withAlpha (0.8f));
    drawCentred (g, describeInterval (shift), centre.translated (0.0f, 8.0f), 70.0f, 12.0f);

    if (settings.scale > 0)
    {
        const auto name = juce::String (pitchScales[(size_t) settings.scale].name) + (settings.makesChords ? " + CHORDS" : "");
        g.setFont (juce::FontOptions (8.0f));
        g.setColour (juce::Colours::white.withAlpha (0.4f));
        // Centred near the wheel's lower rim, clear of the two lines in the middle.
        drawCentred (g, name, centre.translated (0.0f, radius - 2.0f), 80.0f, 12.0f);
    }
}

juce::String PitchShifterVisualiser::describeInterval (int semitones)
{
    constexpr std::array names { "Unison", "Minor 2nd", "Major 2nd", "Minor 3rd", "Major 3rd", "Perfect 4th",
                                 "Tritone", "Perfect 5th", "Minor 6th", "Major 6th", "Minor 7th", "Major 7th" };
    // The interval is always counted upwards, so a downward shift takes a lower octave: -1 gives
    // interval 11 and (-1 - 11) / 12 = -1 octaves, which reads "Major 7th -1oct". Taking the
    // interval off first makes the division exact.
    const int interval = pitchClassOf (semitones), octaves = (semitones - interval) / octave;
    const juce::String name (names[(size_t) interval]), count (std::abs (octaves));

    if (octaves == 0)
        return name;

    // Whole octaves are named without a direction: 12 and -12 both give "1 Octave", and the sign
    // stands in the line above.
    if (interval == 0)
        return count + (std::abs (octaves) > 1 ? " Octaves" : " Octave");

    return name + (octaves > 0 ? " +" : " -") + count + "oct";
}

} // namespace halcyne
