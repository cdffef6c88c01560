// SPDX-License-Identifier: AGPL-3.0-or-later
#include "synth/sources/particles/ParticleSettings.h"

#include "plugin/parameters/TempoDivisions.h"
#include "synth/sources/particles/ParticleParameters.h"

namespace halcyne
{

namespace
{
using P = ParticleParameter;

/** The whole part, also of a 3 that the way through the pool has turned into 2.9999. */
int readCount (const ParameterSet& p, P parameter) noexcept
{
    return (int) (p[parameter] + 0.001f);
}

double readBeats (const ParameterSet& p, P division) noexcept
{
    return tempoDivisionBeats (p.getInt (division));
}

/** The members of a group follow each other in the table. */
P after (P first, int steps) noexcept
{
    return (P) ((int) first + steps);
}

// Takes the slot of the attack and finds the rest by counting on from it. The sustain is read as a
// share, the three times as they are.
ParticleSettings::Envelope readEnvelope (const ParameterSet& p, P attack) noexcept
{
    return { p[attack], p[after (attack, 1)], p.getShare (after (attack, 2)), p[after (attack, 3)] };
}

ParticleSettings::Lfo readLfo (const ParameterSet& p, P rate, P sync, P division, double tempo) noexcept
{
    using Lfo = ParticleSettings::Lfo;

    // Synced, the rate is beats per second over beats per cycle: 120 bpm and a division of 2 beats
    // give 120 / 60 / 2 = 1 Hz. The clamp bounds only this case; the free rate is taken as it is.
    return { p.isOn (sync) ? std::clamp ((float) (tempo / 60.0 / readBeats (p, division)), 0.01f, 120.0f) : p[rate],
             p.getShare (after (rate, 1)),
             (Lfo::Wave) p.getInt (after (rate, 2)),
             (Lfo::Start) p.getInt (after (rate, 3)),
             (ParticleSettings::Destination) p.getInt (after (rate, 4)),
             p.getShare (after (rate, 5)) };
}
} // namespace

ParticleSettings::ParticleSettings (const ParameterSet& p, const ParticleKeyboard& keys, double tempo) noexcept
{
    // followKeys has to come last: it scales the level and replaces notes, centre and active,
    // which the readers before it set, and it needs their pitch mode and root.
    readEmitter (p, tempo);
    readSound (p);
    readPitch (p);
    readModulation (p, tempo);
    readChildren (p);
    followKeys (p, keys);
}

void ParticleSettings::readEmitter (const ParameterSet& p, double tempo) noexcept
{
    active = p.isOn (P::active);
    gridBeats = p.isOn (P::sync) ? readBeats (p, P::syncDiv) : 0.0;
    // Relies on gridBeats from the line above, which is 0 only when sync is off and then isn't
    // divided by. At 120 bpm a grid of half a beat gives 4 births a second. The clamp changes the
    // rate alone; gridBeats keeps the exact spacing.
    rate = p.isOn (P::sync) ? std::clamp ((float) (tempo / 60.0 / gridBeats), 0.05f, 400.0f) : p[P::rate];
    rateVar = p.getShare (P::rateVar);
    max = readCount (p, P::max);
    burstSize = readCount (p, P::burstSize);
}

void ParticleSettings::readSound (const ParameterSet& p) noexcept
{
    table = p.getInt (P::table);
    position = p.getShare (P::wtPos);
    positionVar = p.getShare (P::wtPosVar);
    positionDrift = p.getShare (P::wtDrift);
    life = p[P::life];
    lifeVar = p.getShare (P::lifeVar);
    // A full knob gives 0.5. followKeys may scale this further by the velocity.
    level = 0.5f * p.getShare (P::level);
    levelVar = p.getShare (P::levelVar);
    // Moves a share around 0 to one around 0.5: -1 becomes 0, 0 becomes 0.5 and 1 stays 1.
    pan = 0.5f + 0.5f * p.getShare (P::pan);
    panSpread = p.getShare (P::panSpread);
    panDrift = p.getShare (P::panDrift);
}

void ParticleSettings::readPitch (const ParameterSet& p) noexcept
{
    pitchMode = (PitchMode) p.getInt (P::pitchMode);
    notes = (unsigned) p.getInt (P::notes);
    root = p.getInt (P::root);
    centre = p[P::centre];
    range = p[P::range];
    pitchDrift = p[P::pitchDrift];
    driftVar = p.getShare (P::driftVar);
}

void ParticleSettings::readModulation (const ParameterSet& p, double tempo) noexcept
{
    levelEnvelope = readEnvelope (p, P::env1Attack);
    freeEnvelope = readEnvelope (p, P::env2Attack);
    freeDestination = (Destination) p.getInt (P::env2Dest);
    freeAmount = p.getShare (P::env2Amount);
    lfos = { readLfo (p, P::lfo1Rate, P::lfo1Sync, P::lfo1Div, tempo), readLfo (p, P::lfo2Rate, P::lfo2Sync, P::lfo2Div, tempo) };
}

void ParticleSettings::readChildren (const ParameterSet& p) noexcept
{
    // The switch decides before the number does: off gives 0 whatever is stored, and on gives one
    // more than the stored value, so a stored 0 still means one generation.
    children = { .generations = p.isOn (P::children) ? 1 + p.getInt (P::generations) : 0,
                 .count = readCount (p, P::childCount),
                 .pitch = p[P::childPitch],
                 .pitchVar = p.getShare (P::childPitchVar),
                 .level = p.getShare (P::childLevel),
                 .life = p.getShare (P::childLife),
                 .spread = p.getShare (P::childSpread) };

    // One solo is enough to make both mutes count for nothing: a side is then heard only if its
    // own solo is on. With both solos on, both are heard.
    const bool hasSolo = p.isOn (P::emitSolo) || p.isOn (P::childSolo);
    hearsEmitter = hasSolo ? p.isOn (P::emitSolo) : ! p.isOn (P::emitMute);
    hearsChildren = hasSolo ? p.isOn (P::childSolo) : ! p.isOn (P::childMute);
}

void ParticleSettings::followKeys (const ParameterSet& p, const ParticleKeyboard& keys) noexcept
{
    const int played = keys.getLastNote();
    const auto& held = keys.getHeldNotes();
    // The parameter sets how much the velocity matters. At 0 the level stays; at 0.5 a velocity of
    // 0.5 scales it by 1 - 0.5 * 0.5 = 0.75.
    level *= 1.0f - (1.0f - keys.getVelocity()) * p.getShare (P::velocity);

    // Shifts the chosen notes by the distance from the root: with root 60 and key 62, C becomes D,
    // and B wraps round to C sharp. A negative note means that there is none, and the mask stays
    // as set.
    if (pitchMode == PitchMode::key && played >= 0)
        notes = transposeNoteMask (notes, played - root);

    if (p.isOn (P::track))
    {
        // Without a note to follow, the centre knob still counts. Tracking also makes the emitter
        // wait for a held key, but can't turn on one that is switched off.
        centre = played >= 0 ? (float) played : centre;
        active = active && held.any();
    }

    // Collects held notes from the lowest up and stops when the array is full, so the highest are
    // dropped beyond 16. Without held keys the count keeps its initial 0.
    if (pitchMode == PitchMode::chord && held.any())
        for (size_t note = 0; note < held.size() && chordCount < (int) chordNotes.size(); ++note)
            if (held[note])
                chordNotes[(size_t) chordCount++] = (int) note;
}

} // namespace halcyne
