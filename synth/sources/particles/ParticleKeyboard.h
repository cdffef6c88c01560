// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <algorithm>
#include <array>
#include <bitset>
#include <utility>

namespace halcyne
{

/** The keys that the emitter listens to. Events wait for their sample, so the host's block size makes no difference. */
class ParticleKeyboard
{
public:
    struct Event
    {
        enum class Kind
        {
            noteOn,
            noteOff,
            pedalDown,
            pedalUp,
            allNotesOff,
            allSoundOff
        };

        Kind kind = Kind::noteOff;
        int offset = 0;
        int note = 0;
        float velocity = 0.0f;
    };

    /** In the order of their offsets. */
    void add (const Event&) noexcept;

    /** Lets all happen that was due up to this sample of the run. */
    void advanceTo (int offset) noexcept;
    void finishRun() noexcept;

    /** Lets go of every key and the pedal. */
    void reset() noexcept;

    /** Held keys, with those that the pedal holds. */
    const std::bitset<128>& getHeldNotes() const noexcept { return held; }
    int getLastNote() const noexcept { return lastNote; } // -1 before the first
    float getVelocity() const noexcept { return velocity; }

    /** True once after a demand for silence. */
    bool takeSoundOff() noexcept { return std::exchange (soundOff, false); }

private:
    void apply (const Event&) noexcept;

    std::array<Event, 128> waiting;
    size_t numWaiting = 0, numApplied = 0;

    std::bitset<128> held, releasedUnderPedal;
    int lastNote = -1;
    float velocity = 1.0f;
    bool isPedalDown = false, soundOff = false;
};

} // namespace halcyne
