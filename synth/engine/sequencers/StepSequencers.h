// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/SharedValue.h"
#include "modulation/sequencer/NoteTracker.h"
#include "modulation/sequencer/SequencerSlot.h"
#include "synth/engine/NotePlayer.h"

namespace halcyne
{

class SynthDriver;

/** The synthesiser's two step sequencers: takes the played keys, ends each span where the next note starts or stops,
    and plays the voices. The first one's four free lanes are sources of every voice's modulation. */
class StepSequencers final : public NotePlayer, private VoiceLanes
{
public:
    explicit StepSequencers (SynthDriver&);

    /** The numbers are those of the panel: 2 is the second, any other the first. */
    SequencerSlot& getSlot (int number) noexcept { return sequencers[number == 2 ? 1 : 0].slot; }
    int getPlayStep (int number) const noexcept { return sequencers[number == 2 ? 1 : 0].playStep; }

    /** Audio thread. */
    void setZidurazeMix (float gateScale, float velocityScale, float skipChance) noexcept;

    void reset() noexcept override { allNotesOff(); }
    void allNotesOff() noexcept override;
    void startRun (const SourceBlock&) noexcept override;
    void limitSpan (SpanLimit&) noexcept override;
    void play (const BeatSpan&) noexcept override;
    bool keyDown (const SynthNote&, double beat) noexcept override;
    bool keyUp (int note, int channel, double beat) noexcept override;
    bool holdsKeys() const noexcept override;
    void writeState (juce::DynamicObject& layer) const override;
    void readState (const juce::var& layer) override;

private:
    struct Sequencer final : NoteCallbacks
    {
        Sequencer (StepSequencers& o, NoteOrigin from, const char* key) : owner (o), origin (from), stateKey (key) {}

        void noteOn (const TrackedNote&, double beat) noexcept override;
        void noteOff (NoteKey) noexcept override;
        bool channelBend (int channel, float semitones) noexcept override { return owner.bendChannel (channel, semitones); }

        StepSequencers& owner;
        const NoteOrigin origin;
        const char* const stateKey;
        SequencerSlot slot;
        SequencerState state; // the live one, with retrigger on while the host has no position to count from
        NoteTracker tracker;
        SharedValue<int> playStep;
    };

    void readLanes (std::optional<double> startBeat, Xorshift&, std::span<float, 4> values) const noexcept override;

    void followSettings (Sequencer&) noexcept;
    void followTransport (Sequencer&) noexcept;
    bool bendChannel (int channel, float semitones) noexcept;
    void releaseLiveVoices() noexcept;
    bool holds (NoteKey) const noexcept;

    SynthDriver& driver;
    std::array<Sequencer, 2> sequencers;

    double spanStart = 0.0;
    double sampleEnd = 0.0; // the last beat of the span's first sample
    std::uint32_t laneSeed = 0;
    int nextBendChannel = 2;                        // they take turns together
    std::array<float, numMidiChannels> ownBends {}; // what they have left on each channel

    /** Keys that are up, but whose played voices sound on for as long as a sequencer has them latched. */
    std::array<NoteKey, 4 * NoteTracker::maxKeys> latchedKeys;
    size_t numLatchedKeys = 0;
};

} // namespace halcyne
