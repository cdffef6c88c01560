// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/SharedValue.h"
#include "synth/sources/particles/ParticleSettings.h"

namespace halcyne
{

/** What the views of a particle source look at while it plays. A torn read misplaces a dot for one frame. */
struct ParticleDisplay
{
    struct Dot
    {
        SharedValue<float> progress { -1.0f }; // through its life; below 0 while the place is free
        SharedValue<int> generation;
        SharedValue<float> level, pitchAtBirth, pitchAtDeath, panAtBirth, panAtDeath;
    };

    std::array<Dot, maxParticles> dots;
    SharedValue<int> liveCount;
    std::array<SharedValue<unsigned>, 12> pitchClassBirths;

    // The emitter, with what the keys and the tempo have made of its parameters.
    SharedValue<bool> isActive;
    SharedValue<int> max, lastNote, numHeldNotes;
    SharedValue<float> rate, centre, range, panSpread, position;

    void show (const ParticleSettings& settings, const ParticleKeyboard& keys) noexcept
    {
        isActive = settings.active;
        max = settings.max;
        lastNote = keys.getLastNote();
        numHeldNotes = (int) keys.getHeldNotes().count();
        rate = settings.rate;
        centre = settings.centre;
        range = settings.range;
        panSpread = settings.panSpread;
        position = settings.position;
    }
};

} // namespace halcyne
