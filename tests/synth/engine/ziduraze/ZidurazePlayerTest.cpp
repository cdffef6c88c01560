// SPDX-License-Identifier: AGPL-3.0-or-later
#include "synth/engine/ziduraze/ZidurazePlayer.h"

#include "tests/support/PlayingSynth.h"
#include "tests/support/RealtimeGuard.h"

#include <gmock/gmock.h>

using namespace halcyne;
using testing::DoubleNear;
using testing::Pointwise;

namespace
{
// Plays a synth at 8000 Hz and checks when and what Ziduraze answers. Duet drives the song
// position and the player's keys through wait, and the Witness it adds to the synth's driver notes
// the beat and key of the starts it sees. A test sets a theme, starts or stops the transport, lets
// beats pass and compares the Witness's lists with the expected beats. Position and list live on
// between waits, so a jump is a write to ppqPosition between two of them, and a fresh count needs
// a clear first.
constexpr double sampleRate = 8000.0, samplesPerBeat = 4000.0;
// The fields are the theme's length in beats, a seed, then start, length, key and velocity for
// each note. So key 64 starts at beat 1.5 for half a beat, and the theme repeats after beat 4.
constexpr auto threeNotes = "4;1;0,1,60,0.8;1.5,0.5,64,0.8;3,2,67,0.8";

/** Writes down when Ziduraze starts notes. */
struct Witness : NotePlayer
{
    explicit Witness (SynthDriver& d) : driver (d)
    {
        // play runs inside the audio callback, which the first test watches with a RealtimeGuard.
        // Room for 1000 entries keeps push_back from allocating there.
        beats.reserve (1000);
        notes.reserve (1000);
    }

    // Several notes that start in one span make one entry. The beat noted is the span's own start,
    // so the tests count on spans that begin on the very sample of a note.
    void play (const BeatSpan& span) noexcept override
    {
        if (driver.voices.takeHasSenderPlayed())
        {
            beats.push_back (span.start);
            // Turns the key control back into a note number: 0.5 gives 24 + 36 = 60.
            notes.push_back (juce::roundToInt (24.0f + 72.0f * driver.playedKeys.starNote));
        }
    }

    SynthDriver& driver;
    std::vector<double> beats;
    std::vector<int> notes;
};

struct Duet : PlayingSynth
{
    explicit Duet (const Values& values = {}) : PlayingSynth (values, sampleRate) { set ({ { "star_enable", 1 } }); }

    void startAt (double beat)
    {
        block.isPlaying = true;
        block.ppqPosition = beat;
        synth.transportStarted();
    }

    // Rounds the beats to samples and runs them in pieces, the last one shorter where they don't
    // divide. The run length must lie between 1 and longestRun, the size of the two arrays.
    void wait (double beats, int runLength = longestRun)
    {
        std::array<float, longestRun> left, right;

        for (int rest = juce::roundToInt (beats * samplesPerBeat); rest > 0; rest -= runLength)
        {
            // Bars have four beats. The small addend keeps a position that rounding left at
            // 11.9999999999 in the bar that starts at 12, not the one at 8.
            block.lastBarStart = 4.0 * std::floor (block.ppqPosition / 4.0 + 1.0e-9);
            run (left.data(), right.data(), std::min (rest, runLength));
        }
    }

    // Every note fills one beat, 0.75 held and 0.25 at rest, so seven notes take seven beats.
    void playTune (std::initializer_list<int> notes)
    {
        for (const int note : notes)
        {
            synth.noteOn (note, 0.8f, 1, 0);
            wait (0.75);
            synth.noteOff (note, 0.0f, 1, 0);
            wait (0.25);
        }
    }

    int numHeld() { return count (SynthVoice::State::held); }

    // The base class has built the synth by the time this initialiser runs. The driver takes
    // ownership of the Witness, and the reference stays for reading its lists.
    Witness& heard = synth.getDriver().addPlayer (std::make_unique<Witness> (synth.getDriver()));
};

// Allows one sample either way, 0.00025 beats, and asks for the same number of entries too.
auto areAt (std::vector<double> beats) { return Pointwise (DoubleNear (1.0 / samplesPerBeat), beats); }
} // namespace

