// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "modulation/ModulationRoute.h"

#include <juce_core/juce_core.h>

namespace halcyne
{

/** What a route does to its source's value on the way to its target.

    The engine, the displays and the synthesiser's voices all compute with these functions.
*/
namespace routeMath
{
/** Routes and vias read most sources as 0..1; macros are that already. */
float toUnipolar (float value, ModulationKind) noexcept;

/** Steps a value; a unipolar one never reaches 1. */
float quantise (float value, int steps, bool bipolar) noexcept;

/** Quantise, or else the scale. */
float snap (float value, const ModulationRoute&) noexcept;

/** One block of a SMOOTH or SLOW via. Returns the new state, which is also the output. */
float slew (float value, float state, ModulationKind via, float amount, float blockSeconds) noexcept;

/** What a via source leaves of the depth. */
float viaFactor (float viaValue, ModulationKind viaKind, float amount) noexcept;

inline bool isSlew (ModulationKind via) noexcept { return via == ModulationKind::smooth || via == ModulationKind::slow; }

inline bool isViaSource (ModulationKind via) noexcept { return via >= ModulationKind::lfo && via <= ModulationKind::voice; }
} // namespace routeMath

/** How many semitones a pitch parameter spans; 0 for any other. */
float pitchRangeForParameterId (const juce::String& id) noexcept;

} // namespace halcyne
