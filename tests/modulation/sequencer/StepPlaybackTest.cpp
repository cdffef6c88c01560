// SPDX-License-Identifier: AGPL-3.0-or-later
#include "modulation/sequencer/StepPlayback.h"

#include "modulation/sequencer/StepTiming.h"

#include <gtest/gtest.h>

#include <cmath>
#include <map>
#include <span>

using namespace halcyne;

namespace
{
/** A sequencer with someone who writes down its notes. */
struct StepPlayback : testing::Test, NoteCallbacks
{
    // One sounded note. An end of -1 marks it as still sounding, which noteOff relies on to find
    // it.
    struct Note
    {
        NoteKey key;
        float velocity;
        double start, end = -1.0;
    };

    // Records the note and sets the clock in one go, so that a noteOff right after it gets the
    // same beat.
    void noteOn (const TrackedNote& note, double beat) noexcept override { notes.push_back ({ note.key, note.velocity, now = beat }); }
    // noteOff carries no beat, so the time at which a note runs out is kept here for the noteOff
    // that follows.
    void noteRunsOut (double beat) noexcept override { now = beat; }
    // The comma stores the bend first and then returns true.
    bool channelBend (int channel, float semitones) noexcept override { return bends[channel] = semitones, true; }

    void noteOff (NoteKey key) noexcept override
    {
        // The same key can occur many times in the list, so the earliest one that is still open is
        // closed. A note-off without an open note fails the test.
        const auto open = std::ranges::find_if (notes, [=] (auto& note) { return note.key == key && note.end < 0.0; });
        ASSERT_NE (open, notes.end());
        open->end = now;
    }

    // The key goes down at the current position on channel 1 with velocity 0.8, but the sequencer
    // sounds it only when playTo runs.
    void press (int note, NoteTracker::Quantising quantising = {}) { tracker.noteIn ({ { note, 1 }, 0.8f }, position, quantising); }
    void release (int note, bool latch = false) { tracker.noteOff ({ note, 1 }, *this, latch); }

    // Plays from the current position in blocks of at most 0.03 beats, the last one cut to fit the
    // end. Steps therefore fall inside blocks: the one at 0.25 lies between 0.24 and 0.27. After
    // each block, now moves along too, for note-offs that come without a beat of their own.
    void playTo (double end)
    {
        for (double from = position; position < end; from = now = position)
            advanceStepSequencer (tracker, state, from, position = std::min (from + 0.03, end), *this);
    }

    /** In thousandths of a beat. */
    std::vector<long> times (double Note::*which, int onlyNote = -1) const
    {
        // Rounded whole numbers can be compared as lists without a tolerance. A note that is still
        // open shows as -1000.
        std::vector<long> result;

        for (const auto& note : notes)
            if (onlyNote < 0 || note.key.note == onlyNote)
                result.push_back (std::lround (1000.0 * note.*which));

        return result;
    }

    std::vector<long> starts (int onlyNote = -1) const { return times (&Note::start, onlyNote); }
    std::vector<long> ends (int onlyNote = -1) const { return times (&Note::end, onlyNote); }

    std::vector<long> pitches() const
    {
        std::vector<long> result;

        for (const auto& note : notes)
            result.push_back (note.key.note);

        return result;
    }

    SequencerStep& gate (size_t step) { return state.lanes[gateLane].steps[step]; }

    SequencerState state;
    NoteTracker tracker;
    std::vector<Note> notes;
    std::map<int, float> bends;
    // position is where the next block begins, and now is the beat that a note-off gets. Tests set
    // position directly to start elsewhere or to make the host jump.
    double position = 0.0, now = 0.0;
};

using List = std::vector<long>;
// A grid of a quarter beat with 0.02 beats of grace. The third value makes the new key replace a
// latched chord instead of joining it.
constexpr NoteTracker::Quantising onGrid { 0.25, 0.02 }, replacing { 0.25, 0.02, true };
} // namespace