TEST (ZidurazePlayer, answersInKeyAndInTimeWithoutAllocating)
{
    for (const bool hostPlays : { true, false })
    {
        Duet duet ({ { "star_drift", 100 }, { "star_self", 100 } });
        // With the host stopped, the tune begins off any whole beat, so that the answer has to
        // take its time from the player.
        const double start = hostPlays ? 0.0 : 1.37;

        if (hostPlays)
            duet.startAt (0.0);

        duet.wait (start);
        {
            const RealtimeGuard guard;
            // The tune lies in D major, hence key 2 below and the seven pitch classes from D to C
            // sharp.
            duet.playTune ({ 62, 66, 69, 67, 64, 73, 74 });
            duet.wait (80.0);
            ASSERT_EQ (guard.violations(), "");
        }

        const auto snap = duet->getZiduraze().getSnap();
        EXPECT_EQ (snap.key, ziduraze::Key { 2 });
        EXPECT_GT (snap.sourceMeters[2], 0.2f);
        ASSERT_GT (duet.heard.notes.size(), 50u);
        // The tune's seven beats must be over, and a little more, before the first answer.
        EXPECT_GE (duet.heard.beats[0], start + 7.6);

        for (const int note : duet.heard.notes)
            EXPECT_THAT (note % 12, testing::AnyOf (2, 4, 6, 7, 9, 11, 1));

        for (const double beat : duet.heard.beats)
            EXPECT_NEAR (std::remainder (beat - start, 1.0), 0.0, 0.001) << beat;
    }
}

// Starting at 2.5, the theme waits for the bar at 4 and then repeats from 8. At 133 BPM a beat has
// about 3609 samples, so 30000 samples end near beat 10.8, before the note due at 11. One sample
// is 0.00028 beats there, more than areAt allows, hence the wider tolerance.
TEST (ZidurazePlayer, beginsAtTheNextBarAndSoundsTheSameAtAnyRunLength)
{
    std::vector<juce::AudioBuffer<float>> takes;

    for (const int runLength : { 256, 37 })
    {
        Duet duet ({ { "star_drift", 0 } });
        duet.block.tempo = 133.0;
        duet->setZidurazeTheme (threeNotes);
        duet.startAt (2.5);
        takes.push_back (duet.record (30000, runLength));
        EXPECT_THAT (duet.heard.beats, Pointwise (DoubleNear (0.0003), std::vector { 4.0, 5.5, 7.0, 8.0, 9.5 }));
    }

    takes[1].addFrom (0, 0, takes[0], 0, 0, takes[0].getNumSamples(), -1.0f);
    // Two silent takes would cancel as well, so the first must be heard.
    EXPECT_GT (takes[0].getMagnitude (0, 0, takes[0].getNumSamples()), 0.02f);
    EXPECT_LT (takes[1].getMagnitude (0, 0, takes[0].getNumSamples()), 1.0e-4f);
}

TEST (ZidurazePlayer, goesOnThroughLoopsJumpsAndJitter)
{
    Duet duet ({ { "star_drift", 0 } });
    duet->setZidurazeTheme (threeNotes);
    duet.startAt (8.0);
    duet.wait (1.51);
    // Goes from 9.51 back to 9.49, just before the note at 9.5 that has already begun and must not
    // begin again.
    duet.block.ppqPosition -= 0.02;
    duet.wait (1.71);
    EXPECT_THAT (duet.heard.beats, areAt ({ 8.0, 9.5, 11.0 }));
    EXPECT_EQ (duet.numHeld(), 1);

    // Both targets lie one beat into a bar, so the next notes come 0.5 and 2 beats later. What was
    // held before the jump must end with it.
    for (const double to : { 1.0, 101.0 })
    {
        duet.heard.beats.clear();
        duet.block.ppqPosition = to;
        duet.wait (0.1);
        EXPECT_EQ (duet.numHeld(), 0);
        duet.wait (2.5);
        EXPECT_THAT (duet.heard.beats, areAt ({ to + 0.5, to + 2.0 }));
    }

    // The position goes from 103.6 to 104.02, then back to 100.02. The downbeat begun at 104 lasts
    // one beat and so must sound until 101: held at 100.92, gone at 101.12.
    duet.wait (0.42);
    duet.block.ppqPosition -= 4.0;
    duet.wait (0.9);
    EXPECT_EQ (duet.numHeld(), 1) << "a loop that ends within a block keeps its downbeat";
    duet.wait (0.2);
    EXPECT_EQ (duet.numHeld(), 0);
}

TEST (ZidurazePlayer, playsALoopsDownbeatOnceBesideAnUnsteadyPlayer)
{
    for (int seed = 1; seed <= 8; ++seed)
    {
        Duet duet ({ { "star_drift", 0 }, { "star_self", 0 } });
        duet.startAt (0.0);

        for (int i = 0; i < 20; ++i)
        {
            duet.playTune ({ 60 });
            // The rests are 0.07, 0.11, 0.07 and 0.25 beats in turn, which gives notes 1.07 to
            // 1.25 beats apart.
            duet.wait (i % 2 == 0 ? 0.07 : 0.18 + 0.07 * (i % 4 - 2));
        }

        duet.wait (10.0); // until it leaves no note out for the player's sake
        duet->setZidurazeTheme ("4;" + juce::String (seed) + ";0,1,60,0.8");
        duet.startAt (0.0);
        duet.wait (11.0);
        duet.heard.beats.clear();
        // Counts over the last beat of the loop, 11 to 12, and the first after the jump, 4 to 5.
        // Both sides touch the same downbeat, which may be heard once in all.
        duet.wait (1.0);
        duet.block.ppqPosition = 4.0;
        duet.wait (1.0);
        EXPECT_EQ (duet.heard.beats.size(), 1u) << seed;
    }
}

