// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace halcyne
{

/** The live picture of one modulator in the modulation strip. */
class ModulatorVisualiserPanel : public juce::Component
{
};

} // namespace halcyne
