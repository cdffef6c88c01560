// SPDX-License-Identifier: AGPL-3.0-or-later
#include "synth/sources/particles/ParticleKeyboard.h"

#include <limits>

namespace halcyne
{

// Queues key and pedal events and applies them in order once the engine reaches their offsets. add
// fills the queue, advanceTo applies what is due, and finishRun applies the rest and empties it,
// which has to happen before offsets start again from 0. Notes outside 0 to 127 are dropped.
void ParticleKeyboard::add (const Event& event) noexcept
{
    if (numWaiting == waiting.size())
        finishRun(); // rather early than lost

    if (event.note >= 0 && event.note < (int) held.size())
        waiting[numWaiting++] = event;
}

void ParticleKeyboard::advanceTo (int offset) noexcept
{
    while (numApplied < numWaiting && waiting[numApplied].offset <= offset)
        apply (waiting[numApplied++]);
}

void ParticleKeyboard::finishRun() noexcept
{
    advanceTo (std::numeric_limits<int>::max());
    numWaiting = numApplied = 0;
}

void ParticleKeyboard::reset() noexcept
{
    // Waiting events are dropped unapplied; the last note and its velocity stay.
    numWaiting = numApplied = 0;
    held = releasedUnderPedal = {};
    isPedalDown = soundOff = false;
}

void ParticleKeyboard::apply (const Event& event) noexcept
{
    const auto note = (size_t) event.note;

    switch (event.kind)
    {
        case Event::Kind::noteOn:
            held[note] = true;
            releasedUnderPedal[note] = false;
            lastNote = event.note;
            velocity = std::clamp (event.velocity, 0.0f, 1.0f);
            break;

        case Event::Kind::noteOff:
            // Under the pedal the note stays held and is only marked for pedalUp.
            releasedUnderPedal[note] = isPedalDown;
            held[note] = held[note] && isPedalDown;
            break;

        case Event::Kind::pedalDown:
            isPedalDown = true;
            break;

        case Event::Kind::pedalUp:
            isPedalDown = false;
            // Keys still pressed carry no mark and so stay held.
            held &= ~std::exchange (releasedUnderPedal, {});
            break;

        case Event::Kind::allSoundOff:
            soundOff = true;
            [[fallthrough]];

        case Event::Kind::allNotesOff:
            held = releasedUnderPedal = {};
            break;
    }
}

} // namespace halcyne