// The lists start at counter -1, which gives the same place as counter 0. With 4 steps, pingPong1
// plays its ends once and repeats after 6, while pingPong2 plays them twice and repeats after 8.
TEST (StepTiming, walksALaneInEachDirection)
{
    const std::pair<SequencerDirection, List> cases[] { { SequencerDirection::forward, { 0, 0, 1, 2, 3, 0, 1, 2, 3, 0, 1 } },
                                                        { SequencerDirection::reverse, { 3, 3, 2, 1, 0, 3, 2, 1, 0, 3, 2 } },
                                                        { SequencerDirection::pingPong1, { 0, 0, 1, 2, 3, 2, 1, 0, 1, 2, 3 } },
                                                        { SequencerDirection::pingPong2, { 0, 0, 1, 2, 3, 3, 2, 1, 0, 0, 1 } } };

    for (const auto& [direction, positions] : cases)
    {
        for (int counter = -1; const auto position : positions)
        {
            // A lane of one step stays at 0 in every direction, also where a turn-around of length
            // - 1 would be 0.
            EXPECT_EQ (stepPositionForDirection (direction, 1, counter, 0), 0);
            EXPECT_EQ (stepPositionForDirection (direction, 4, counter++, 0), position);
        }
    }
}

TEST (StepTiming, keepsTripletsOnTheSongsGrid)
{
    SequencerState state;
    // Taken literally, 3000 steps of 0.3332 would end at 999.6. The grid has to treat the rounded
    // number as a third of a beat to reach 1000.
    state.stepBeats = 0.3332f;
    EXPECT_NEAR (StepGrid (state).stepStartBeat (3000), 1000.0, 1.0e-9);
}

TEST_F (StepPlayback, playsSwingRepeatsRestsAndTies)
{
    // Swing gives the first step of each pair 75 percent of its half beat: 0.375 and 0.125. Three
    // repeats share the 0.375, so they start at 10.1, 10.225 and 10.35, and step 1 follows at
    // 10.475.
    state.swingPercent = 75.0f;
    state.gatePercent = 80.0f;
    gate (0).repeats = 3;
    gate (2).tie = true;
    gate (3).on = false;
    position = 10.1;
    press (60);
    playTo (11.3);
    EXPECT_EQ (starts(), (List { 10100, 10225, 10350, 10475, 10600, 11100 }));
    // A repeat lasts 0.125 * 0.8 * 0.5, the last factor being the gate step's default value.
    EXPECT_NEAR (notes[0].end - notes[0].start, 0.05, 1.0e-9);
    EXPECT_NEAR (notes[3].end - notes[3].start, 0.05, 1.0e-9);
    // The tied note from 10.6 is held across the silent step until the next note starts.
    EXPECT_EQ (ends()[4], 11100);
}

TEST_F (StepPlayback, countsFromTheSongWithoutRetriggerAndCatchesUp)
{
    // Steps now lie on the song's quarter beats instead of starting with the key. The key at 1.1
    // joins the step that began at 1.0 and still ends with it at 1.125.
    state.retrigger = false;
    position = 1.1;
    press (60);
    playTo (1.45);
    press (64); // after the step's note has ended
    playTo (1.7);
    EXPECT_EQ (starts (60), (List { 1100, 1250, 1500 }));
    EXPECT_EQ (ends (60), (List { 1125, 1375, 1625 }));
    EXPECT_EQ (starts (64), List { 1500 });
}

