// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/Xorshift.h"
#include "synth/sources/particles/ParticleSettings.h"
#include "synth/sources/wavetables/MipSet.h"

namespace halcyne
{

/** The chance in the life of particles. */
struct ParticleRandom
{
    /** From 0 to below 1. */
    float next() noexcept { return (float) (stepXorshift (state) & 0xffffff) * 0x1p-24f; }

    float nextBipolar() noexcept { return 2.0f * next() - 1.0f; }

    /** A factor around 1. Nothing is drawn for an amount of 0. */
    float scatter (float amount) noexcept { return amount > 0.0f ? 1.0f + nextBipolar() * amount : 1.0f; }

    juce::uint32 state = 1;
};

/** Particles are steered in chunks of so many samples, which follow the stream and not the host's blocks. */
inline constexpr int particleChunkSize = 32;

/** What all particles of a source see in one chunk. */
struct ParticleScene
{
    const ParticleSettings& settings;
    float sampleRate;
    const std::shared_ptr<const MipSet>& set; // of the settings' table, if that is the library's and built
};

/** One short-lived voice. All about it is decided at its birth, so it needs no note-off. */
struct Particle
{
    static constexpr float fadeSeconds = 0.008f;

    /** A value that goes in a straight line from birth to death. */
    struct Drift
    {
        float birth = 0.0f, death = 0.0f;

        float at (float progress) const noexcept { return birth + (death - birth) * progress; }
    };

    /** A gain that goes in a straight line through a chunk. */
    struct GainRamp
    {
        float from = 0.0f, to = 0.0f;

        float at (int i) const noexcept { return from + (to - from) / particleChunkSize * (float) i; }
    };

    struct Lfo
    {
        float phase = 0.0f, increment = 0.0f; // for each chunk
        float held = 0.0f;

        /** Moves on by a chunk, and returns its value times its amount. */
        float advance (const ParticleSettings::Lfo&, ParticleRandom&) noexcept;
        float getValue (ParticleSettings::Lfo::Wave, ParticleRandom&) const noexcept;
    };

    void setLife (float seconds, float sampleRate) noexcept;

    /** Makes it fade out and die in the usual fading time. False when it has no more than that left anyway. */
    bool hastenDeath (float sampleRate) noexcept;

    /** Works out the next chunk's pitch, timbre and gains, and returns the level of its envelope if it can be heard. */
    float steer (const ParticleScene&) noexcept;

    /** Adds that chunk to the outputs. */
    void render (const ParticleScene&, float* left, float* right) noexcept;

    float getProgress() const noexcept { return (float) age / (float) life; }
    bool isDead() const noexcept { return age >= end; }

    int generation = 0; // 0: from the emitter
    bool canBreed = true;
    int startOffset = 0;   // within its first chunk
    int age = 0, life = 1; // in samples
    float level = 0.0f;
    Drift pitch, pan, position; // a MIDI note; 0 is left; 0..1
    int table = 0;
    std::shared_ptr<const MipSet> set; // kept for life, whatever happens in the library
    CyclePhase phase;
    std::array<Lfo, 2> lfos;
    ParticleRandom random;

private:
    struct Targets;
    using Chunk = std::array<float, particleChunkSize>;

    Targets findTargets (const ParticleScene&, float envelope) noexcept;
    void readTable (const ParticleScene&, Chunk&) noexcept;
    void applyFades (Chunk&) const noexcept;

    int end = 1, fadeIn = 1, fadeOut = 1;

    // What steer() has found.
    float increment = 0.0f, tablePosition = 0.0f;
    GainRamp leftGain, rightGain;
};

} // namespace halcyne
