// SPDX-License-Identifier: AGPL-3.0-or-later
#include "synth/engine/sequencers/StepSequencers.h"

#include "tests/support/PlayingProcessor.h"
#include "tests/support/PlayingSynth.h"
#include "tests/support/RealtimeGuard.h"

#include <gtest/gtest.h>

#include <random>
#include <ranges>

using namespace halcyne;

namespace
{
// Runs the step sequencers in a bare synthesiser and in the whole plug-in, and checks when notes
// start, which voices are held and what outlasts a stop or a reload. In Sequenced, edit() changes
// a slot's pending state, play() or record() runs audio, and the witness notes the sample at which
// new voices appear. The tests of the whole plug-in use a PlayingProcessor and reach its slots
// through slotOf(). Expected samples follow from the rate here: at 120 beats per minute a step of
// a quarter beat lasts 6000.
constexpr double sampleRate = 48000.0;

/** A synthesiser with its first sequencer on, and a host that plays it. */
struct Sequenced : PlayingSynth
{
    /** Writes down the first sample of the span in which each of the sequencers' notes starts. */
    struct Witness final : NotePlayer
    {
        // Room in advance, so that noting a start does not allocate while a RealtimeGuard watches.
        explicit Witness (SynthDriver& d) : driver (d) { starts.reserve (100000); }

        // Reads the span's length and leaves the limit alone. play() adds that length to its
        // clock, so this must run first for the same span.
        void limitSpan (SpanLimit& limit) noexcept override { length = limit.numSamples; }

        void play (const BeatSpan&) noexcept override
        {
            // Later voices have higher orders, so a maximum above the last one seen means a new
            // note. Without active voices it is -1. Voices that start in the same span count as
            // one start.
            const auto newest = std::ranges::max (driver.voices.voices | std::views::transform ([] (auto& voice) {
                                                      return voice.isActive() ? voice.getStart().order : -1;
                                                  }));

            if (newest > order)
                starts.push_back (sample);

            // The maximum keeps its value when the newest voice ends; otherwise an older voice
            // could pass for a new one.
            order = std::max (order, newest);
            sample += length;
        }

        SynthDriver& driver;
        std::vector<int> starts;
        int sample = 0, length = 0;
        juce::int64 order = -1;
    };

    Sequenced()
    {
        block.isPlaying = true;
        edit ([] (auto& state) { state.enabled = true; });
    }

    // Sequencers are numbered from 1.
    void edit (const std::function<void (SequencerState&)>& change, int number = 1)
    {
        synth.getSequencers().getSlot (number).editPending (change);
    }

    /** Unheard, and without allocating. */
    void play (int numSamples)
    {
        std::array<float, longestRun> left, right;

        // Runs pieces of at most longestRun samples, the size of the arrays. The last step takes
        // numSamples to zero or below, which ends the loop; 0 runs nothing.
        for (; numSamples > 0; numSamples -= longestRun)
            run (left.data(), right.data(), std::min (numSamples, longestRun));
    }

    std::vector<SynthNote> heldVoices (std::optional<NoteOrigin> origin = {}) const
    {
        std::vector<SynthNote> notes;

        // Without an origin each voice is compared with its own, so all held ones are taken.
        // Released voices that still sound do not count.
        for (const auto& voice : synth.getDriver().voices.voices)
            if (voice.getState() == SynthVoice::State::held && voice.getStart().origin == origin.value_or (voice.getStart().origin))
                notes.push_back (voice.getStart().note);

        return notes;
    }

    // The driver owns the witness and this is a reference to it. The base class has already built
    // the synthesiser when this is initialised.
    Witness& witness = synth.getDriver().addPlayer (std::make_unique<Witness> (synth.getDriver()));
};

// The cast is to a reference, so it throws if the first layer has no SynthSource.
SequencerSlot& slotOf (PlayingProcessor& host, int number)
{
    return dynamic_cast<SynthSource&> (*host->getPatch().getLayer (0).source.object).getSequencers().getSlot (number);
}

using Samples = std::vector<int>;
} // namespace

