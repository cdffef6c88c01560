// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/delays/granular/GranularVisualiserPanel.h"

#include "theme/Curves.h"

namespace halcyne
{

namespace
{
// Draws the recording as a mirrored outline with beat lines behind it and the grains on top.
// Everything shares one time axis: the right edge is now, and the width stands for the samples
// recorded so far, so a distance in samples becomes pixels by way of width / filled. The paint
// methods read the engine's display, recording and settings anew in each frame and keep nothing of
// their own. Later layers cover earlier ones, so the order of calls in paint() matters.
constexpr size_t numPeaks = 512;
constexpr size_t numGrainsDrawn = 12; // of each stream; more would hide the recording
constexpr juce::uint32 reverseColour = 0xffc01515, beatColour = 0xffd0d8e0;
} // namespace

GranularVisualiserPanel::GranularVisualiserPanel (DesignSystem& themeToUse, const GranularTransformer& engineToShow)
    : EngineVisualiser (themeToUse, engineToShow), engine (engineToShow)
{
}

bool GranularVisualiserPanel::advanceFrame()
{
    // The answer rests on two numbers of the recording, its shown length and its outline position.
    const auto& recording = engine.getCore().getRecording();
    return shown.update ({ (float) recording.getShownLength(), (float) recording.getOutlinePosition() });
}

int GranularVisualiserPanel::countGrains() const
{
    int count = 0;

    // A slot with length 0 holds no grain. Every slot of both streams is looked at, so the number
    // may be higher than that of the shapes drawn, which stop at numGrainsDrawn for each stream.
    for (const auto& stream : engine.getCore().getDisplay().streams)
        count += (int) std::ranges::count_if (stream, [] (const auto& grain) { return grain.length > 0; });

    return count;
}

void GranularVisualiserPanel::paint (juce::Graphics& g)
{
    const auto area = getLocalBounds().toFloat().reduced (4.0f);
    const auto& display = engine.getCore().getDisplay();
    const auto filled = (float) engine.getCore().getRecording().getShownLength();
    const float seconds = filled / display.sampleRate;

    // The margin of 4 px on each side leaves nothing of a panel that is 8 px wide or high, or
    // less.
    if (area.isEmpty())
        return;

    if (filled > 0.0f)
    {
        paintBeats (g, area, seconds);
        paintRecording (g, area);
    }

    g.setColour (primary.withAlpha (0.55f));
    g.fillRect (area.withLeft (area.getRight() - 1.0f));

    // Grains are painted even when nothing has been recorded, so filled is raised to at least 1 to
    // keep paintGrain() from dividing by zero. Taking the first numGrainsDrawn slots requires each
    // stream to have at least that many.
    for (const size_t stream : { GrainEngine::forward, GrainEngine::reverse })
        for (const auto& grain : std::span (display.streams[stream]).first (numGrainsDrawn))
            paintGrain (g, area, std::max (filled, 1.0f), grain, stream == GrainEngine::forward ? primary : juce::Colour (reverseColour));

    const auto textArea = area.reduced (4.0f, 2.0f);
    g.setFont (theme.getRegularFont12());
    g.setColour (juce::Colours::white.withAlpha (0.5f));
    g.drawText (juce::String (countGrains()) + " grains", textArea, juce::Justification::bottomRight);

    // Below ten seconds one decimal is shown, and from there on the fraction is cut off: 9.4 gives
    // "9.4s" and 12.7 gives "12s".
    if (filled > 0.0f)
        g.drawText ((seconds < 10.0f ? juce::String (seconds, 1) : juce::String ((int) seconds)) + "s",
                    textArea,
                    juce::Justification::bottomLeft);
}

void GranularVisualiserPanel::paintBeats (juce::Graphics& g, juce::Rectangle<float> area, float seconds) const
{
    // Four seconds at 120 beats per minute make 8 beats, so the lines stand an eighth of the width
    // apart, counted back from the right edge.
    const float numBeats = seconds * (float) engine.getTempo() / 60.0f;

    // The width as a second limit means at most one line per pixel, however many beats there are.
    // The body runs only if numBeats is at least 1, so the division by it is sound.
    for (int beat = 1; (float) beat <= std::min (numBeats, area.getWidth()); ++beat)
    {
        // Every fourth line is stronger, counted from now and not from the host's bars.
        g.setColour (juce::Colour (beatColour).withAlpha (beat % 4 == 0 ? 0.23f : 0.12f));
        g.fillRect (area.withX (std::floor (area.getRight() - area.getWidth() * (float) beat / numBeats)).withWidth (1.0f));
    }
}

void GranularVisualiserPanel::paintRecording (juce::Graphics& g, juce::Rectangle<float> area) const
{
    std::array<float, numPeaks> peaks;
    engine.getCore().getRecording().readOutline (peaks);
    const float loudest = std::ranges::max (peaks), middle = area.getCentreY();
    // The loudest peak gets 48% of the height on either side of the middle. With a height of 100
    // and a loudest peak of 0.5, reach is 96, and a peak of 0.25 stands 24 px high. Near silence
    // the divisor is 1, so that faint noise isn't blown up to full size.
    const float reach = 0.48f * area.getHeight() / (loudest > 0.0001f ? loudest : 1.0f);

    for (const float edgeY : { area.getY(), area.getBottom() })
    {
        // The same peaks are drawn twice, upwards with -1 as y grows downwards, and then downwards
        // with 1.
        const float direction = edgeY < middle ? -1.0f : 1.0f;
        const auto edge = makePolyline ((int) numPeaks,
                                        [&] (int i) {
                                            return juce::Point (area.getX() + area.getWidth() * (float) i / (numPeaks - 1),
                                                                middle + direction * reach * peaks[(size_t) i]);
                                        });

        g.setGradientFill (juce::ColourGradient::vertical (tertiary.withAlpha (0.18f), edgeY, tertiary.withAlpha (0.04f), middle));
        g.fillPath (closeCurve (edge, area, middle));
        g.setColour (secondary.withAlpha (0.5f));
        g.strokePath (edge, juce::PathStrokeType (1.0f, juce::PathStrokeType::beveled));
    }

    g.setColour (juce::Colours::white.withAlpha (0.06f));
    g.fillRect (area.withY (std::floor (middle)).withHeight (1.0f));
}

void GranularVisualiserPanel::paintGrain (juce::Graphics& g,
                                          juce::Rectangle<float> area,
                                          float filled,
                                          const GrainDisplayRecord& grain,
                                          juce::Colour colour) const
{
    const auto length = (float) (int) grain.length;
    // The distance counts samples back from now, and the length extends further into the past.
    // With 48000 samples on 400 px, a distance of 12000 and a length of 6000 put the right end 100
    // px from the edge and the left end 50 px beyond. A grain older than the recording shrinks to
    // nothing at the left edge and is skipped, as is an empty slot.
    const float right = area.getRight() - area.getWidth() * std::clamp (grain.distance / filled, 0.0f, 1.0f);
    const float left = std::max (right - area.getWidth() * length / filled, area.getX());

    if (left >= right)
        return;

    // Higher grains stand higher, and are brighter.
    const float octaves = std::log2 (std::max (0.1f, (float) grain.ratio));
    // At ratio 1 the box, 0.16 of the height, is centred on the middle; each octave moves it by
    // 0.12. The floor of 0.1 for the ratio avoids the logarithm of zero and keeps the lowest box
    // inside the area.
    const float top = std::max (area.getCentreY() - (0.12f * octaves + 0.08f) * area.getHeight(), area.getY());
    const float height = std::clamp (0.5f + 0.25f * octaves, 0.0f, 1.0f);
    const auto shade = colour.withMultipliedSaturation (0.5f + 0.5f * height).withMultipliedBrightness (0.7f + 0.3f * height);
    // The opacity swells and fades with the grain: 0.1 at progress 0, 0.36 at 0.5 and 0.1 again at
    // 1.
    const float opacity = 0.1f + 0.13f * (1.0f - std::cos (juce::MathConstants<float>::twoPi * grain.progress));
    const auto shape =
        makeGrainShape ({ left, top, right - left, 0.16f * area.getHeight() }, length / engine.getCore().getDisplay().sampleRate);

    g.setColour (shade.withAlpha (opacity));
    g.fillPath (shape);
    g.setColour (shade.withAlpha (opacity + 0.1f));
    g.strokePath (shape, juce::PathStrokeType (0.5f));
}

/** With parabolas for the attack and the release, where there are any. */
juce::Path GranularVisualiserPanel::makeGrainShape (juce::Rectangle<float> box, float seconds) const
{
    const auto settings = engine.getSettings();
    // Attack and release together take at most 95% of the box. For a grain of 0.5 s with an attack
    // of 1 s and a release of 0.9 s, the box stands for 1.9 / 0.95 = 2 s: the attack gets 50%, the
    // release 45%, and 5% stay flat.
    const float pixelsInSecond = box.getWidth() / std::max (seconds, (settings.attack + settings.release) / 0.95f);
    const float attack = settings.attack * pixelsInSecond, release = settings.release * pixelsInSecond;
    juce::Path shape;

    if (attack <= 0.5f && release <= 0.5f)
    {
        shape.addRoundedRectangle (box, 2.0f);
        return shape;
    }

    shape.startNewSubPath (box.getBottomLeft());
    // With the control point on the floor, halfway along, the curve starts level and climbs with
    // the square of the way.
    shape.quadraticTo (box.getX() + 0.5f * attack, box.getBottom(), box.getX() + attack, box.getY());
    shape.lineTo (box.getRight() - release, box.getY());
    shape.quadraticTo (box.getRight() - 0.5f * release, box.getBottom(), box.getRight(), box.getBottom());
    shape.closeSubPath();
    return shape;
}

} // namespace halcyne
