// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_graphics/juce_graphics.h>

namespace halcyne
{

/** Draws something that is slow to paint from a picture, which all that look alike share while they are in use.

    The function paints it within the area. The name must tell apart whatever differs at one size.
*/
void drawKeptPicture (juce::Graphics&,
                      juce::Rectangle<float> area,
                      const juce::String& name,
                      const std::function<void (juce::Graphics&)>& paint);

} // namespace halcyne
