// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_graphics/juce_graphics.h>

#include <array>
#include <vector>

namespace halcyne
{

/** The ring of light around a knob, as a picture that is quick to light anew.

    Where each pixel lies is worked out once; lighting an arc then only looks up colours. Angles are those of the
    framework: 0 points up and they grow clockwise.
*/
class LightRing
{
public:
    /** The colours from one end of the lit arc to the other, however long it is. */
    using Colours = std::array<juce::Colour, 48>;

    struct Shape
    {
        juce::Point<float> centre; // all in pixels of the picture
        float radius, width;
        float glow;        // how far the light reaches beyond the ring
        float middleAngle; // opposite of this the ring may end
    };

    LightRing (const Shape&, int pictureWidth, int pictureHeight);

    const juce::Image& light (float fromAngle, float toAngle, const Colours&);

private:
    struct Pixel
    {
        int x, y;
        float along;  // the ring, in pixels from the middle angle
        float beside; // distance from the ring itself
    };

    const Shape shape;
    std::vector<Pixel> pixels;
    juce::Image picture;
};

} // namespace halcyne
