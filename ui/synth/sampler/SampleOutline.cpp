// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/synth/sampler/SampleOutline.h"

#include <juce_audio_basics/juce_audio_basics.h>

namespace halcyne
{

// Reduces each pixel column to its loudest sample and walks these heights as one closed shape,
// left to right along the top and back along the bottom. Frames beyond either end of the audio add
// a height of zero. An area less than one pixel wide yields an empty path.
juce::Path makeSampleOutline (std::span<const float> audio, juce::Range<double> frames, juce::Rectangle<float> area)
{
    const int numColumns = (int) area.getWidth();
    const auto frameAt = [&] (int column) { return (int) std::floor (frames.getStart() + frames.getLength() * column / numColumns); };
    std::vector<float> heights;

    for (int column = 0; column < numColumns; ++column)
    {
        const int first = frameAt (column);
        // Where two columns share a frame, the range still holds one: 50 frames over 100 columns
        // give column 0 the frames 0 to 1, not 0 to 0.
        const auto shown = juce::Range (0, (int) audio.size()).getIntersectionWith ({ first, std::max (frameAt (column + 1), first + 1) });
        const auto extremes =
            shown.isEmpty() ? juce::Range<float>()
                            : juce::FloatVectorOperations::findMinAndMax (audio.data() + shown.getStart(), shown.getLength());
        heights.push_back (std::max (-extremes.getStart(), extremes.getEnd()) * area.getHeight() / 2.0f);
    }

    juce::Path outline;

    if (heights.empty())
        return outline;

    outline.startNewSubPath (area.getX(), area.getCentreY() - heights.front());

    for (size_t x = 1; x < heights.size(); ++x)
        outline.lineTo (area.getX() + (float) x, area.getCentreY() - heights[x]);

    for (size_t x = heights.size(); x-- > 0;)
        outline.lineTo (area.getX() + (float) x, area.getCentreY() + heights[x]);

    outline.closeSubPath();
    return outline;
}

} // namespace halcyne
