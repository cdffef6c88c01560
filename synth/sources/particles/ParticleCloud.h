// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "synth/sources/particles/ParticleBirth.h"
#include "synth/sources/particles/ParticleDisplay.h"

namespace halcyne
{

/** The pool of a source's particles: it finds room for births, mixes the living, and lets the dead breed. */
class ParticleCloud
{
public:
    explicit ParticleCloud (ParticleDisplay& displayToFill) : display (displayToFill) {}

    void clear() noexcept;

    /** When the pool is full the oldest particle is told to fade out, and the birth is left out; if it is fading already,
        its place is taken. */
    void spawn (const ParticleScene&, const ParticleOrigin&) noexcept;

    /** All fade out now, and leave no children. */
    void silence (float sampleRate) noexcept;

    /** Writes one chunk. */
    void render (const ParticleScene&, float* left, float* right) noexcept;

    float globalLfoPhase = 0.0f;
    ParticleRandom random { firstSeed };

    /** From here on an empty cloud draws what a new one draws, or no bounce would be like another. */
    void restartChance() noexcept
    {
        random = { firstSeed };
        numBirths = 0;
    }

private:
    static constexpr juce::uint32 firstSeed = 0x01234567;

    template <typename Function>
    void forEachLiving (Function&& function) noexcept
    {
        for (size_t place = 0; place < numPlacesUsed; ++place)
            if (serials[place] != 0)
                function (place);
    }

    void displace (size_t place) noexcept;
    void release (size_t place) noexcept;
    void show (size_t place) noexcept;
    void renderDisplaced (const ParticleScene&, float* left, float* right) noexcept;
    void buryAndBreed (const ParticleScene&) noexcept;
    void normalise (float loudness, float sampleRate, float* left, float* right) noexcept;

    ParticleDisplay& display;

    std::array<Particle, maxParticles> particles;
    std::array<juce::uint64, maxParticles> serials {}; // in the order of birth; 0 for a free place
    juce::uint64 numBirths = 0;
    size_t numPlacesUsed = 0; // none is taken from here on

    /** Those that have lost their place finish their fades here. */
    std::array<Particle, 128> displaced;
    size_t numDisplaced = 0;

    float gain = 1.0f;
};

} // namespace halcyne
