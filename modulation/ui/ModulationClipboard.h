// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "modulation/ModulationEngine.h"

namespace halcyne::modulationClipboard
{

/** Keeps the routes into a slot, for any editor of this plug-in. */
void copy (const ModulationEngine&, int slot);

/** Puts the kept routes in place of those into the slot; false, and no change, when there are none. Only the
    synthesiser's parameters can take routes from the sources of its voices. */
bool paste (ModulationEngine&, int slot, bool takesVoiceSources);

} // namespace halcyne::modulationClipboard