TEST (StepSequencers, startNotesOnTheirSampleAtAnyBlockSize)
{
    for (const bool isPlaying : { true, false })
    {
        // The sound at the first block size, to which the other two are compared.
        std::vector<float> first;

        for (const int blockSize : { 256, 1, 37 })
        {
            Sequenced s;
            s.block.tempo = 133.0;
            s.block.isPlaying = isPlaying;
            // Two steps last half a beat, and 62 % of that is 0.31. The key at sample 1000 waits
            // for beat 0.25, so the second step comes at 0.56 and its three repeats share the 0.19
            // beats up to 0.75.
            s.edit ([] (auto& state) { state.swingPercent = 62.0f, state.lanes[gateLane].steps[1].repeats = 3; });
            s.record (1000, blockSize);
            s.synth.noteOn (60, 0.8f, 1, 0);
            const auto& recorded = s.record (21000, blockSize);
            const std::vector sound (recorded.getReadPointer (0), recorded.getReadPointer (0) + recorded.getNumSamples());

            Samples wanted;

            for (const double beat : { 0.25, 0.56, 0.56 + 0.19 / 3.0, 0.56 + 0.38 / 3.0, 0.75 })
                wanted.push_back ((int) std::ceil (beat * 60.0 * sampleRate / 133.0));

            EXPECT_EQ (s.witness.starts, wanted) << blockSize;

            if (first.empty())
                first = sound;

            EXPECT_GT (std::ranges::max (sound), 0.01f);
            EXPECT_TRUE (std::ranges::equal (first, sound, [] (float a, float b) { return std::abs (a - b) < 1.0e-4f; })) << blockSize;
        }
    }
}

TEST (StepSequencers, playTheStepsOfAKeyThatBeginsAndEndsOnTheGridHoweverTheHostRounds)
{
    constexpr int samplesPerBeat = 21654; // and a seventh

    for (int variant = 0; variant < 16; ++variant)
    {
        // Beat 1 lies at 21654.14 and beat 2 at 43308.27. Bit 0 puts the key's start just before
        // or just after its beat, bit 1 its end; variant 2 gives 21654 and 43309.
        const int on = samplesPerBeat + (variant & 1), off = 2 * samplesPerBeat + (variant >> 1 & 1);
        Sequenced s;
        s.block.tempo = 133.0;
        s.edit ([=] (auto& state) { state.retrigger = (variant & 4) != 0, state.quantiseIn = (variant & 8) != 0; });
        s.play (on);
        s.synth.noteOn (60, 0.8f, 1, 0);
        s.play (off - on);
        s.synth.noteOff (60, 0.0f, 1, 0);
        // A little longer than the key, so that a fifth note at its release would be seen.
        s.play (100);
        // One beat holds four steps, whichever way the two ends were rounded.
        EXPECT_EQ (s.witness.starts.size(), 4u) << variant;
    }
}

TEST (StepSequencers, followTheHostThroughTempoChangesLoopsAndJumps)
{
    for (const bool retrigger : { true, false })
    {
        Sequenced s;
        s.edit ([=] (auto& state) { state.retrigger = retrigger; });
        s.block.ppqPosition = 4.0;
        s.synth.noteOn (60, 0.8f, 1, 0);
        s.play (9000);
        // At 240 a step lasts 3000 samples. Half of the second step is left, which now takes 1500,
        // so the third starts at 9000 + 1500 = 10500.
        s.block.tempo = 240.0;
        s.play (4500); // to the end of the third step
        s.block.ppqPosition = 4.0;
        s.play (4000);
        s.block.ppqPosition = 2.01; // a loop that was told late
        s.play (3000);
        // 0.05 beats before the next step: nothing starts at the jump itself, and the next note
        // comes 600 samples later.
        s.block.ppqPosition = 100.2;
        s.play (1000);
        // The jump back at 13500 starts a note at once, with the next at 16500. So does the one at
        // 17500, which lands 0.01 beats into its step; beat 2.25 follows 0.24 * 12000 = 2880
        // samples later, at 20380. The last jump, at 20500, gives 21100.
        EXPECT_EQ (s.witness.starts, (Samples { 0, 6000, 10500, 13500, 16500, 17500, 20380, 21100 })) << retrigger;
    }
}

