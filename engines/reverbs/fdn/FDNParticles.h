// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "engines/reverbs/fdn/FDNReverbCore.h"

#include <span>

namespace halcyne
{

/** What moves in the picture of the FDN reverb: particles that travel along its eight lines, born of transients, of the
    ringing tail and, where the lines are separate, of whole wavefronts. */
class FDNParticles
{
public:
    static constexpr int noWavefront = -1;

    struct Particle
    {
        bool isAlive = false;
        size_t line = 0;
        float position = 0.0f, speed = 0.0f; // from 0 at the centre to 1 at the rim; per frame
        float brightness = 1.0f;
        int wavefront = noWavefront;
        float sizeJitter = 0.0f;  // pixels
        float angleOffset = 0.0f; // radians
    };

    /** Moves on by one frame. */
    void step (const FDNReverbCore::Settings&, float inputPeak, float tankLevel);

    std::span<const Particle> getParticles() const noexcept { return particles; }
    float getRotation() const noexcept { return rotation; }

    /** Of the tank, 0..1. */
    float getGlow() const noexcept;

private:
    static constexpr size_t numSingles = 120, numInWavefronts = 80;

    void emitTransient (const FDNReverbCore::Settings&, float inputPeak);
    void emitTail (const FDNReverbCore::Settings&);
    void emitWavefront (const FDNReverbCore::Settings&);
    void add (const Particle&);
    void move (const FDNReverbCore::Settings&);

    std::array<Particle, numSingles + numInWavefronts> particles;
    float level = 0.0f, inputEnvelope = 0.0f, transientEnvelope = 0.0f;
    float rotation = 0.0f;
    juce::uint32 frame = 0;
    int framesSinceWavefront = 0, lastWavefront = 0;
};

} // namespace halcyne
