// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/pitch/Pitches.h"
#include "plugin/parameters/ParameterSet.h"
#include "synth/sources/particles/ParticleKeyboard.h"

namespace halcyne
{

inline constexpr int maxParticles = 1024;

/** Moves the twelve bits of a set of notes up by some semitones. */
inline unsigned transposeNoteMask (unsigned mask, int semitones) noexcept
{
    const int shift = pitchClassOf (semitones);
    return ((mask << shift) | (mask >> (12 - shift))) & 0xfff;
}

/** What the parameters, the keys and the tempo come to at one moment. Shares run from 0 to 1; times are in seconds. */
struct ParticleSettings
{
    enum class PitchMode
    {
        random,
        scale,
        chord,
        harmonic,
        key
    };

    enum class Destination
    {
        pitch,
        position,
        pan,
        level
    };

    /** It is laid over a particle's whole life: the release ends with it. */
    struct Envelope
    {
        float attack, decay, sustain, release;

        float getLevel (float age, float life) const noexcept
        {
            const float body = age < attack           ? age / attack
                               : age < attack + decay ? 1.0f + (age - attack) / decay * (sustain - 1.0f)
                                                      : sustain;
            const float timeLeft = std::max (life - age, 0.0f);
            return timeLeft < release ? body * timeLeft / release : body;
        }
    };

    struct Lfo
    {
        enum class Wave
        {
            sine,
            triangle,
            saw,
            ramp,
            square,
            random,
            sampleAndHold
        };

        enum class Start
        {
            random,
            zero,
            follow
        };

        float rate, rateVar;
        Wave wave;
        Start start;
        Destination destination;
        float amount;
    };

    struct Children
    {
        int generations; // 0: none
        int count;
        float pitch, pitchVar, level, life, spread;
    };

    ParticleSettings (const ParameterSet&, const ParticleKeyboard&, double tempo) noexcept;

    /** Without a decay of its own, the level's envelope decays for all the time that is left. */
    float getLevelEnvelope (float age, float lifetime) const noexcept
    {
        auto envelope = levelEnvelope;

        if (envelope.decay <= 0.0f)
            envelope.decay = std::max (lifetime - envelope.attack - envelope.release, 0.001f);

        return envelope.getLevel (age, lifetime);
    }

    bool isAudible (int generation) const noexcept { return generation == 0 ? hearsEmitter : hearsChildren; }

    bool active;
    float rate, rateVar;
    double gridBeats; // between births while the host plays; 0: not synced
    int max, burstSize;

    int table;
    float position, positionVar, positionDrift;
    float life, lifeVar, level, levelVar;

    PitchMode pitchMode;
    unsigned notes; // bit 0 is C
    int root;
    std::array<int, 16> chordNotes {};
    int chordCount = 0;
    float centre, range, pitchDrift, driftVar; // the range in octaves

    float pan, panSpread, panDrift;

    Envelope levelEnvelope, freeEnvelope;
    Destination freeDestination;
    float freeAmount;
    std::array<Lfo, 2> lfos;

    Children children;
    bool hearsEmitter, hearsChildren;

private:
    void readEmitter (const ParameterSet&, double tempo) noexcept;
    void readSound (const ParameterSet&) noexcept;
    void readPitch (const ParameterSet&) noexcept;
    void readModulation (const ParameterSet&, double tempo) noexcept;
    void readChildren (const ParameterSet&) noexcept;
    void followKeys (const ParameterSet&, const ParticleKeyboard&) noexcept;
};

} // namespace halcyne
