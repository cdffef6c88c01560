// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "modulation/ModulationRoute.h"

namespace halcyne
{

/** What a route does to its source's value on the way to its target.

    The engine, the displays and the synthesiser's voices all compute with these functions, in this order:
    polarity, snap, then either the slew or the via source, which scales the depth.
*/
namespace routeMath
{
/** The source's value as the route reads it: as -1..1 when it is bipolar, else as 0..1.

    A source that is fading in rests at 0 and not in the middle of its way, so it comes with its fade's level.
*/
float applyPolarity (const ModulationRoute&, float sourceValue, float fade = 1.0f) noexcept;

/** Steps the value, or else snaps it to the route's scale. */
float snap (const ModulationRoute&, float value) noexcept;

/** True when the route goes through a slew and not through a via source. */
bool hasSlew (const ModulationRoute&) noexcept;

/** How slowly a slew of this kind follows at this amount; SLOW is quick on the way up. */
float slewSeconds (ModulationKind, float amount) noexcept;

/** What the slew gives after a stretch of time: the new state, which is also the output. */
float slew (const ModulationRoute&, float value, float state, float seconds) noexcept;

bool hasViaSource (const ModulationRoute&) noexcept;

/** A via source's value as 0..1. */
float viaLevel (const ModulationRoute&, float viaValue) noexcept;

/** What a via source at this level leaves of the depth. */
float depthFactor (const ModulationRoute&, float viaLevel) noexcept;
} // namespace routeMath

/** How many semitones a pitch parameter spans; 0 for any other. */
float pitchRangeForParameterId (const juce::String& id) noexcept;

} // namespace halcyne
