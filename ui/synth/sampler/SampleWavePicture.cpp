// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/synth/sampler/SampleWavePicture.h"

#include "ui/synth/sampler/SampleOutline.h"

namespace halcyne
{

// Draws the wave and its grid, and lets the mouse through to what lies beneath. show() compares
// the new subject with the one held and asks for a repaint only if they differ. paint() then turns
// the view into a range of frames, fills and strokes their outline and lays the grid on top;
// without a sample it draws nothing.
SampleWavePicture::SampleWavePicture (juce::Colour wave, juce::Colour grid) : waveColour (wave), gridColour (grid)
{
    setInterceptsMouseClicks (false, false);
    setBufferedToImage (true);
}

bool SampleWavePicture::show (Subject next)
{
    if (next == subject)
        return false;

    subject = std::move (next);
    repaint();
    return true;
}

void SampleWavePicture::paint (juce::Graphics& g)
{
    const auto& [sample, timeline, offset] = subject;

    if (sample == nullptr)
        return;

    const double length = sample->getNumSamples();
    // With 48000 frames, a zoom of 4 and a view that starts at 0.5, this is 24000 to 36000, before
    // the offset.
    const auto frames = juce::Range<double>::withStartAndLength (timeline.viewStart * length + std::round (offset), length / timeline.zoom);
    const auto outline =
        makeSampleOutline (sample->getChannel (0), frames, timeline.area.reduced (0.0f, 0.05f * timeline.area.getHeight()));

    g.setColour (waveColour.withAlpha (0.5f));
    g.fillPath (outline);
    g.setColour (waveColour.withAlpha (0.8f));
    g.strokePath (outline, juce::PathStrokeType (1.0f, juce::PathStrokeType::beveled));
    paintGrid (g);
}

void SampleWavePicture::paintGrid (juce::Graphics& g) const
{
    const auto& timeline = subject.timeline;
    const int perBar = timeline.getLinesPerBar();
    const double spacing = timeline.getSpacing (perBar);
    const double viewEnd = timeline.viewStart + 1.0 / timeline.zoom;

    // Counting from 1 leaves out the line at the very start of the sample.
    for (int i = std::max (1, (int) std::ceil (timeline.viewStart / spacing)); i * spacing <= viewEnd; ++i)
    {
        const float alpha = i % perBar == 0       ? 0.35f
                            : i * 4 % perBar == 0 ? 0.2f
                            : i * 8 % perBar == 0 ? 0.1f
                                                  : 0.06f;
        g.setColour (gridColour.withAlpha (alpha));
        g.drawVerticalLine ((int) timeline.toX (i * spacing), timeline.area.getY(), timeline.area.getBottom());
    }
}

} // namespace halcyne
