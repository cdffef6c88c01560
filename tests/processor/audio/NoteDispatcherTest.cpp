// SPDX-License-Identifier: AGPL-3.0-or-later
#include "tests/support/PlayingProcessor.h"
#include "tests/support/TestEngine.h"

using namespace halcyne;
using juce::MidiMessage;

namespace
{
// Sends MIDI through an instrument with one test engine and reads back what that engine was told:
// a started note is positive, an ended one negative, in the order of arrival. The tests move the
// transport through processor.position, and read controllers as modulation sources. Keys and
// controllers keep their state from one block to the next within a test.
struct NoteDispatcherTest : testing::Test
{
    NoteDispatcherTest()
    {
        processor.setEngines (0, { "test_engine" });
        // The engine is taken up in this block, so that its start doesn't mix with the events of a
        // test.
        processor.play();
    }

    // Plays one block and returns the notes of that block alone. A key left down stays down for
    // the next call, which is how a test prepares a key that is struck again.
    std::vector<int> notesAfter (const std::vector<std::pair<int, MidiMessage>>& events)
    {
        juce::MidiBuffer midi;
        // A MidiBuffer sorts by position and keeps the order in which events of one position were
        // added.
        for (const auto& [position, message] : events)
            midi.addEvent (message, position);

        auto& engine = dynamic_cast<TestEngine&> (*processor->getEngine (0, 0));
        engine.notes.clear();
        processor.play (std::vector<float> (512, 0.0f), midi);
        return engine.notes;
    }

    float midiSource (MidiSource source) { return processor->getModulation().getSourceValue (ModulationKind::midi, (int) source); }

    PlayingProcessor processor { Edition::instrument };
};
} // namespace

// When a key's on and off share a position, the off goes first only if the key was down already,
// as it then ends the older note. Otherwise it ends the note just begun and stays behind it.
TEST_F (NoteDispatcherTest, putsNoteOffsFirstOnlyWhereAKeyIsSwitchedTwice)
{
    const auto on = [] (int note) { return MidiMessage::noteOn (1, note, 0.8f); };
    const auto off = [] (int note) { return MidiMessage::noteOff (1, note); };

    EXPECT_EQ (notesAfter ({ { 5, on (60) }, { 5, off (60) } }), (std::vector { 60, -60 })) << "a note without length ends";

    notesAfter ({ { 5, on (60) } });
    // 60 is down from the call before, so its off moves to the front; 61 keeps its place.
    EXPECT_EQ (notesAfter ({ { 5, on (60) }, { 5, on (61) }, { 5, off (60) } }), (std::vector { -60, 60, 61 }));
    // Nothing moves: the off beside the on belongs to another key, and that of 60 has a later
    // position.
    EXPECT_EQ (notesAfter ({ { 5, on (60) }, { 5, off (61) }, { 6, off (60) } }), (std::vector { 60, -61, -60 }));

    notesAfter ({ { 5, on (60) } });
    EXPECT_EQ (notesAfter ({ { 5, on (60) }, { 5, off (60) }, { 5, on (36) }, { 5, off (36) } }), (std::vector { -60, 60, 36, -36 }))
        << "also beside a key that is struck again";

    processor.position.setIsPlaying (true);
    notesAfter ({ { 5, on (62) } });
    processor.position.setIsPlaying (false);
    // The stop has to clear the key 62, or its next off would be taken for that of an older note
    // and come out as -62, 62.
    notesAfter ({});
    EXPECT_EQ (notesAfter ({ { 5, on (62) }, { 5, off (62) } }), (std::vector { 62, -62 }))
        << "also when the host has stopped without ending the key";
}

TEST_F (NoteDispatcherTest, movesTheMidiSources)
{
    // 127 and 16383 are the highest values of a controller and of the pitch wheel, so the sources
    // should end at 1.
    notesAfter ({ { 0, MidiMessage::controllerEvent (1, 1, 127) },
                  { 0, MidiMessage::controllerEvent (1, 7, 127) },
                  { 0, MidiMessage::controllerEvent (1, 11, 127) },
                  { 0, MidiMessage::pitchWheel (1, 16383) } });
    // The sources glide to their values, so they are read after some blocks.
    for (int i = 0; i < 10; ++i)
        processor.play();
    EXPECT_NEAR (midiSource (MidiSource::modWheel), 1.0f, 0.01f);
    EXPECT_NEAR (midiSource (MidiSource::expression), 1.0f, 0.01f);
    EXPECT_NEAR (midiSource (MidiSource::pitchBend), 1.0f, 0.01f);

    // Controller 121 puts the modulation wheel at its lowest, which reads as -1, and the pitch
    // wheel in its middle, which reads as 0.
    notesAfter ({ { 0, MidiMessage::controllerEvent (1, 121, 0) } });
    for (int i = 0; i < 10; ++i)
        processor.play();
    EXPECT_NEAR (midiSource (MidiSource::modWheel), -1.0f, 0.01f);
    EXPECT_NEAR (midiSource (MidiSource::pitchBend), 0.0f, 0.01f);
    EXPECT_NEAR (midiSource (MidiSource::volume), 1.0f, 0.01f) << "a controller reset leaves the volume";
}

TEST_F (NoteDispatcherTest, losesNoNoteOffBehindTheBlock)
{
    // A block of 512 samples ends at position 511; an off behind it has to get through all the
    // same, or the note would hang.
    EXPECT_EQ (notesAfter ({ { 512, MidiMessage::noteOff (1, 60) } }), (std::vector { -60 }));

    // Some hosts flush what is left in a block without samples.
    auto& engine = dynamic_cast<TestEngine&> (*processor->getEngine (0, 0));
    engine.notes.clear();
    processor.play (std::vector<float> {}, juce::MidiBuffer (MidiMessage::noteOff (1, 61)));
    EXPECT_EQ (engine.notes, (std::vector { -61 }));
}

TEST_F (NoteDispatcherTest, followsControllersButStartsNoNotesWhileBypassed)
{
    processor->setBypassed (true);
    processor.play();
    // The note is dropped, but the wheel is remembered: it reads 1 once the bypass has ended.
    EXPECT_EQ (notesAfter ({ { 0, MidiMessage::noteOn (1, 60, 0.5f) }, { 0, MidiMessage::controllerEvent (1, 1, 127) } }),
               std::vector<int> {});

    processor->setBypassed (false);
    for (int i = 0; i < 10; ++i)
        processor.play();
    EXPECT_NEAR (midiSource (MidiSource::modWheel), 1.0f, 0.01f);
}

TEST_F (NoteDispatcherTest, playsANoteOnTheFirstSampleOfPlayback)
{
    auto& engine = dynamic_cast<TestEngine&> (*processor->getEngine (0, 0));
    engine.numResets = 0;
    processor.position.setIsPlaying (true);
    // The start of the transport resets the engine once, and that has to come before the note on
    // the same sample, which it would cut off otherwise.
    EXPECT_EQ (notesAfter ({ { 0, MidiMessage::noteOn (1, 60, 0.5f) } }), (std::vector { 60 }));
    EXPECT_EQ (engine.numResets, 1);
}
