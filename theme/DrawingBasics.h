// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "resources/Resources.h"

#include <juce_graphics/juce_graphics.h>

namespace halcyne
{

// The small things that every painter needs.

inline juce::Colour whiteAt (float alpha) noexcept
{
    return juce::Colours::white.withAlpha (alpha);
}

inline juce::Colour blackAt (float alpha) noexcept
{
    return juce::Colours::black.withAlpha (alpha);
}

/** The bounds of a circle. */
inline juce::Rectangle<float> circleAround (juce::Point<float> centre, float diameter) noexcept
{
    return juce::Rectangle (diameter, diameter).withCentre (centre);
}

/** A picture that is compiled in, decoded once for all who show it. A null image when there is none of that name. */
inline juce::Image loadPicture (std::string_view name)
{
    const auto file = resources::find (name);
    return file ? juce::ImageCache::getFromMemory (file.data, (int) file.size) : juce::Image();
}

} // namespace halcyne
