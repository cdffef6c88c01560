// SPDX-License-Identifier: AGPL-3.0-or-later
#include "tests/whole/FullPatch.h"

#include "plugin/transformer/TransformerCatalogue.h"
#include "state/PresetFiles.h"
#include "state/StateFormat.h"
#include "state/TopologyDocument.h"
#include "tests/support/PlayingProcessor.h"
#include "tests/support/RealtimeGuard.h"
#include "tests/support/TestSignals.h"
#include "tests/support/WaveTableFiles.h"
#include "tests/ui/synth/panel/OpenSynthPanel.h"
#include "ui/synth/panel/edits/SampleImport.h"

#include <gtest/gtest.h>

using namespace halcyne;

namespace
{
// Checks that a patch which fills the pool survives what a host and a user do to it: playing,
// saving and reopening, undo and redo, and presets whose files have gone. The fixture builds the
// patch anew for each test and plan. Two kinds of evidence are compared: lists of text lines for
// lanes and structure, and the sound of one fixed song. A reference has to be taken before the
// step that is meant to preserve it, and playSong also reports what its guard finds during
// realtime playing. The last test does the same for dropped files with a small patch.
constexpr int songLength = 32000; // the first 12000 samples are latency

juce::MidiBuffer makeSong()
{
    using Message = juce::MidiMessage;
    // Positions are mostly odd, so that events fall inside blocks. The pedal, controller 64, goes
    // down before the first note is released and so holds it from 6000 to 11111. The note at 12000
    // is not released and lasts to the end.
    const std::pair<int, Message> events[] {
        { 0, Message::noteOn (1, 60, 0.8f) },
        { 777, Message::noteOn (1, 67, 0.5f) },
        { 2000, Message::pitchWheel (1, 10000) },
        { 3001, Message::controllerEvent (1, 1, 90) },
        { 5555, Message::controllerEvent (1, 64, 127) },
        { 6000, Message::noteOff (1, 60) },
        { 9000, Message::channelPressureChange (1, 70) },
        { 11111, Message::controllerEvent (1, 64, 0) },
        { 12000, Message::noteOn (1, 48, 1.0f) },
        { 15001, Message::noteOff (1, 67) },
    };
    juce::MidiBuffer song;

    for (const auto& [position, message] : events)
        song.addEvent (message, position);

    return song;
}

/** Plays notes and noise from the start of a song, in blocks of this size. */
signals::Signal playSong (PlayingProcessor& processor, int blockSize)
{
    const auto song = makeSong();
    auto audio = signals::noise (songLength, 0.2f);
    juce::MidiBuffer midi;
    processor.position.setIsPlaying (true);
    processor.position.setBpm (125.0);

    // The last block is cut to what is left: blocks of 4096 end with one of 3328. Each block
    // points into the song's audio, so processing replaces the noise in place.
    for (int start = 0; start < songLength; start += blockSize)
    {
        signals::Signal block (audio.getArrayOfWritePointers(), 2, start, std::min (blockSize, songLength - start));
        midi.clear();
        // Moves events from song time to block time: with blocks of 441, the note at 777 comes in
        // the second block at 336. The buffer is cleared first because events are added to what it
        // holds.
        midi.addEvents (song, start, blockSize, -start);
        // Seconds times beats per second: at 48000 Hz, sample 23040 is 0.48 s and so exactly one
        // beat.
        processor.position.setPpqPosition (start / processor->getSampleRate() * 125.0 / 60.0);

        // Begins only now, so that the test's own preparation of the block is not counted.
        const RealtimeGuard guard (RealtimeGuard::withWorkers);
        processor->processBlock (block, midi);

        // A bounce may allocate, realtime playing may not. One report is enough, and the audio
        // returned then still holds plain noise after the block that failed.
        if (const auto violations = guard.violations(); ! violations.empty() && ! processor->isNonRealtime())
        {
            ADD_FAILURE() << violations << " at sample " << start;
            break;
        }
    }

    return audio;
}

/** The same as a host bounces it: prepared anew, and with time for all background work. */
signals::Signal bounceSong (PlayingProcessor& processor, int blockSize = 512)
{
    // Set before preparing, so that the processor already knows the mode when it prepares. It
    // stays in this mode afterwards.
    processor->setNonRealtime (true);
    processor->prepareToPlay (processor->getSampleRate(), blockSize);
    return playSong (processor, blockSize);
}

juce::MemoryBlock save (TransformerProcessor& processor)
{
    juce::MemoryBlock project;
    processor.getStateInformation (project);
    return project;
}

/** What a host's automation lanes see: the name and the value of every parameter that is in use. */
juce::StringArray listLanes (TransformerProcessor& processor)
{
    juce::StringArray lanes;

    // Parameters outside the pool are listed in any case, those of the pool only while their slot
    // is taken. The index leads each line, so a value that has moved to another lane counts as a
    // difference.
    for (const auto* parameter : processor.getParameters())
        if (const auto* pooled = dynamic_cast<const PoolParameter*> (parameter);
            pooled == nullptr || processor.getPatch().getAllocator().used[(size_t) pooled->getSlot()])
            lanes.add (juce::String (parameter->getParameterIndex()) + " " + parameter->getName (100) + " "
                       + juce::String (parameter->getValue(), 6));

    return lanes;
}

/** All of a patch but the places of its runs. */
juce::StringArray listPatch (TransformerProcessor& processor)
{
    const auto state = processor.buildStateTree();
    return juce::StringArray::fromLines (juce::JSON::toString (readTopology (state))
                                         + state.getChildWithName (stateFormat::modulators).toXmlString()
                                         + state.getChildWithName (stateFormat::routing).toXmlString());
}

juce::String findDifference (const juce::StringArray& lines, const juce::StringArray& expected)
{
    // Goes to the end of the longer list. Reading past the end of a StringArray gives an empty
    // string, so a line that is missing or added shows up too. An empty result means that the
    // lists agree.
    for (int i = 0; i < std::max (lines.size(), expected.size()); ++i)
        if (lines[i] != expected[i])
            return lines[i].substring (0, 100) + " instead of " + expected[i].substring (0, 100);

    return {};
}

// Members depend on their order: the edition is needed to make the processor, and the materials
// are destroyed after it, so their files outlast its use of them. The processor is optional so
// that a test can end it before it opens the next one.
struct FullPatchTest : testing::TestWithParam<FullPatch>
{
    FullPatchTest() { buildFullPatch (**original, GetParam(), materials); }

