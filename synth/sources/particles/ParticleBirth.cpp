// SPDX-License-Identifier: AGPL-3.0-or-later
#include "synth/sources/particles/ParticleBirth.h"

#include "synth/sources/particles/ParticleTables.h"

namespace halcyne
{

namespace
{
// Draws the starting values of one particle from the settings and a stream of random numbers.
// drawParticle is the way in: a newcomer gets its pitch from drawPitch, a child from the place
// where its parent died, and the helpers fill in pan, position and LFOs. Nothing is kept here
// between calls but the state of the ParticleRandom passed in, so the order of the draws is part
// of the result: a draw put in or moved changes every particle after it.
constexpr float shortestLife = 0.005f;

/** The nearest note of the set; with an empty set the pitch stays as it is. */
float snapToNotes (float pitch, unsigned notes) noexcept
{
    float nearest = pitch, distance = std::numeric_limits<float>::max();

    for (int pitchClass = 0; pitchClass < 12; ++pitchClass)
    {
        // The nearest note of this pitch class, and the lower of two that are equally far: a pitch
        // of 61.3 and class 0 give 12 * ceil (4.61) = 60.
        const float note = (float) pitchClass + 12.0f * std::ceil ((pitch - (float) pitchClass) / 12.0f - 0.5f);

        // Bit 0 stands for pitch class 0. On equal distances the lower class stays, since only a
        // smaller distance replaces it.
        if ((notes >> pitchClass & 1) != 0 && std::abs (note - pitch) < distance)
        {
            nearest = note;
            distance = std::abs (note - pitch);
        }
    }

    return nearest;
}

/** A harmonic of the root below the centre, with as many in each octave of the range. */
float drawHarmonic (const ParticleSettings& s, ParticleRandom& random) noexcept
{
    const float centre = std::round (s.centre);
    // With a centre of 60 and a root of 2 this is 60 - 10 = 50.
    const float fundamental = centre - (float) getPitchClass (centre - (float) s.root);
    const float highest = std::round (std::exp2 (s.range));
    return fundamental + 12.0f * std::log2 (std::floor (std::pow (highest, random.next())));
}

float drawPitch (const ParticleSettings& s, ParticleRandom& random) noexcept
{
    const float anywhere = s.centre + 12.0f * s.range * random.nextBipolar();

    if (s.pitchMode == ParticleSettings::PitchMode::random)
        return anywhere;

    if (s.pitchMode == ParticleSettings::PitchMode::harmonic)
        return drawHarmonic (s, random);

    // The remainder keeps the index in range should the product round up to the count. With a
    // count of 0 the note set decides.
    if (s.chordCount > 0)
        return (float) s.chordNotes[(size_t) ((int) (random.next() * (float) s.chordCount) % s.chordCount)];

    return snapToNotes (anywhere, s.notes);
}

/** Something that runs from 0 to 1. */
Particle::Drift drawDrift (float centre, float spread, float drift, ParticleRandom& random) noexcept
{
    const float birth = std::clamp (centre + 0.5f * spread * random.nextBipolar(), 0.0f, 1.0f);
    // The end is clamped too, so a birth at 0.9 with a drift of 0.3 stops at 1.
    return { birth, std::clamp (birth + drift, 0.0f, 1.0f) };
}

void drawLfos (Particle& particle, const ParticleScene& scene, float globalPhase, ParticleRandom& random) noexcept
{
    using Start = ParticleSettings::Lfo::Start;
    const auto& lfos = scene.settings.lfos;

    for (size_t i = 0; i < lfos.size(); ++i)
        particle.lfos[i].increment = random.scatter (lfos[i].rateVar) * lfos[i].rate * particleChunkSize / scene.sampleRate;

    for (size_t i = 0; i < lfos.size(); ++i)
        particle.lfos[i].phase = lfos[i].start == Start::random   ? random.next()
                                 : lfos[i].start == Start::follow ? globalPhase
                                                                  : 0.0f;
}
} // namespace

Particle drawParticle (const ParticleScene& scene, const ParticleOrigin& origin, float globalLfoPhase, ParticleRandom& random) noexcept
{
    const auto& s = scene.settings;
    const bool isChild = origin.generation > 0;

    Particle particle;
    particle.generation = origin.generation;
    particle.startOffset = origin.startOffset;
    // The child factors apply to the settings and not to the parent's own values, so they do not
    // compound over generations. The lower limit matters when a child's factor is 0.
    particle.setLife (std::max (shortestLife, (isChild ? s.children.life : 1.0f) * s.life * random.scatter (s.lifeVar)), scene.sampleRate);
    particle.level = std::clamp ((isChild ? s.children.level : 1.0f) * s.level * random.scatter (s.levelVar), 0.0f, 1.0f);

    const float pitch = isChild ? origin.pitch + s.children.pitch * random.scatter (s.children.pitchVar) : drawPitch (s, random);
    particle.pitch = { pitch, pitch + s.pitchDrift * random.scatter (s.driftVar) };
    particle.pan = drawDrift (isChild ? origin.pan : s.pan, isChild ? s.children.spread : s.panSpread, s.panDrift, random);
    particle.position = drawDrift (s.position, s.positionVar, s.positionDrift, random);

    particle.table = s.table == randomParticleTable ? (int) (random.next() * numBuiltInParticleTables) : s.table;
    particle.set = scene.set;
    particle.phase = random.next();
    drawLfos (particle, scene, globalLfoPhase, random);
    return particle;
}

} // namespace halcyne
