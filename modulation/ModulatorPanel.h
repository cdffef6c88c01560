// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace halcyne
{

/** The controls of one modulator in the modulation strip. */
class ModulatorPanel : public juce::Component
{
public:
    /** The patch's layers or its sidechain may have changed. */
    virtual void refreshSources() {}
};

} // namespace halcyne
