// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_graphics/juce_graphics.h>

#include <vector>

namespace halcyne
{

/** Stretches a small, soft picture over a large one in a fraction of the time that drawing it would take.

    Both have the same format. Each row is widened once; the rows between are blends of two wide ones.
*/
class ImageStretcher
{
public:
    void stretch (const juce::Image& source, juce::Image& destination);

private:
    void widen (const juce::uint8* source, int sourceWidth, juce::uint8* destination, int width, int bytesPerPixel) const noexcept;

    std::vector<juce::uint8> wideRows;
};

} // namespace halcyne
