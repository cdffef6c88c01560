// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/pitch/Pitches.h"
#include "synth/sources/particles/Particle.h"

namespace halcyne
{

/** Where a particle comes from: the emitter, or the place at which its parent has died. */
struct ParticleOrigin
{
    int generation = 0;
    float pitch = 0.0f, pan = 0.0f;
    int startOffset = 0;
};

/** Throws the dice for a new particle. The global LFO's phase is for those of its LFOs that follow it. */
Particle drawParticle (const ParticleScene&, const ParticleOrigin&, float globalLfoPhase, ParticleRandom&) noexcept;

inline int getPitchClass (float note) noexcept
{
    return pitchClassOf ((int) std::lround (note));
}

} // namespace halcyne
