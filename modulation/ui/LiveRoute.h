// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "modulation/ModulationEngine.h"

namespace halcyne
{

/** The source's value at this moment, as the route reads it or as its slew lets it through. */
float getLiveSourceValue (const ModulationEngine&, const ModulationRoute&, int routeIndex) noexcept;

/** What the route adds to its target at this moment. */
float getLiveOffset (const ModulationEngine&, const ModulationRoute&, int routeIndex) noexcept;

} // namespace halcyne