TEST_F (StepPlayback, takesPitchAndVelocityFromTheirLanes)
{
    auto& pitch = state.lanes[pitchLane];
    pitch.length = 3;
    // The middle value 0.5 leaves the pitch alone and the whole range is 24 semitones. So 0.75
    // adds 6, the octave takes 12 away, and 60 becomes 54. 0.7 adds 4.8, which is played as note
    // 65 with a bend of -0.2.
    pitch.steps[0] = { .value = 0.75f, .octave = -1 };
    pitch.steps[1].value = pitch.steps[2].value = 0.7f;
    state.lanes[velocityLane].steps[1].on = false;
    press (60);
    playTo (0.7);
    pitch.muted = true;
    playTo (0.9);

    EXPECT_EQ (pitches(), (List { 54, 65, 65, 60 }));
    // Each note gets a channel of its own, since a bend affects everything on its channel.
    EXPECT_EQ ((List { notes[0].key.channel, notes[1].key.channel, notes[2].key.channel }), (List { 1, 2, 3 }));
    EXPECT_NEAR (bends[3], -0.2f, 1.0e-4f);
    // The lane's default value replaces the key's velocity. Where the lane's step is off, the
    // key's own 0.8 is used.
    EXPECT_EQ (notes[0].velocity, 0.5f);
    EXPECT_EQ (notes[1].velocity, 0.8f);
}

TEST_F (StepPlayback, quantisesKeysWithALittleGrace)
{
    // 0.01 late is within the grace, so the note sounds at once, but the pattern is anchored at
    // 1.0: the first note ends at 1.125, not 1.135. The key at 1.51 is treated likewise, while the
    // one at 1.3 is too late and waits for 1.5.
    position = 1.01;
    press (60, onGrid);
    playTo (1.3);
    press (64, onGrid); // waits for the chord's next step
    playTo (1.51);
    press (67, onGrid);
    playTo (1.8);
    EXPECT_EQ (starts (60), (List { 1010, 1250, 1500, 1750 }));
    EXPECT_EQ (ends (60)[0], 1125);
    EXPECT_EQ (starts (64), (List { 1500, 1750 }));
    EXPECT_EQ (starts (67), (List { 1510, 1750 }));
}

TEST_F (StepPlayback, replacesALatchedChordAtTheNextStep)
{
    press (60, onGrid);
    playTo (0.3);
    // Latched, so 60 goes on sounding after its key is up, until the replacing key takes over at
    // 0.75.
    release (60, true);
    playTo (0.6);
    press (62, replacing);
    press (65, onGrid);
    release (62, true); // both are up before they have begun
    release (65, true);
    playTo (1.1);
    EXPECT_EQ (pitches(), (List { 60, 60, 60, 62, 65, 62, 65 }));
    EXPECT_EQ (starts (62), (List { 750, 1000 }));
}

TEST_F (StepPlayback, arpeggiatesInEachStyle)
{
    // Two octaves of three keys make six notes. upDown doesn't play the top note twice, and played
    // keeps the order in which the keys are pressed below, 64 first.
    const std::pair<ArpStyle, List> cases[] { { ArpStyle::up, { 60, 64, 67, 72, 76, 79, 60, 64 } },
                                              { ArpStyle::down, { 79, 76, 72, 67, 64, 60, 79, 76 } },
                                              { ArpStyle::upDown, { 60, 64, 67, 72, 76, 79, 76, 72 } },
                                              { ArpStyle::played, { 64, 60, 67, 76, 72, 79, 64, 60 } },
                                              { ArpStyle::random, {} } };
    state.arpOctaves = 2;

    for (const auto& [style, wanted] : cases)
    {
        // Must come before the list is cleared, since every note-off looks for its open note
        // there.
        tracker.releaseAll (*this);
        notes.clear();
        state.arpStyle = style;

        for (const int note : { 64, 60, 67 })
            press (note);

        // 1.99 beats hold eight steps and stop just short of the ninth. The random style gets 50
        // beats, about 200 notes, so that each of the six pitches can be expected about 33 times.
        playTo (position + (wanted.empty() ? 50.0 : 1.99));
        auto played = pitches();

        if (! wanted.empty())
        {
            EXPECT_EQ (played, wanted);
            continue;
        }

        // The random style never plays the same note twice in a row.
        EXPECT_EQ (std::ranges::adjacent_find (played), played.end());

        for (const long note : cases[0].second)
            EXPECT_GT (std::ranges::count (played, note), 15);
    }
}