TEST (StepSequencers, leaveUnroutedOscillatorsToTheKeysAndLatchThoseToo)
{
    Sequenced s;
    // The third oscillator is taken from the sequencer and follows the keys directly.
    s.edit ([] (auto& state) { state.oscRoute[2] = false, state.latch = true; });
    const auto live = [&] { return s.heldVoices (NoteOrigin::playedWhileSequencing); };

    s.synth.noteOn (60, 0.8f, 1, 0);
    s.synth.noteOff (60, 0.0f, 1, 100);
    s.play (7000);
    // One bit for each oscillator: 1 << 2 = 4 is the third alone.
    EXPECT_EQ (s.synth.getDriver().snapshot.oscillatorsOf[(size_t) NoteOrigin::playedWhileSequencing], 4u);
    // The key has long been released, so it is the latch that holds this voice.
    EXPECT_EQ (live().size(), 1u);

    for (const int note : { 64, 64 }) // the second replaces itself
    {
        s.synth.noteOn (note, 0.8f, 1, 0);
        s.synth.noteOff (note, 0.0f, 1, 100);
        s.play (6000);
        ASSERT_EQ (live().size(), 1u);
        EXPECT_EQ (live()[0].note, 64);
    }

    // A voice of another origin, which must outlast the sequencer being switched off, while the
    // latched one must not.
    s.synth.getDriver().voices.startVoice ({ 72, 1, 1.0f }, NoteOrigin::ziduraze);
    s.edit ([] (auto& state) { state.enabled = false; });
    s.play (256);
    ASSERT_EQ (s.heldVoices().size(), 1u);
    EXPECT_EQ (s.heldVoices()[0].note, 72);
}

TEST (StepSequencers, keepTiedNotesWholeAndTheirBendsApart)
{
    Sequenced s;

    // 0.5 is no bend and the whole range spans 24 semitones: 0.51 gives 0.24 and 0.52 gives 0.48.
    for (const int number : { 1, 2 })
        s.edit ([=] (auto& state) { state.enabled = true, state.lanes[pitchLane].steps[0].value = 0.5f + 0.01f * (float) number; }, number);

    s.edit ([] (auto& state) { state.lanes[gateLane].steps[1].tie = true; });
    s.synth.noteOn (60, 0.8f, 1, 0);
    s.play (256);
    // A reference, so the checks further down see the snapshot as it is after more playing.
    const auto& snapshot = s.synth.getDriver().snapshot;

    // Bends are kept by channel as a fraction of the bend range, so each is multiplied by that
    // knob to give semitones. The differing values show that the sequencers do not share a
    // channel.
    for (const auto& [origin, semitones] : { std::pair (NoteOrigin::sequencer1, 0.24f), std::pair (NoteOrigin::sequencer2, 0.48f) })
        EXPECT_NEAR (snapshot.expressionOf (s.heldVoices (origin).at (0).channel).bend
                         * snapshot.getKnobs()[snapshot.names.mpeBendRange],
                     semitones,
                     1.0e-4f);

    s.play (13000); // into the note after the tie
    EXPECT_EQ (s.heldVoices (NoteOrigin::sequencer1).size(), 1u);
    s.synth.noteOn (64, 0.8f, 2, 0);
    s.play (1);
    // A key played on channel 2 must not pick up a sequencer's bend.
    EXPECT_EQ (snapshot.expressionOf (2).bend, 0.0f);
}

TEST (StepSequencers, modulateWithAValueThatHoldsForItsStep)
{
    Sequenced s;
    s.edit ([] (auto& state) {
        state.lanes[3].steps[1].value = 0.9f;
        state.lanes[4].muted = true;
        state.lanes[5].steps.fill ({ .value = 1.0f, .chance = 2 });
    });

    const auto read = [&] {
        std::array<float, 4> values {};
        // readLanes() asks for a random generator; the result is not meant to depend on it.
        Xorshift unused;
        s.synth.getDriver().snapshot.lanes->readLanes (0.0, unused, values);
        return values;
    };

    s.block.ppqPosition = 1.0;
    s.synth.noteOn (60, 0.8f, 1, 0);
    float hits = 0.0f;

    // Each pass is one step of 6000 samples, read after its first and after its last sample. The
    // pattern repeats after 16, so 0.9 is due at steps 1, 17 and 33.
    for (int step = 0; step < 40; ++step)
    {
        s.play (1);
        const auto atStart = read();
        s.play (5999);
        EXPECT_EQ (read(), atStart);
        EXPECT_EQ (atStart[0], step % 16 == 1 ? 0.9f : 0.5f);
        EXPECT_EQ (atStart[1], 0.0f);
        hits += atStart[2];
    }

    // The third lane plays by chance, so some of its 40 steps must hit and some must miss.
    EXPECT_TRUE (hits > 0.0f && hits < 40.0f);
}

