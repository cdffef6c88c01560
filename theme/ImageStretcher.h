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
    std::vector<juce::uint8> wideRows;
};

/** A share, 0..1, of the way from one picture to another. All three have the same format and size. */
void blendImages (const juce::Image& from, const juce::Image& to, float share, juce::Image& destination);

} // namespace halcyne
