// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/panels/ShownValues.h"
#include "ui/synth/sampler/SampleMarkerDrag.h"
#include "ui/synth/sampler/SampleWavePicture.h"

namespace halcyne
{

/** The visualiser of a sample: its wave over a grid of beats, the playheads, and markers that can be dragged.
    The wheel zooms and pans. */
class SampleWaveformPanel final : public TransformerVisualiserPanel
{
public:
    // Takes in pointer, wheel and frame updates and turns them into one shared view of the sample.
    // The mouse methods change the drag or the view, advanceFrame() brings in what the player is
    // doing, and the two paint methods draw under and over the wave. Members are built in the
    // order declared, and wave takes a colour from the theme in link, so link has to come before
    // it.
    explicit SampleWaveformPanel (const SourceViewContext&);

    void paint (juce::Graphics&) override;
    void paintOverChildren (juce::Graphics&) override;
    void resized() override;

    void mouseMove (const juce::MouseEvent&) override;
    void mouseDown (const juce::MouseEvent&) override;
    void mouseDrag (const juce::MouseEvent&) override;
    void mouseUp (const juce::MouseEvent&) override;
    void mouseWheelMove (const juce::MouseEvent&, const juce::MouseWheelDetails&) override;

private:
    struct Marker;

    bool advanceFrame() override;

    // The sample on screen counts here, not the one in the player. The width of at least 1 keeps
    // toPosition() from dividing by zero.
    bool hasWave() const { return wave.getSubject().sample != nullptr && timeline.area.getWidth() >= 1.0f; }
    bool showsLoop() const { return isLooping (link.player.getPlayMode()); }
    float getMarkerPosition (SampleParameter) const;
    float getMarkerX (SampleParameter marker) const { return timeline.toX (getMarkerPosition (marker)); }
    SampleMarkerDrag::Markers findMarkersAt (float x) const;

    void drawLine (juce::Graphics&, float x, juce::Colour, float sideAlpha) const;
    void drawMarker (juce::Graphics&, const Marker&) const;
    void drawPlayheads (juce::Graphics&) const;
    void drawDragReadout (juce::Graphics&) const;

    const SampleLink link;
    SampleTimeline timeline;
    SampleWavePicture wave;
    std::optional<SampleMarkerDrag> drag;
    ShownValues shown { 1.0e-6f };
};

} // namespace halcyne