TEST (StepSequencers, leaveNoNoteHangingWhateverIsPlayedAndChanged)
{
    Sequenced s;
    // A fixed seed, so a failing round comes back the same at the next run.
    std::mt19937 random (25);
    // A number from 0 to limit - 1.
    const auto below = [&] (int limit) { return (int) (random() % (unsigned) limit); };

    const std::function shuffle = [&] (SequencerState& state) {
        state.lanes[below (2)].steps[(size_t) below (3)] = {
            0.01f * (float) below (101), below (4) > 0, below (2) > 0, below (3) - 1, 1 + below (2), 1 + below (6)
        };
        // Includes no length at all, one far shorter than a block, one slightly off a twelfth, and
        // one longer than a whole round.
        state.stepBeats = std::array { 0.0f, 1.0f / 64.0f, 0.08332f, 0.25f, 32.0f }[(size_t) below (5)];
        state.gatePercent = (float) below (201);
        state.arpStyle = (ArpStyle) (below (2) * below (6));

        for (auto* flag : { &state.retrigger, &state.latch, &state.quantiseIn, &state.oscRoute[0] })
            *flag = below (2) > 0;

        state.enabled = below (6) > 0;
    };

    for (int round = 0; round < 30; ++round)
    {
        // Watches edits, key events and audio alike, up to the pause at the end of the round.
        const RealtimeGuard guard;

        for (int i = 0; i < 60; ++i)
        {
            switch (below (12))
            {
                case 0:
                    // The lambda holds a single reference, which std::function stores in place
                    // without allocating.
                    s.edit ([&] (auto& state) { shuffle (state); }, 1 + below (2));
                    break;
                case 1:
                    // From -1 to 6.99, so positions before the song's start occur too.
                    s.block.ppqPosition = 0.01 * below (800) - 1.0;
                    break;
                case 2:
                    s.block.isPlaying = below (3) > 0;
                    break;
                case 3:
                case 4:
                case 5:
                    s.synth.noteOff (50 + below (20), 0.0f, 1, 0);
                    break;
                // Half of the draws press a key and a quarter release one, so keys pile up. Keys
                // may be pressed twice or released without having been down.
                default:
                    s.synth.noteOn (50 + below (20), 0.8f, 1, 0);
            }

            s.play (1 + below (100));
        }

        // Releases all twenty pitches that the round can have pressed.
        for (int note = 50; note < 70; ++note)
            s.synth.noteOff (note, 0.0f, 1, 0);

        s.play (1);
        ASSERT_EQ (guard.violations(), "");

        // Latched keys that still wait for their step must not begin to play after this either.
        for (const int number : { 1, 2 })
            s.edit ([] (auto& state) { state.latch = false; }, number);

        s.play (1);
        // The guard still lives here, and heldVoices() allocates its result.
        const RealtimeGuard::Pause pause;
        ASSERT_EQ (s.heldVoices().size(), 0u) << round;
        ASSERT_FALSE (s.synth.getSequencers().holdsKeys());
    }
}

TEST (StepSequencers, areHeardFromThePlugInOnTheHostsBeat)
{
    PlayingProcessor host (Edition::instrument, sampleRate, 1000);
    // A beat at 125 has 23040 samples and a step 5760. Without retrigger the steps stay on the
    // host's grid: the key at 700 waits for 5760, that step is off, and the note comes at 11520.
    slotOf (host, 1).editPending (
        [] (auto& state) { state.enabled = true, state.retrigger = false, state.lanes[gateLane].steps[1].on = false; });
    host.position.setBpm (125.0);
    host.position.setIsPlaying (true);

    juce::MidiBuffer midi;
    midi.addEvent (juce::MidiMessage::noteOn (1, 60, 0.8f), 700);
    std::vector<float> sound;

    for (int sample = 0; sample < 12000; sample += host.blockSize)
    {
        host.position.setPpqPosition (sample * 125.0 / (60.0 * sampleRate));
        // The exchange leaves the buffer empty, so the key is sent with the first block alone.
        const auto block = host.play (std::vector<float> ((size_t) host.blockSize), std::exchange (midi, {}));
        sound.insert (sound.end(), block.getReadPointer (0), block.getReadPointer (0) + host.blockSize);
    }

    // The key waits for the second step, which rests. The note's first samples may be silent.
    const auto onset = std::ranges::find_if (sound, [] (float x) { return x != 0.0f; }) - sound.begin();
    EXPECT_NEAR ((double) (onset - host->getLatencySamples()), 11520.0 + 2.0, 2.0);
}

