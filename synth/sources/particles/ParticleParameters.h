// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/parameters/ParameterDescriptor.h"

namespace halcyne
{

/** In the order of their slots in the pool. */
enum class ParticleParameter
{
    rate,
    rateVar,
    max,
    burstSize,
    active,
    burst,
    sync,
    wtPos,
    wtPosVar,
    life,
    lifeVar,
    level,
    levelVar,
    table,
    pitchMode,
    root,
    centre,
    range,
    track,
    notes,
    pitchDrift,
    driftVar,
    pan,
    panSpread,
    panDrift,
    wtDrift,
    // readEnvelope is given only the attack and counts one, two and three slots on for decay,
    // sustain and release, so these four must stay together in this order, as must the four of
    // env2.
    env1Attack,
    env1Decay,
    env1Sustain,
    env1Release,
    env2Attack,
    env2Decay,
    env2Sustain,
    env2Release,
    env2Dest,
    env2Amount,
    // readLfo counts from the rate to the amount, five slots on, so the six of each LFO keep this
    // order. Sync and division stand elsewhere and are passed on their own.
    lfo1Rate,
    lfo1Var,
    lfo1Wave,
    lfo1Phase,
    lfo1Dest,
    lfo1Amount,
    lfo2Rate,
    lfo2Var,
    lfo2Wave,
    lfo2Phase,
    lfo2Dest,
    lfo2Amount,
    children,
    childCount,
    childPitch,
    childPitchVar,
    childLevel,
    childLife,
    childSpread,
    generations,
    syncDiv,
    lfo1Sync,
    lfo1Div,
    lfo2Sync,
    emitSolo,
    emitMute,
    childSolo,
    childMute,
    lfo2Div,
    velocity
};

std::vector<ParameterDescriptor> makeParticleParameters();

} // namespace halcyne
