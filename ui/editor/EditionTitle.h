// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/Edition.h"

#include <juce_graphics/juce_graphics.h>

namespace halcyne
{

/** Draws which edition this is, and its version in a quieter colour. */
void drawEditionTitle (juce::Graphics&,
                       juce::Rectangle<float> area,
                       juce::Justification,
                       Edition,
                       const juce::Font&,
                       juce::Colour versionColour);

} // namespace halcyne