TEST (StepSequencers, keepTheirKeysThroughAStopUntilThoseAreReleased)
{
    // Controller 123 is MIDI's "all notes off".
    const auto release = juce::MidiMessage::noteOff (1, 60), allNotesOff = juce::MidiMessage::controllerEvent (1, 123, 0);

    struct Case
    {
        const char* name;
        bool latch;
        // Sent at the start of the first block after the stop, and at the start of the block after
        // that.
        std::optional<juce::MidiMessage> atStop, afterStop;
        bool goesOn;
        int blockSize = 1000;
    };

    for (const auto& c : { Case { "a key that stays down", false, {}, {}, true },
                           Case { "a latched one", true, release, {}, true },
                           Case { "a host that ends its notes", false, release, {}, false },
                           Case { "one that does so a block late", false, {}, release, false },
                           Case { "and has long blocks", false, {}, release, false, 4096 },
                           Case { "all notes off", true, {}, allNotesOff, false } })
    {
        PlayingProcessor host (Edition::instrument, sampleRate, c.blockSize);
        slotOf (host, 1).editPending ([&] (auto& state) { state.enabled = true, state.latch = c.latch; });

        // Plays blocks with the message at the start of the first one and returns the peak over
        // all of them.
        const auto play = [&] (int numBlocks, const std::optional<juce::MidiMessage>& message = {}) {
            juce::MidiBuffer midi;
            float peak = 0.0f;

            if (message.has_value())
                midi.addEvent (*message, 0);

            for (int block = 0; block < numBlocks; ++block)
            {
                const auto sound = host.play (std::vector<float> ((size_t) c.blockSize), std::exchange (midi, {}));
                peak = std::max (peak, sound.getMagnitude (0, c.blockSize));
                // At 120 a beat has 24000 samples. The position moves on while the host is stopped
                // as well.
                host.position.setPpqPosition (*host.position.getPpqPosition() + c.blockSize / 24000.0);
            }

            return peak;
        };

        host.position.setBpm (120.0);
        host.position.setPpqPosition (0.0);
        host.position.setIsPlaying (true);
        EXPECT_GT (play (10, juce::MidiMessage::noteOn (1, 60, 0.8f)), 0.01f) << c.name;

        host.position.setIsPlaying (false);
        // The sound of this block is not judged, as notes may still fade in it.
        play (1, c.atStop);
        // A peak over 0 in any of the twelve blocks counts as going on. Where the release comes a
        // block late, even the block that brings it must be silent.
        EXPECT_EQ (play (12, c.afterStop) > 0.0f, c.goesOn) << c.name;

        host.position.setPpqPosition (0.0);
        host.position.setIsPlaying (true);
        // No key is sent again, so sound after the restart can only come from keys kept through
        // the stop.
        EXPECT_EQ (play (12) > 0.0f, c.goesOn) << c.name;
    }
}

TEST (StepSequencers, areSavedWithTheProject)
{
    PlayingProcessor saved (Edition::instrument), restored (Edition::instrument);
    slotOf (saved, 2).editPending ([] (auto& state) { state.enabled = true, state.lanes[pitchLane].steps[3].value = 0.123f; });
    // The other instance differs from the default here, so loading must also set back a sequencer
    // that the project leaves at its defaults.
    slotOf (restored, 1).editPending ([] (auto& state) { state.latch = true; });

    juce::MemoryBlock chunk;
    saved->getStateInformation (chunk);
    restored->setStateInformation (chunk.getData(), (int) chunk.getSize());
    EXPECT_EQ (slotOf (restored, 1).getPending(), SequencerState {});
    EXPECT_EQ (slotOf (restored, 2).getPending(), slotOf (saved, 2).getPending());

    juce::var damaged (new juce::DynamicObject());
    damaged.getDynamicObject()->setProperty ("sourceSynthSeqState2", "5|0.25,0");
    ParameterValues values;
    restored->getPatch().getLayer (0).source.object->readState (damaged, values);
    // This slot held the loaded state until now, so equality shows that a damaged text resets it
    // whole, without keeping the old state or part of the new.
    EXPECT_EQ (slotOf (restored, 2).getPending(), SequencerState {});
}
