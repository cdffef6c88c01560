// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/synth/panel/display/SampleDisplay.h"

#include "dsp/SampleMath.h"
#include "theme/Curves.h"

namespace halcyne
{

namespace
{
// The least length makeAxes gives a window, which keeps Axes::width from dividing by zero when the
// trim has shrunk to nothing.
constexpr float shortestWindow = 0.0001f;

// Drops the folders, whichever slash separates them; a name without a slash passes through whole.
// Names above 30 characters keep at most 29 and gain an ellipsis, so the result never exceeds 30.
juce::String shortenName (const juce::String& path)
{
    constexpr int longest = 30;
    const auto name = path.fromLastOccurrenceOf ("/", false, false).fromLastOccurrenceOf ("\\", false, false).toUpperCase();
    return name.length() > longest ? name.substring (0, longest - 1).trimEnd() + juce::String::charToString (0x2026) : name;
}

void drawTrimHandle (juce::Graphics& g, juce::Rectangle<float> area, float x, juce::Colour colour)
{
    // A handle zoomed out of view isn't drawn. The pixel of tolerance keeps one that sits right on
    // the edge from vanishing through rounding.
    if (x < area.getX() - 1.0f || x > area.getRight() + 1.0f)
        return;

    g.setColour (colour);
    g.fillRect (x - 1.0f, area.getY(), 2.0f, area.getHeight());
    g.setColour (colour.withAlpha (0.85f));
    g.fillRoundedRectangle (x - 7.0f, area.getBottom() - 22.0f, 14.0f, 22.0f, 3.0f);
    g.setColour (juce::Colours::black.withAlpha (0.55f));

    for (const float grip : { -3.5f, -0.5f, 2.5f })
        g.fillRect (x + grip, area.getBottom() - 16.0f, 1.0f, 10.0f);
}
} // namespace

juce::Range<float> getTrimRange (const SynthPanelContext& context, int oscillator)
{
    constexpr float shortest = 0.02f;
    const auto knob = [&] (const char* suffix) { return context.parameters.ofOscillator (oscillator, suffix).getFraction(); };
    const float start = synthMath::clamp01 (readLive (context.synth, oscillator, &SynthDisplay::LiveOscillator::offset, knob ("_offset")));
    // INSET counts back from the sample's end, so 0.25 puts the end at 0.75.
    const float end = 1.0f - readLive (context.synth, oscillator, &SynthDisplay::LiveOscillator::inset, knob ("_inset"));
    // The start wins where the two cross: with a start of 0.8 and an end of 0.5, the end moves to
    // 0.82. The limit of 1 comes last, so a start above 0.98 leaves less than the shortest length,
    // and a start of 1 leaves none.
    return { start, juce::jmin (1.0f, juce::jmax (end, start + shortest)) };
}

//==============================================================================
bool SampleDisplay::readSample()
{
    const auto slot = context.synth.getOscSlot (oscillator);
    // Taken before renew overwrites the reading. Holding the old sample also keeps it alive, so a
    // new one can't turn up at the same address and pass for it.
    const auto formerSample = reading.sample;
    const bool hasChanged =
        renew (reading, { slot.current, getTrimRange (context, oscillator), slot.bakedStretch, readPosition (oscillator) });

    // The peaks depend on the sample alone, so changes of trim, stretch or position don't cost a
    // pass through all its frames.
    if (reading.sample != formerSample)
        rebuildGrainOverview();

    return hasChanged;
}

void SampleDisplay::rebuildGrainOverview()
{
    constexpr size_t numPeaks = 512;
    peaks.clear();

    // Leaves the peaks empty, which is what hasSample tests. A sample of fewer than two frames
    // thus counts as none, and the painting code can divide by the number of frames minus one.
    if (reading.sample == nullptr || reading.sample->left.size() < 2)
        return;

    const auto& frames = reading.sample->left;

    for (size_t i = 0; i < numPeaks; ++i)
    {
        // Multiplying before dividing makes neighbouring slices meet with no frame lost or counted
        // twice. With 1000 frames, the first slice is frame 0 and the second is frames 1 and 2.
        const size_t first = i * frames.size() / numPeaks, end = (i + 1) * frames.size() / numPeaks;
        peaks.push_back (samples::peakOf (frames.data() + first, (int) (end - first)));
    }
}

double SampleDisplay::getSeconds() const noexcept
{
    // The length of the whole sample, whatever the trim leaves of it.
    return hasSample() ? (double) reading.sample->left.size() / reading.sample->sampleRate : 0.0;
}

SampleDisplay::Axes SampleDisplay::makeAxes (const DisplayScreen& screen) const
{
    // The large view shows the part it has zoomed to, while the panel stretches the trimmed part
    // over its full width.
    const auto window = screen.largeWindow.value_or (reading.trim);
    return { screen.getInner(), window.withLength (juce::jmax (window.getLength(), shortestWindow)) };
}

//==============================================================================
bool SampleDisplay::paintSampleZoom (juce::Graphics& g, const DisplayScreen& screen) const
{
    constexpr float pixelsForLine = 0.25f, pixelsForDots = 3.0f, dotSize = 3.2f;
    const auto axes = makeAxes (screen);
    const auto& frames = reading.sample->left;
    const auto last = (double) (frames.size() - 1);
    // Rounding down here and up for the end takes in the frames just beyond both edges, so the
    // line runs right across the area. With 101 frames, a window of 0.255 to 0.305 gives frames 25
    // to 31.
    const auto from = (int) juce::jlimit (0.0, last, std::floor (axes.window.getStart() * last));
    const auto to = (int) juce::jlimit (0.0, last, std::ceil (axes.window.getEnd() * last));
    const float pixelsPerSample = axes.area.getWidth() / (float) juce::jmax (to - from, 1);

    // Below a quarter of a pixel per frame nothing is drawn, and the caller can fall back on the
    // outline. An area 800 pixels wide shows the frames themselves up to 3200 steps.
    if (! screen.isLarge() || pixelsPerSample < pixelsForLine)
        return false;

    const auto pointAt = [&] (int i) {
        // The subtraction is done in double, and only the small difference becomes a float. Deep
        // in a long sample, neighbouring frames could otherwise fall on the same place.
        const auto fromLeft = (float) ((from + i) / last - axes.window.getStart());
        return juce::Point (axes.area.getX() + axes.width (fromLeft), axes.y (frames[(size_t) (from + i)]));
    };

    drawCentreLine (g, axes.area, 0.18f);
    g.setColour (colour.withAlpha (0.85f));
    g.strokePath (makePolyline (to - from + 1, pointAt), juce::PathStrokeType (1.2f));
    g.setColour (colour);

    // The first condition is the same on each round, so frames closer than 3 pixels get no dots at
    // all.
    for (int i = 0; pixelsPerSample >= pixelsForDots && i <= to - from; ++i)
        g.fillEllipse (juce::Rectangle (dotSize, dotSize).withCentre (pointAt (i)));

    return true;
}

juce::Path SampleDisplay::makePeakOutline (const Axes& axes) const
{
    const auto count = (int) peaks.size();

    auto outline = makePolyline (2 * count, [&] (int point) {
        const bool isOnTop = point < count;
        // The first half of the points runs along the top from left to right, the second half back
        // along the mirrored bottom. With 512 peaks, points 511 and 512 both use peak 511, and
        // point 1023 returns to peak 0.
        const int i = isOnTop ? point : 2 * count - 1 - point;
        return juce::Point (axes.x ((float) i / (float) (count - 1)), axes.y (isOnTop ? peaks[(size_t) i] : -peaks[(size_t) i]));
    });

    outline.closeSubPath();
    return outline;
}

void SampleDisplay::paintPosition (juce::Graphics& g, const Axes& axes) const
{
    g.setColour (juce::Colours::white.withAlpha (0.9f));
    // The position counts within the played range: 0.5 in a trim of 0.2 to 0.6 lies at 0.4 of the
    // sample. In a baked sample it lies at 0.5.
    g.drawVerticalLine ((int) axes.x (getPlace (reading.position)), axes.area.getY(), axes.area.getBottom());
}

void SampleDisplay::paintTrimHandles (juce::Graphics& g, const DisplayScreen& screen) const
{
    if (! screen.isLarge())
        return;

    const auto axes = makeAxes (screen);
    const float start = axes.x (reading.trim.getStart()), end = axes.x (reading.trim.getEnd());

    g.setColour (juce::Colours::black.withAlpha (0.35f));
    // Darkens what the trim cuts off on the left, and the next line does so on the right. The
    // intersection keeps the shade inside the area when a handle lies outside the zoomed window.
    g.fillRect (axes.area.getIntersection (axes.area.withRight (start)));
    g.fillRect (axes.area.getIntersection (axes.area.withLeft (end)));
    drawTrimHandle (g, axes.area, start, juce::Colour (0xff33ff66));
    drawTrimHandle (g, axes.area, end, juce::Colour (0xffff3b30));
}

void SampleDisplay::paintLabel (juce::Graphics& g,
                                const DisplayScreen& screen,
                                juce::Rectangle<float> area,
                                int verticalPlace,
                                const char* mark,
                                double seconds) const
{
    if (! hasSample() || reading.sample->name.isEmpty())
        return;

    if (screen.isLarge())
        area.reduce (10.0f, 0.0f); // clear of the handles' grips

    g.setColour (juce::Colour (0xebe6ebf2));
    g.setFont (makeTrackedFont (screen.isLarge() ? 14.0f : juce::jmax (11.0f * screen.panelScale.y, 9.0f)));
    // The mark is added after the name is shortened, so a long name can't push it out of the text.
    g.drawText (shortenName (reading.sample->name) + mark, area.withTrimmedLeft (1.0f), juce::Justification::left | verticalPlace, false);
    g.drawText (juce::String (seconds, 1) + "s", area, juce::Justification::right | verticalPlace, false);
}

} // namespace halcyne