    const Edition edition = GetParam().edition;
    const Materials materials;
    std::optional<PlayingProcessor> original { edition };
};
} // namespace

// GoogleTest accepts only letters, digits and underscores here and wants each name once, which the
// plans' names must respect.
INSTANTIATE_TEST_SUITE_P (Patches, FullPatchTest, testing::ValuesIn (FullPatch::all()), [] (const auto& patch) {
    return patch.param.name;
});

TEST_P (FullPatchTest, fillsThePoolAndPlaysWithoutAllocating)
{
    auto& processor = *original;
    std::set<juce::String> types;

    for (int layer = 0; layer < processor->getNumLayers(); ++layer)
        for (int slot = 0; slot < processor->getNumEngines (layer); ++slot)
            types.insert (processor->getEngineId (layer, slot));

    EXPECT_LT (countFreePoolSlots (processor->getPatch().getAllocator()), 40);
    // A plan with all its layers has to hold every type of the catalogue at least once. The one
    // with two synthesisers has fewer layers and is let off, as their runs leave less room.
    EXPECT_TRUE (processor->getNumLayers() < maxLayers || types.size() == transformerCatalogue.size()) << types.size();

    // A block size that does not divide the song, which ends with a block of 248 samples.
    const auto sound = playSong (processor, 441);
    EXPECT_GT (signals::rms (sound), 0.005f);
    EXPECT_LT (signals::peak (sound), 2.0f);
}

TEST_P (FullPatchTest, soundsTheSameInAnotherInstanceAtAnyBlockSize)
{
    const auto project = save (**original);
    const auto expected = bounceSong (*original);

    // The reference was bounced in blocks of 512, so these are one much smaller and odd, and one
    // larger.
    for (const int blockSize : { 61, 4096 })
    {
        PlayingProcessor reopened (edition);
        reopened->setStateInformation (project.getData(), (int) project.getSize());
        reopened.play (std::vector<float> (3333, 0.1f)); // a host goes on playing until the bounce
        EXPECT_LT (signals::difference (bounceSong (reopened, blockSize), expected), 1.0e-5f) << blockSize;
    }
}

TEST_P (FullPatchTest, keepsItsValuesUnderTheSameLanesAtAnotherRate)
{
    const auto project = save (**original);
    const auto lanes = listLanes (**original), patch = listPatch (**original);
    // Ended first, so that the reopened instance has nothing but the saved project to go by.
    original.reset();

    PlayingProcessor reopened (edition, 88200.0);
    reopened->setStateInformation (project.getData(), (int) project.getSize());
    EXPECT_GT (signals::rms (playSong (reopened, 1024)), 0.001f);
    // Work put off while playing has to be finished before the lists are taken.
    reopened->getDeferredWork().poll();

    EXPECT_EQ (findDifference (listLanes (*reopened), lanes), "");
    EXPECT_EQ (findDifference (listPatch (*reopened), patch), "");
}

