// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/panels/PanelControls.h"

namespace halcyne
{

/** Arcs from a lighter to a darker shade of one colour. */
inline PanelControls::Colours shadesOf (juce::Colour accent)
{
    return { accent, accent.brighter (0.3f), accent.darker (0.3f) };
}

} // namespace halcyne
