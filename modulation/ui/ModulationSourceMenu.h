// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "modulation/ModulationSources.h"
#include "plugin/Edition.h"

#include <juce_gui_basics/juce_gui_basics.h>

namespace halcyne
{

struct ModulationSourceId
{
    ModulationKind kind = ModulationKind::none;
    int index = -1;

    bool operator== (const ModulationSourceId&) const = default;
};

/** Lists the sources from which a knob has no route yet, under "+ Add source...". Only the synthesiser's knobs can take
    the sources of its voices. */
void fillAddSourceBox (juce::ComboBox&, Edition, bool takesVoiceSources, const std::vector<ModulationSourceId>& taken);

/** The source that the box stands at. */
ModulationSourceId getChosenSource (const juce::ComboBox&);

/** What a route's depth can pass through: nothing, a slew, or another source. */
juce::PopupMenu makeViaMenu (Edition, const ModulationRoute&, std::function<void (ModulationSourceId)> onChosen);

juce::PopupMenu makeScaleMenu (int currentScale, std::function<void (int scale)> onChosen);

} // namespace halcyne