TEST_P (FullPatchTest, losesNothingByUndoAndRedo)
{
    auto& processor = **original;
    const auto lanes = listLanes (processor), patch = listPatch (processor);

    // A state is pushed before each of the two edits, so the history holds the full patch and the
    // one without its second layer.
    processor.pushUndoState();
    processor.removeLayer (1);
    const auto lanesAfter = listLanes (processor), patchAfter = listPatch (processor);
    processor.pushUndoState();
    processor.resetToInit();
    // Undo has to bring the audio back without reading these files again.
    materials.sample.file.deleteFile();
    materials.response.file.deleteFile();

    const auto expectAfter = [&] (bool hasStepped, const auto& expectedLanes, const auto& expectedPatch) {
        EXPECT_TRUE (hasStepped);
        original->play();
        processor.getDeferredWork().poll();
        EXPECT_EQ (findDifference (listLanes (processor), expectedLanes), "");
        EXPECT_EQ (findDifference (listPatch (processor), expectedPatch), "");
    };

    // The step is taken while the arguments are evaluated, before the body plays and compares. The
    // first undo takes back the reset, the second the removed layer, and redo removes it again.
    expectAfter (processor.undo(), lanesAfter, patchAfter);
    expectAfter (processor.undo(), lanes, patch);
    expectAfter (processor.redo(), lanesAfter, patchAfter);
}

TEST_P (FullPatchTest, losesNothingAsAPresetWithoutItsFiles)
{
    const auto patch = listPatch (**original);
    ASSERT_TRUE (savePresetFile ((*original)->getPresetManager(), { .name = "Full" }, (*original)->buildStateTree()));
    const auto expected = bounceSong (*original);
    original.reset(); // or the next instance would share its audio

    // The model and the particles' table stay, as a patch knows them by their paths only.
    for (const auto& file : { materials.sample.file, materials.response.file, materials.waveTable })
        file.deleteFile();

    PlayingProcessor other (edition);
    auto& presets = other->getPresetManager();
    ASSERT_TRUE (savePresetFile (presets, { .name = "Plain" }, other->buildStateTree()));

    const auto stepTo = [&] (const juce::String& name) {
        juce::ValueTree state;
        presets.selectPresetByName (name);
        return loadPresetFile (presets, presets.getCurrent().index, state).wasOk() && other->restoreStateTree (state);
    };

    // The second preset is written by an instance that has seen only the first, so it holds what
    // survived the loading. Going through the plain one in between makes sure that nothing is left
    // over from before.
    EXPECT_TRUE (stepTo ("Full") && savePresetFile (presets, { .name = "Again" }, other->buildStateTree()));
    EXPECT_TRUE (stepTo ("Plain") && stepTo ("Again"));
    EXPECT_EQ (findDifference (listPatch (*other), patch), "");

    // Audio is kept in 16 bits, and spectral engines magnify that.
    EXPECT_LT (signals::difference (bounceSong (other), expected), 0.05f * signals::peak (expected));

    for (const auto& file : findPresetFiles (presets.getUserFolder()))
        file.deleteFile();
}

TEST (DroppedFiles, soundTheSameOnAnotherMachineWhateverItsFolderHolds)
{
    using enum DropChoice::As;
    // Declared first and so run last, after the instances below have closed, and also when an
    // assertion leaves the test early.
    const juce::ScopeGuard tidy ([] { tidyUp (getUserWaveTableFolder()); });
    const auto listFiles = [] { return getUserWaveTableFolder().findChildFiles (juce::File::findFiles, true); };
    juce::MemoryBlock project;
    signals::Signal expected;

    {
        // These files and the panel end with this block, so what follows can rely only on the
        // project.
        const AudioFileOnDisk table ("Cycles.wav", makeSineFrames (2, 3), 44100.0);
        const AudioFileOnDisk sample ("A1 Bass.wav", signals::sine (110.0, 44100.0, 20000), 44100.0);
        OpenSynthPanel song;
        int oscillator = 0;

        // The same sample is dropped twice, as grains and as partials, so three oscillators get
        // three kinds of content.
        for (const auto& [file, choice] : { std::pair (table.file, wavetable), { sample.file, grains }, { sample.file, partials } })
            ASSERT_TRUE (importSample (song.context(), oscillator++, file, { choice }).hasWorked);

        for (const auto* level : { "synth_mix_osc2_level", "synth_mix_osc3_level" })
            song.set (level, 50.0f);

        project = save (*song.processor);
        expected = bounceSong (song.processor);
    }

    const auto files = listFiles();
    ASSERT_EQ (files.size(), 3);

    for (const bool hasOthers : { false, true })
    {
        // The deletion stands in the condition's initialiser and happens in both rounds. Only the
        // second round then puts other content under the same names.
        for (const auto& file : files)
            if (file.deleteFile(); hasOthers)
                writeWaveTable (file, makeSineFrames (1, 7));

        for (int time = 0; time < 3; ++time)
        {
            PlayingProcessor opened (Edition::instrument);
            opened->setStateInformation (project.getData(), (int) project.getSize());
            opened->pushUndoState();
            opened->resetToInit();
            EXPECT_TRUE (opened->undo());
            // Each instance passes on what it has saved itself, so a loss that is small in one
            // generation would add up over the six.
            project = save (*opened);

            EXPECT_LT (signals::difference (bounceSong (opened), expected), 0.01f * signals::peak (expected)) << hasOthers << time;
            // One file is written back into an empty folder. Beside three foreign files of the
            // same names it makes a fourth, and opening the project again adds no more.
            EXPECT_EQ (listFiles().size(), hasOthers ? 4 : 1);
        }
    }
}
