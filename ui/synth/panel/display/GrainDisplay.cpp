// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/synth/panel/display/GrainDisplay.h"

#include "processor/TransformerProcessor.h"
#include "theme/Curves.h"
#include "theme/ThinCurve.h"

namespace halcyne
{

namespace
{
using synthMath::clamp01, synthMath::pi;

// In milliseconds. The fade is the last part of the notice's length, and the interval runs from
// the start of one notice to the earliest start of the next.
constexpr double noticeLength = 1500.0, noticeFade = 300.0, noticeInterval = 10000.0;
const juce::Colour beatYellow { 0xffffd400 };

/** A grain's envelope over a box: it rises and falls like half a cosine. */
juce::Path makeGrainShape (juce::Rectangle<float> box, float attack, float release)
{
    juce::Path shape;
    shape.startNewSubPath (box.getBottomLeft());

    const auto addSlope = [&] (float left, float width, float fromY, float toY) {
        // About one step for every two pixels; the limits keep a narrow slope curved and a wide
        // one cheap.
        const int numSteps = juce::jlimit (2, 16, (int) (0.5f * width));

        for (int i = 0; i <= numSteps; ++i)
        {
            const float share = (float) i / (float) numSteps;
            // The cosine turns the share into a height of 0..1 that is level at both ends: a share
            // of 0.25 gives about 0.15, and 0.5 gives 0.5.
            shape.lineTo (left + share * width, juce::jmap (0.5f - 0.5f * std::cos (pi * share), fromY, toY));
        }
    };

    const float rise = box.getWidth() * clamp01 (attack), fall = box.getWidth() * clamp01 (release);
    addSlope (box.getX(), rise, box.getBottom(), box.getY());
    // The fall never starts before the rise has ended, so long slopes can't make the outline turn
    // back. Where they leave a gap, the line to the fall's first point forms the flat top.
    addSlope (juce::jmax (box.getRight() - fall, box.getX() + rise), fall, box.getY(), box.getBottom());
    shape.closeSubPath();
    return shape;
}
} // namespace

// Gathers all that paint() will draw and tells whether a repaint is due. The list is evaluated in
// full and from left to right, so no reading is skipped once a change is found, and the notice
// sees the new grains and settings. Having had grains counts too: the frame after the last one
// must still clear its marker.
bool GrainDisplay::update (double elapsedMilliseconds)
{
    const bool hadGrains = ! grains.empty();
    readGrains();

    const bool changes[] {
        hadGrains, ! grains.empty(), readSample(), renew (settings, readSettings()), advanceNotice (elapsedMilliseconds)
    };
    return std::ranges::count (changes, true) > 0;
}

void GrainDisplay::readGrains()
{
    const auto& snapshot = context.synth.grainDisplaySnapshot[(size_t) oscillator];
    // Bounds the loop below, whatever count the snapshot holds. The rest of the sounding grains
    // become the number in the notice.
    const int numShown = juce::jlimit (0, SynthDisplay::Grains::maxShown, (int) snapshot.numShown);
    numHiddenGrains = snapshot.numSounding - numShown;
    grains.clear();

    for (size_t i = 0; i < (size_t) numShown; ++i)
    {
        const auto& r = snapshot.records[i];
        // Filled by position, so the order must match the fields of Grain: progress becomes the
        // phase, increment the rate.
        grains.push_back ({ r.start, r.length, r.progress, r.increment, r.frequency, r.attack, r.release, snapshot.tags[i] });
    }
}

GrainDisplay::Settings GrainDisplay::readSettings() const
{
    constexpr float sameTempo = 0.05f;
    const auto slot = context.synth.getOscSlot (oscillator);
    const float tempo = context.processor.getTransport().getSteadyTempo();
    // A stretch made for 120 BPM still fits a host at 120.04 but not one at 120.1. Without a
    // usable tempo nothing fits.
    const bool fitsTempo = tempo > 1.0f && slot.bakedStretch && std::abs (slot.bakedHostBpm - tempo) <= sameTempo;
    const char* status = slot.sourceBpm <= 0.0f ? "SET SRC BPM TO STRETCH" : (fitsTempo ? nullptr : "TIME STRETCHING...");

    return { .spread = parameter ("_grain_spread").getFraction(),
             .bakedTempo = slot.bakedHostBpm,
             .trimmedAway = parameter ("_offset").getFraction() + parameter ("_inset").getFraction(),
             .showsAllNotes = context.synth.grainViewAllNotes[(size_t) oscillator],
             .stretchStatus = slot.stretchRequested ? status : nullptr };
}

/** The notice of grains that are left out shows for a moment, now and then. True while it does. */
bool GrainDisplay::advanceNotice (double elapsedMilliseconds)
{
    // Taken before the changes below, so the frame in which the notice ends is still reported and
    // gets painted without it.
    const bool wasShown = noticedGrains > 0;
    noticeAge += elapsedMilliseconds;

    if (noticeAge >= noticeLength || ! settings.showsAllNotes)
        noticedGrains = 0;

    // Comes after the reset, so a new notice can start in the same call. The age begins at
    // infinity, which lets the first one appear as soon as grains are hidden. The number is frozen
    // at that moment; it stays for 1.5 s and can return 10 s after it started.
    if (noticeAge >= noticeInterval && settings.showsAllNotes && numHiddenGrains > 0)
        std::tie (noticeAge, noticedGrains) = std::pair (0.0, numHiddenGrains);

    return wasShown;
}

//==============================================================================
void GrainDisplay::paint (juce::Graphics& g, const DisplayScreen& screen)
{
    const auto axes = makeAxes (screen);
    drawCentreLine (g, axes.area);

    // Everything further down needs a sample: the outline reads its frames, and the grid and the
    // spread divide by its length.
    if (! hasSample())
    {
        g.setColour (synthColours::caption.withAlpha (0.4f));
        g.setFont (makeTrackedFont (12.0f));
        g.drawText ("DROP A SAMPLE TO LOAD", axes.area, juce::Justification::centred, false);
        return;
    }

    paintOutline (g, screen);
    paintBeatGrid (g, axes);
    paintStretchStatus (g, axes.area);
    paintSpread (g, axes);

    for (const auto& grain : grains)
        drawGrainMarker (g, axes, grain);

    if (screen.isLarge())
        paintNotice (g, axes.area);

    // The star marks a length shortened by the knobs. Offset and inset together may exceed the
    // whole, hence the clamp to zero seconds.
    const char* mark = settings.trimmedAway > 0.0005f ? " *" : "";
    paintLabel (g, screen, axes.area, juce::Justification::bottom, mark, clamp01 (1.0f - settings.trimmedAway) * getSeconds());
    paintTrimHandles (g, screen);
    paintPosition (g, axes);
}

void GrainDisplay::paintOutline (juce::Graphics& g, const DisplayScreen& screen)
{
    if (paintSampleZoom (g, screen))
        return;

    const auto axes = makeAxes (screen);
    // On a large screen that shows at most 90 % of the sample, the outline is measured anew for
    // the visible window.
    const bool isZoomed = screen.isLarge() && axes.window.getLength() <= 0.9f;
    const auto outline = isZoomed ? makeColumnOutline (axes) : makePeakOutline (axes);

    g.setColour (colour.withAlpha (0.2f));
    g.fillPath (outline);
    g.setColour (colour.withAlpha (isZoomed ? 0.55f : 0.5f));
    drawThinCurve (g, outline);
}

juce::Path GrainDisplay::makeColumnOutline (const Axes& axes)
{
    const int count = juce::jmax ((int) axes.area.getWidth(), 8);

    // Measuring runs over all visible frames, so the result is kept until the sample, the window
    // or the width changes. The weak pointer doesn't keep an old sample alive; once it has expired
    // it no longer equals the current one.
    if (columns.sample.lock() != reading.sample || columns.window != axes.window || (int) columns.values.size() != count)
    {
        const auto& frames = reading.sample->left;
        const auto last = (double) (frames.size() - 1);
        const auto frameAt = [&] (int column) {
            return (size_t) juce::jlimit (
                0.0, last, last * (axes.window.getStart() + (double) axes.window.getLength() * column / count));
        };
        columns = { reading.sample, axes.window, {} };

        for (int column = 0; column < count; ++column)
            columns.values.push_back (juce::FloatVectorOperations::findMinAndMax (frames.data() + frameAt (column),
                                                                                  frameAt (column + 1) - frameAt (column) + 1));
    }

    auto outline = makePolyline (2 * count, [&] (int point) {
        // Runs out along the maxima and back along the minima: with 8 columns, point 7 is the last
        // maximum, point 8 the minimum of the same column, and point 15 that of column 0.
        const int column = point < count ? point : 2 * count - 1 - point;
        const auto values = columns.values[(size_t) column];
        return juce::Point (axes.area.getX() + (float) column, axes.y (point < count ? values.getEnd() : values.getStart()));
    });

    outline.closeSubPath();
    return outline;
}

void GrainDisplay::paintBeatGrid (juce::Graphics& g, const Axes& axes) const
{
    if (! reading.isBaked)
        return;

    constexpr float zoomsForFinerTicks[] { 2.0f, 6.0f, 16.0f, 40.0f };
    // Each zoom that is exceeded doubles the ticks: a window of a tenth is a zoom of 10, which
    // passes 2 and 6 and gives 4 ticks per beat.
    const int ticksPerBeat =
        1 << std::ranges::count_if (zoomsForFinerTicks, [&] (float zoom) { return 1.0f / axes.window.getLength() > zoom; });
    // As a share of the sample: at 120 BPM with 4 ticks per beat, a tick lasts 0.125 s, or 1/64 of
    // an 8 s sample.
    const double tickLength = 60.0 / (settings.bakedTempo < 1.0f ? 120.0 : settings.bakedTempo) / ticksPerBeat / getSeconds();
    const auto area = axes.area;

    // Starts at the first tick in view, and never at 0, where the sample itself begins.
    for (int tick = juce::jmax (1, (int) std::ceil (axes.window.getStart() / tickLength));
         tick * tickLength <= axes.window.getEnd();
         ++tick)
    {
        const float x = axes.x ((float) (tick * tickLength));

        // A bar counts as four beats.
        if (tick % (4 * ticksPerBeat) == 0)
        {
            g.setColour (beatYellow.withAlpha (0.55f));
            g.fillRect (x - 0.5f, area.getY(), 2.0f, area.getHeight());
        }
        else
        {
            // Beats are strongest, then half beats, then the finer ticks: with 4 ticks per beat,
            // tick 2 is a half beat, while 1 and 3 are the faintest.
            g.setColour (beatYellow.withAlpha (tick % ticksPerBeat == 0 ? 0.3f : (2 * tick % ticksPerBeat == 0 ? 0.16f : 0.09f)));
            g.drawVerticalLine ((int) x, area.getY(), area.getBottom());
        }
    }
}

void GrainDisplay::paintStretchStatus (juce::Graphics& g, juce::Rectangle<float> area) const
{
    if (settings.stretchStatus == nullptr)
        return;

    const auto box = area.reduced (8.0f, 4.0f).withHeight (18.0f);
    g.setColour (juce::Colours::black.withAlpha (0.55f));
    g.fillRoundedRectangle (box, 3.0f);
    g.setColour (colour.brighter (0.3f));
    g.setFont (makeTrackedFont (12.0f));
    g.drawText (settings.stretchStatus, box, juce::Justification::centred, false);
}

void GrainDisplay::paintSpread (juce::Graphics& g, const Axes& axes) const
{
    constexpr double widestSeconds = 2.0; // to each side

    if (settings.spread <= 0.001f)
        return;

    const float middle = axes.x (getPlace (reading.position)),
                reach = axes.width ((float) (settings.spread * widestSeconds / getSeconds()));
    g.setColour (colour.withAlpha (0.1f));
    g.fillRect (axes.area.withX (middle - reach).withWidth (2.0f * reach).getIntersection (g.getClipBounds().toFloat()));
}

void GrainDisplay::drawGrainMarker (juce::Graphics& g, const Axes& axes, const Grain& grain) const
{
    const auto area = axes.area;
    // Colour and direction tell reversed grains only in the view of one note; with all notes
    // shown, the colour is needed to tell the notes apart.
    const bool isReversed = grain.rate < 0.0f && ! settings.showsAllNotes;
    const float start = axes.x (getPlace (clamp01 (grain.position)));
    // At least two pixels, so that a very short grain remains visible.
    const float length = juce::jmax (axes.width (getPlayedRange().getLength() * grain.length), 2.0f);
    const auto span = juce::Range<float>::between (start, isReversed ? start - length : start + length)
                          .getIntersectionWith (area.getHorizontalRange());

    if (span.isEmpty())
        return;

    // Two octaves either side of middle C reach the edges.
    const float pitch =
        grain.frequency > 1.0f ? juce::jlimit (-1.0f, 1.0f, (12.0f * std::log2 (grain.frequency / 440.0f) + 9.0f) / 24.0f) : 0.0f;
    const float height = 0.16f * area.getHeight();
    // At pitch 0 the marker stands on the centre line. In an area 100 high it is 16 high, and a
    // pitch of 0.5 puts its top at 50 - 21 - 16 = 13. The maximum keeps the highest ones inside.
    const float top = juce::jmax (area.getY(), area.getCentreY() - 0.5f * (area.getHeight() - height) * pitch - height);
    const auto shape = makeGrainShape ({ span.getStart(), top, span.getLength(), height }, grain.attack, grain.release);

    const auto base = settings.showsAllNotes
                          ? juce::Colour::fromHSV (std::fmod ((float) grain.tag * 0.137f + 0.5f, 1.0f), 0.62f, 1.0f, 1.0f)
                          : juce::Colour (isReversed ? 0xffc01515 : 0xff30d0c0);
    // Low grains are paler and darker, from half the saturation at the lowest pitch to the full
    // colour at the highest.
    const auto shade = base.withMultipliedSaturation (0.75f + 0.25f * pitch).withMultipliedBrightness (0.85f + 0.15f * pitch);
    // Swells from 0.06 at the grain's start to 0.21 halfway through, and back.
    const float alpha = 0.06f + 0.075f * (1.0f - std::cos (2.0f * pi * grain.phase));

    g.setColour (shade.withAlpha (alpha));
    g.fillPath (shape);
    g.setColour (shade.withAlpha (alpha + 0.1f));
    g.strokePath (shape, juce::PathStrokeType (0.5f));
}

void GrainDisplay::paintNotice (juce::Graphics& g, juce::Rectangle<float> area) const
{
    if (noticedGrains == 0)
        return;

    // Full strength until the last 300 ms: at an age of 1350 ms the factor is 150 / 300, half.
    g.setColour (beatYellow.withAlpha (0.9f * clamp01 ((float) ((noticeLength - noticeAge) / noticeFade))));
    g.setFont (makeTrackedFont (11.0f));
    g.drawText ("+" + juce::String (noticedGrains) + " more",
                area.withTrimmedTop (28.0f).withTrimmedRight (6.0f),
                juce::Justification::topRight,
                false);
}

} // namespace halcyne