TEST_F (StepPlayback, beginsTheArpeggioAgainWhenAKeyJoinsAndEndsTiedNotes)
{
    gate (0).tie = true;
    press (60, onGrid);
    press (64, onGrid);
    playTo (0.1);
    state.arpStyle = ArpStyle::up;
    playTo (0.6);
    press (55, onGrid);
    playTo (1.3);
    EXPECT_EQ (pitches(), (List { 60, 64, 64, 60, 55, 60, 64 }));
    // The tied 60 from the chord isn't carried into the arpeggio: it ends at 0.25, where the first
    // single note starts.
    EXPECT_EQ (ends (60)[0], 250);
}

TEST_F (StepPlayback, drawsAStepsChanceOnceForAllItsRepeats)
{
    state.lanes[gateLane].length = 1;
    // A chance of 4 means one time in four: 800 steps give about 200 that sound, with three notes
    // each.
    gate (0) = { .chance = 4, .repeats = 3 };
    press (60);
    playTo (199.99);
    EXPECT_NEAR ((double) notes.size() / 3.0, 200.0, 40.0);

    // Every third note lies on the quarter grid and the others follow a twelfth apart. If each
    // repeat were drawn by itself, this order would break. remainder measures to the nearest grid
    // line, so a tiny error below it stays tiny.
    for (size_t i = 0; i < notes.size(); ++i)
        ASSERT_NEAR (std::remainder (notes[i].start - (double) (i % 3) / 12.0, 0.25), 0.0, 1.0e-9);

    notes.clear();
    gate (0) = {};
    tracker.mix = clampZidurazeMix ({ 0.0f, 0.0f, 1.0f });
    // Emptied together with the list, so that no note-off arrives for a note that the list no
    // longer holds.
    tracker.playingNotes = {};
    playTo (399.99);
    // With the third value of the mix at 1, about 65 percent of the 800 steps sound, at 0.4 of
    // their usual 0.125 beats and with velocity 0.35 instead of the lane's 0.5.
    EXPECT_NEAR ((double) notes.size(), 0.65 * 800.0, 50.0);
    EXPECT_NEAR (notes[0].end - notes[0].start, 0.4 * 0.125, 1.0e-6);
    EXPECT_FLOAT_EQ (notes[0].velocity, 0.35f);
}

TEST_F (StepPlayback, neitherLosesNorRepeatsAStepWhenTheHostJitters)
{
    press (60);
    playTo (0.24);
    // The host skips over the step at 0.25, which still has to be played with its own beat. Later
    // it goes back from 0.51 to 0.48, and the step at 0.5 must not sound again.
    position = 0.3;
    playTo (0.51);
    position = 0.48;
    playTo (0.7);
    EXPECT_EQ (starts(), (List { 0, 250, 500 }));
}

TEST_F (StepPlayback, startsNoNoteThatItCannotEnd)
{
    // Swing leaves the odd steps only 0.025 beats, into which six repeats of up to 16 keys are
    // pressed, each held for twice its length. That makes far more notes overlap than in ordinary
    // use.
    state.swingPercent = 95.0f;
    state.gatePercent = 200.0f;

    for (size_t step = 0; step < 16; ++step)
    {
        gate (step) = { .value = 1.0f, .repeats = step % 2 == 0 ? 1 : 6 };
        press (40 + (int) step);
    }

    for (auto& note : std::span (tracker.playingNotes).first (40)) // as if left from much longer steps
        note = { true, { 1, 1 }, { 40, 1 }, 1000.0 };

    // The same 40 notes go into the list, so that their note-offs find an open entry.
    notes.assign (40, { { 1, 1 }, 1.0f, 0.0 });
    playTo (2.0);
    tracker.releaseAll (*this);
    // Makes sure that new notes were started besides the 40, as otherwise the check below would
    // prove little.
    EXPECT_GT (notes.size(), 100u);
    EXPECT_EQ (std::ranges::count (notes, -1.0, &Note::end), 0);
}
