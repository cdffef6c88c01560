// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_graphics/juce_graphics.h>

namespace halcyne::exciterColours
{

// Each section has one colour in all of the exciter's pictures.
inline const juce::Colour low (0xffe0443c), high (0xfff5d33b), clarity (0xff6ec6f0);

} // namespace halcyne::exciterColours
