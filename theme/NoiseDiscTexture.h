// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_graphics/juce_graphics.h>

namespace halcyne
{

/** Makes the turned and brushed metal of the knob caps: a disc of fine rings and grain, the same on every run. */
juce::Image makeNoiseDiscTexture();

} // namespace halcyne