TEST (ZidurazePlayer, beginsAtOnceWhenTheHostStartsOnTheFirstSampleOfABar)
{
    Duet duet ({ { "star_drift", 0 } });
    duet->setZidurazeTheme (threeNotes);
    // Half a sample past the bar still counts as the bar, instead of waiting for the one at 12.
    duet.startAt (8.0 + 0.5 / samplesPerBeat);
    duet.wait (2.0);
    EXPECT_THAT (duet.heard.beats, areAt ({ 8.0, 9.5 }));
}

TEST (ZidurazePlayer, savesThePlayersThemeAndReturnsToItInALoopToo)
{
    Duet duet ({ { "star_drift", 100 }, { "star_gravity", 0 }, { "star_self", 100 } });
    duet->setZidurazeTheme (threeNotes);
    duet.startAt (0.0);
    duet.wait (9.0);
    // The theme must have drifted by now, or the check of the saved one would prove nothing.
    ASSERT_NE (duet->getZidurazeTheme(), threeNotes);

    juce::DynamicObject layer;
    duet->getZiduraze().writeState (layer);
    EXPECT_EQ (layer.getProperty ("zidurazeTheme").toString(), threeNotes);

    duet.set ({ { "star_self", 0 } });

    // With star_self at 0 it has to find its way back, though the song jumps from 9 to 0 between
    // the passes.
    for (int pass = 0; pass < 2; ++pass)
    {
        duet.block.ppqPosition = 0.0;
        duet.wait (9.0);
    }

    EXPECT_EQ (duet->getZidurazeTheme(), threeNotes);
}

TEST (ZidurazePlayer, leavesNoNoteHanging)
{
    const std::function<void (Duet&)> endings[] {
        [] (Duet& duet) { duet.set ({ { "star_enable", 0 } }); },
        [] (Duet& duet) { duet->getZiduraze().clearTheme(); },
        [] (Duet& duet) { duet->allNotesOff (false, 0); },
        [] (Duet& duet) { duet.block.isPlaying = false, duet->transportStopped(); }
    };

    for (const auto& end : endings)
    {
        Duet duet;
        // Forty notes start together and last the whole eight beats, more than the 24 that may
        // sound at once.
        duet->setZidurazeTheme ("8;1" + juce::String::repeatedString (";0,8,60,0.8;0,8,64,0.8", 20));
        duet.startAt (0.0);
        duet.wait (0.5);
        EXPECT_EQ (duet->getZiduraze().getSnap().soundingCount, 24u);

        end (duet);
        // Runs to beat 9.5, past the repeat at 8, so that a theme that went on would add a second
        // start.
        duet.wait (9.0);
        EXPECT_EQ (duet.numHeld(), 0) << &end - endings;
        EXPECT_EQ (duet.heard.beats.size(), 1u) << &end - endings;
    }
}

TEST (ZidurazePlayer, waitsAfterAStopAndComesInOnThePlayersBeat)
{
    Duet duet ({ { "star_drift", 0 } });
    duet->setZidurazeTheme (threeNotes);
    duet->transportStopped();
    duet.wait (5.3);
    EXPECT_TRUE (duet->getZiduraze().getSnap().waiting);
    EXPECT_TRUE (duet.heard.beats.empty());

    duet.playTune ({ 60 });
    duet.wait (7.0);
    ASSERT_GE (duet.heard.beats.size(), 4u);

    // The player's note came 5.3 beats in, and the theme's starts at 0, 1.5 and 3 all lie on half
    // beats from there.
    for (const double beat : duet.heard.beats)
        EXPECT_NEAR (std::remainder (beat - 5.3, 0.5), 0.0, 0.001);
}

TEST (ZidurazePlayer, capturesAThemeWhileItIsOff)
{
    Duet duet;
    duet.set ({ { "star_enable", 0 }, { "star_capture", 1 } });
    duet.startAt (4.0);
    duet.wait (1.0);
    duet.playTune ({ 60, 63 });
    duet.set ({ { "star_capture", 0 } });
    duet.wait (6.0);

    // The keys went down at beats 5 and 6 of a bar that began at 4, so they are stored at 1 and 2.
    EXPECT_TRUE (duet->getZidurazeTheme().matchesWildcard ("4;*;1,0.75,60,0.8;2,0.75,63,0.8", false)) << duet->getZidurazeTheme();
    EXPECT_TRUE (duet.heard.beats.empty());
}
