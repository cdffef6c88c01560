// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_graphics/juce_graphics.h>

#include <span>

namespace halcyne
{

/** The peaks of these frames, one for each pixel column, mirrored about the middle of the area, which full scale fills.
    Frames outside the audio are silent. */
juce::Path makeSampleOutline (std::span<const float> audio, juce::Range<double> frames, juce::Rectangle<float> area);

} // namespace halcyne
