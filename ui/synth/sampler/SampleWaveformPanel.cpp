// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/synth/sampler/SampleWaveformPanel.h"

#include "theme/DesignSystem.h"
#include "ui/synth/WheelZoom.h"

namespace halcyne
{

namespace
{
using Parameter = SampleParameter;

// Shows a sample with its markers and playheads, and lets the pointer move the markers and the
// view. The timeline joins it all: resized() sets its area, the wheel its zoom and start, and
// advanceFrame() its length and tempo. advanceFrame() also hands a copy to the wave, which lies
// beneath as a child, while paintOverChildren() draws what moves above it. A drag lasts from
// mouseDown() on a marker to mouseUp(), and meanwhile the held marker is read from the link
// instead of the player.
constexpr int margin = 4, titleHeight = 16;
constexpr float grabDistance = 8.0f;
constexpr ZoomSteps sampleZoom { .maxZoom = 64.0f, .perNotch = 1.08f };

const juce::Colour startColour { 0xff44ee44 }, endColour { 0xffee4444 }, loopColour { 0xff3388ff };

const RegisteredSourceVisualiser registration (SourceType::sample, makeSourceView<SampleWaveformPanel>);

/** "250 ms  1:1.5": the time, then bar and beat. */
juce::String describePlace (const SampleTimeline& timeline, double position)
{
    constexpr double rounding = 1.0e-4; // a marker on a bar line must not read as the end of the bar before
    // In a sample of 2 s at 120 bpm, position 0.125 is 0.25 s and half a beat, which reads as "250
    // ms  1:1.5", since bars and beats count from 1.
    const double seconds = position * timeline.seconds, beats = position * timeline.getBeats() + rounding;
    const auto time = seconds < 1.0 ? juce::String (juce::roundToInt (seconds * 1000.0)) + " ms" : juce::String (seconds, 2) + " s";
    return time + "  " + juce::String (1 + (int) (beats / SampleTimeline::beatsPerBar)) + ":"
           + juce::String (1.0 + std::fmod (beats, SampleTimeline::beatsPerBar), 1);
}

int widthOf (const juce::Graphics& g, const juce::String& text)
{
    // The text is measured in the font that g has at the moment, so a caller has to set the font
    // first.
    return juce::GlyphArrangement::getStringWidthInt (g.getCurrentFont(), text);
}
} // namespace

struct SampleWaveformPanel::Marker
{
    Parameter parameter;
    const char* label;
    juce::Colour colour;
    bool isLabelAtTop;
};

SampleWaveformPanel::SampleWaveformPanel (const SourceViewContext& context)
    : link (context), wave (sampleAccent, link.theme.getPaletteColour (DesignSystem::outline))
{
    addAndMakeVisible (wave);
}

void SampleWaveformPanel::resized()
{
    // The wave covers the whole panel, so its coordinates are those of the panel and one area
    // serves painting, markers and mouse alike.
    timeline.area = getLocalBounds().reduced (margin).withTrimmedTop (titleHeight).toFloat();
    wave.setBounds (getLocalBounds());
    showNextFrame();
}

bool SampleWaveformPanel::advanceFrame()
{
    const auto& display = link.player.getDisplay();
    const auto sample = link.player.getSampleBuffer();
    // A host tempo below 1 is replaced by 120. The lower limit also keeps the division by the
    // tempo further down away from zero.
    timeline.hostBpm = std::clamp (display.hostBpm < 1.0f ? 120.0f : (float) display.hostBpm, 1.0f, 999.0f);

    if (sample != nullptr)
    {
        const float sampleBpm = link.player.getSampleBpm (*sample);
        const bool followsTempo = link.player.getStretchMode (*sample) >= StretchMode::bpm && sampleBpm > 0.0f;
        // Stretched to the host's tempo, a sample of 4 s at 90 bpm lasts 3 s at 120 bpm: 4 * 90 /
        // 120. The comparison with >= above relies on the modes that follow the tempo coming last
        // in StretchMode.
        timeline.seconds = sample->getSeconds() * (followsTempo ? sampleBpm / timeline.hostBpm : 1.0);
    }

    // These are values that paintOverChildren() draws from; a change in one of them is reported
    // even when the wave stays as it is.
    std::vector<float> values { (float) showsLoop(), (float) display.numVoices };

    for (const auto marker : { Parameter::start, Parameter::end, Parameter::loopStart, Parameter::loopEnd })
        values.push_back (getMarkerPosition (marker));

    values.insert (values.end(), display.playheads.begin(), display.playheads.begin() + (int) display.numPlayheads);

    const bool hasMoved = shown.update (values);
    // show() stands to the left of || so that it runs in any case. The other way round, a moved
    // playhead would keep a new sample or zoom from reaching the wave.
    return wave.show ({ sample, timeline, sample != nullptr ? link.player.getMarkers (*sample).offset : 0.0 }) || hasMoved;
}

/** With its modulation, as it is played. In the hand it is where the hand has put it. */
float SampleWaveformPanel::getMarkerPosition (Parameter marker) const
{
    // Parameters are in percent, positions are shares: 25 becomes 0.25.
    return (drag.has_value() && drag->moves (marker) ? link.get (marker) : link.player.getParameters()[marker]) / 100.0f;
}

//==============================================================================
SampleMarkerDrag::Markers SampleWaveformPanel::findMarkersAt (float x) const
{
    if (! hasWave())
        return {};

    // The order settles which marker is taken where several lie together: those of the loop go
    // first, as they are also drawn on top. The comparison with end relies on start and end coming
    // before the loop markers in SampleParameter.
    for (const auto marker : { Parameter::loopStart, Parameter::loopEnd, Parameter::start, Parameter::end })
        if ((showsLoop() || marker <= Parameter::end) && std::abs (x - getMarkerX (marker)) < grabDistance)
            return { marker };

    // Between its two markers the loop is taken as a whole, so that both move.
    if (showsLoop() && x > getMarkerX (Parameter::loopStart) && x < getMarkerX (Parameter::loopEnd))
        return { Parameter::loopStart, Parameter::loopEnd };

    return {};
}

void SampleWaveformPanel::mouseMove (const juce::MouseEvent& event)
{
    using Cursor = juce::MouseCursor;
    // The number of markers found picks the cursor: none, one, or the two of the loop.
    // findMarkersAt() must therefore not return more than two.
    constexpr Cursor::StandardCursorType cursors[] { Cursor::NormalCursor, Cursor::LeftRightResizeCursor, Cursor::DraggingHandCursor };
    setMouseCursor (cursors[findMarkersAt (event.position.x).size()]);
}

void SampleWaveformPanel::mouseDown (const juce::MouseEvent& event)
{
    drag.reset();

    if (auto markers = findMarkersAt (event.position.x); ! markers.empty())
        drag.emplace (link, std::move (markers), timeline.toPosition (event.position.x));

    repaint();
}

void SampleWaveformPanel::mouseDrag (const juce::MouseEvent& event)
{
    // hasWave() is asked again because the sample can be gone since the drag began.
    if (! drag.has_value() || ! hasWave())
        return;

    const double position = std::clamp (timeline.toPosition (event.position.x), 0.0, 1.0);
    // The nearest grid line may lie past the end: with a spacing of 0.35, position 1 snaps to 1.05
    // and is held at 1. The command key turns the grid off.
    drag->moveTo (event.mods.isCommandDown() ? position : std::min (timeline.snap (position), 1.0));
    repaint();
}

void SampleWaveformPanel::mouseUp (const juce::MouseEvent&)
{
    drag.reset();
    repaint();
}

void SampleWaveformPanel::mouseWheelMove (const juce::MouseEvent& event, const juce::MouseWheelDetails& wheel)
{
    // The share of the width at which the pointer stands, 0 at the left. An area without width
    // makes it useless, but hasWave() is asked before it is used.
    const float anchor = (event.position.x - timeline.area.getX()) / timeline.area.getWidth();

    if (hasWave() && turnWheel (timeline.zoom, timeline.viewStart, sampleZoom, anchor, wheel, event.mods.isShiftDown()))
        showNextFrame();
}

//==============================================================================
void SampleWaveformPanel::paint (juce::Graphics& g)
{
    const auto area = getLocalBounds().reduced (margin);
    g.setFont (link.theme.getRegularFont11());
    g.setColour (sampleAccent.withAlpha (0.5f));
    g.drawText ("SAMPLE - scroll to zoom, shift-scroll to pan", area.reduced (4, 1).withHeight (12), juce::Justification::centredLeft);

    if (wave.getSubject().sample == nullptr)
    {
        g.setFont (link.theme.getRegularFont12());
        g.setColour (link.theme.getPaletteColour (DesignSystem::offText));
        g.drawText ("No sample loaded", area, juce::Justification::centred);
    }
}

void SampleWaveformPanel::paintOverChildren (juce::Graphics& g)
{
    if (! hasWave())
        return;

    const auto& area = timeline.area;
    g.setFont (link.theme.getRegularFont11());

    if (showsLoop())
    {
        g.setColour (loopColour.withAlpha (0.12f));
        g.fillRect (area.getIntersection (area.withX (getMarkerX (Parameter::loopStart)).withRight (getMarkerX (Parameter::loopEnd))));
    }

    drawMarker (g, { Parameter::start, "S", startColour, true });
    drawMarker (g, { Parameter::end, "E", endColour, true });

    if (showsLoop())
    {
        drawMarker (g, { Parameter::loopStart, "LS", loopColour, false });
        drawMarker (g, { Parameter::loopEnd, "LE", loopColour, false });
    }

    drawPlayheads (g);
    g.setColour (link.theme.getPaletteColour (DesignSystem::outline).withAlpha (0.3f));
    g.drawHorizontalLine ((int) area.getCentreY(), area.getX(), area.getRight());

    if (drag.has_value())
        drawDragReadout (g);

    if (link.player.hasVoices())
    {
        g.setColour (juce::Colours::white.withAlpha (0.6f));
        g.drawText ("Voices: " + juce::String ((int) link.player.getDisplay().numVoices),
                    (int) area.getRight() - 80,
                    (int) area.getBottom() - 16,
                    74,
                    14,
                    juce::Justification::centredRight);
    }
}

/** One pixel wide, with a fainter one on each side. */
void SampleWaveformPanel::drawLine (juce::Graphics& g, float x, juce::Colour colour, float sideAlpha) const
{
    for (const int side : { -1, 0, 1 })
    {
        g.setColour (side == 0 ? colour : colour.withAlpha (sideAlpha));
        g.drawVerticalLine ((int) x + side, timeline.area.getY(), timeline.area.getBottom());
    }
}

void SampleWaveformPanel::drawMarker (juce::Graphics& g, const Marker& marker) const
{
    const auto& area = timeline.area;
    const float x = getMarkerX (marker.parameter);

    if (drag.has_value() && drag->moves (marker.parameter))
    {
        g.setColour (marker.colour.withAlpha (0.3f));
        // At x = 50.6 the glow covers pixels 47 to 53, and the line stands in its middle at 50.
        g.fillRect (area.withX (std::floor (x) - 3.0f).withWidth (7.0f));
    }

    drawLine (g, x, marker.colour, 0.5f);

    const int width = widthOf (g, marker.label) + 4;
    const int y = marker.isLabelAtTop ? (int) area.getY() : (int) area.getBottom() - 14;
    g.setColour (juce::Colours::white);
    g.drawText (marker.label, (int) x - width / 2, y, width, 12, juce::Justification::centred);
}

void SampleWaveformPanel::drawPlayheads (juce::Graphics& g) const
{
    const auto& display = link.player.getDisplay();
    const bool areVoices = display.numVoices > 0;

    for (const float position : std::span (display.playheads).first ((size_t) (int) display.numPlayheads))
        if (const float x = timeline.toX (position); timeline.shows (x))
            drawLine (g, x, juce::Colours::white.withAlpha (areVoices ? 0.6f : 1.0f), areVoices ? 0.15f : 0.27f);
}

void SampleWaveformPanel::drawDragReadout (juce::Graphics& g) const
{
    const auto text = describePlace (timeline, drag->getPosition());
    const float width = (float) widthOf (g, text) + 8.0f;
    // The readout stands above the wave: with the area starting at y = 20 it covers 2 to 18.
    // Extending the limits up to the panel's top edge allows that, while at the sides it is pushed
    // back into the wave.
    const auto box = juce::Rectangle (timeline.toX (drag->getPosition()) - width / 2.0f, timeline.area.getY() - 18.0f, width, 16.0f)
                         .constrainedWithin (timeline.area.withTop (0.0f));

    g.setColour (link.theme.getPaletteColour (DesignSystem::tooltipBackground));
    g.fillRoundedRectangle (box, 4.0f);
    g.setColour (juce::Colours::white);
    g.drawText (text, box, juce::Justification::centred);
}

} // namespace halcyne
