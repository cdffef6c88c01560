// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/reverbs/fdn/FDNParticles.h"

#include "engines/reverbs/shared/Liveliness.h"

namespace halcyne
{

// Turns the reverb's settings and two levels into a moving swarm, one call of step per frame. step
// first follows the levels and turns the picture, then lets transients, the tail and wavefronts
// give birth through add, and last moves everything alive, newborn particles included. All of them
// share one fixed array, whose slots are free again once a particle has left its line. A level
// below 0.0001 gives a glow of exactly 0.
float FDNParticles::getGlow() const noexcept
{
    return level < 0.0001f ? 0.0f : glowOf (level, 1.6f);
}

void FDNParticles::step (const FDNReverbCore::Settings& settings, float inputPeak, float tankLevel)
{
    level = followLevel (level, tankLevel, 0.5f, 0.06f);
    inputEnvelope = followLevel (inputEnvelope, inputPeak, 0.4f, 0.05f);

    // A transient stands out from what came before it.
    if (inputPeak > 1.5f * transientEnvelope + 0.005f)
        emitTransient (settings, inputPeak);

    // Follows only after the comparison above, so that a peak is measured against the frames
    // before it. With an envelope of 0.1, a peak has to exceed 0.155.
    transientEnvelope = followLevel (transientEnvelope, inputPeak, 0.7f, 0.15f);

    const float turn = 0.005f + 0.04f * std::sqrt (inputEnvelope);
    // fmod keeps the sign, so after a spell in reverse the angle can lie below 0.
    rotation = std::fmod (rotation + (settings.reverse ? -turn : turn), juce::MathConstants<float>::twoPi);

    emitTail (settings);
    emitWavefront (settings);
    move (settings);
    ++frame;
}

void FDNParticles::emitTransient (const FDNReverbCore::Settings& settings, float inputPeak)
{
    for (juce::uint32 line = 0; line < FDNReverbCore::numLines; ++line)
        add ({ .line = line,
               .position = settings.reverse ? 1.0f : 0.0f,
               .speed = 0.012f + 0.015f * scatter (frame * 37 + line),
               .brightness = 0.7f + 0.3f * inputPeak });
}

void FDNParticles::emitTail (const FDNReverbCore::Settings& settings)
{
    if (level <= 0.0005f)
        return;

    const float glow = getGlow();

    // Makes one try more than the whole part of 3 * glow: a glow of 0.5 gives two tries.
    for (juce::uint32 i = 0; i <= (juce::uint32) (3.0f * glow); ++i)
    {
        const float headStart = scatter (i * 71 + frame);

        if (scatter (frame * 13 + i * 7) >= 1.0f - settings.weave)
            add ({ .line = (i + 3 * frame) % FDNReverbCore::numLines,
                   .position = settings.reverse ? 0.7f + 0.3f * headStart : 0.2f * headStart,
                   .speed = 0.006f + 0.01f * glow,
                   .brightness = 0.25f + 0.45f * glow });
    }
}

void FDNParticles::emitWavefront (const FDNReverbCore::Settings& settings)
{
    const float separation = 1.0f - settings.weave, glow = getGlow();

    // The counter comes last in the condition, so it only advances while the lines are separate
    // and the tank glows. At a size of 0.5 a wavefront starts on every 15th such frame.
    if (separation <= 0.02f || glow <= 0.05f || ++framesSinceWavefront < 6 + (int) (18.0f * settings.size))
        return;

    framesSinceWavefront = 0;
    ++lastWavefront;

    for (size_t line = 0; line < FDNReverbCore::numLines; ++line)
        add ({ .line = line,
               .position = settings.reverse ? 1.0f : 0.0f,
               .speed = 0.02f,
               .brightness = (0.35f + 0.6f * glow) * separation,
               .wavefront = lastWavefront });
}

/** Wavefronts have slots of their own, so that a busy tail can't break them up. Without a free slot nothing is born. */
void FDNParticles::add (const Particle& particle)
{
    const std::span<Particle> all (particles);
    // The 80 slots hold ten whole wavefronts. The eight particles of one move alike and die
    // together, so there is room for all of the next or for none.
    const auto slots = particle.wavefront == noWavefront ? all.first (numSingles) : all.last (numInWavefronts);
    const auto free = std::ranges::find (slots, false, &Particle::isAlive);

    if (free == slots.end())
        return;

    *free = particle;
    // The callers leave isAlive at false, and without this the slot would still count as free.
    free->isAlive = true;
    free->sizeJitter = 2.0f + 2.0f * scatter (61 * (juce::uint32) (&*free - all.data()));
}

void FDNParticles::move (const FDNReverbCore::Settings& settings)
{
    for (juce::uint32 slot = 0; slot < particles.size(); ++slot)
    {
        auto& particle = particles[slot];

        if (! particle.isAlive)
            continue;

        particle.position += settings.reverse ? -particle.speed : particle.speed;
        particle.isAlive = particle.position >= -0.05f && particle.position <= 1.05f;

        // Particles of a wavefront don't drift, or their ring would lose its shape.
        if (particle.wavefront == noWavefront)
            particle.angleOffset += (scatter (frame + slot * 113) - 0.5f) * 0.06f * settings.smear * settings.weave;
    }
}

} // namespace halcyne
