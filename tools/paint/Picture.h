// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "tools/paint/Canvas.h"

#include <juce_graphics/juce_graphics.h>

#include <string>

namespace halcyne::paint
{

/** A picture that the build paints into a file of this name. */
struct Picture
{
    std::string name;
    std::function<juce::Image()> paint;

    /** Whatever it depends on besides the painter's own code, as text. It is painted anew when that changes. */
    std::string inputs {};
};

using Pictures = std::vector<Picture>;

Pictures topologyBackdrops();
Pictures inspireBackdrops();
Pictures spaceBackdrops();
Pictures enginePictures();
Pictures presetPictures();
Pictures panelPictures();

/** Exposes a scene of open-ended light as film would: highlights roll off and shadows keep their colour. */
juce::Image develop (const Canvas&, float exposure = 1.0f);

/** Turns a canvas whose light lies in 0..1 into a picture as it is. */
juce::Image print (const Canvas&);

} // namespace halcyne::paint
