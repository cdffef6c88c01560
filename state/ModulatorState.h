// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "state/PoolValues.h"

#include <juce_data_structures/juce_data_structures.h>

namespace halcyne
{

class HostParameters;
class ModulationEngine;

/** The element with the settings of all twelve modulators, as the pool holds them. */
juce::ValueTree writeModulators (const ModulationEngine&, const HostParameters&);

/** The pool values that such an element stands for. What it doesn't name is not among them. */
PoolValues readModulators (const juce::ValueTree&, const ModulationEngine&);

} // namespace halcyne
