// SPDX-License-Identifier: AGPL-3.0-or-later
#include "tests/support/MessageLoop.h"
#include "tests/support/WaveTableFiles.h"
#include "tests/ui/synth/panel/OpenSynthPanel.h"
#include "ui/synth/panel/edits/SynthEdits.h"

#include <gtest/gtest.h>

using namespace halcyne;

namespace
{
// Follows edits of a patch, such as dropped samples, pasted sections, presets and time stretching,
// from the gesture or call to the state of the synth source and back through undo. Drops go
// through the panel, which asks by keys what to do and finishes the import in the message loop, so
// results are read after that loop has run. Other edits are called with the panel's context.
// Imported files land in the user's wavetable folder, which the fixture clears after each test.
// Test tones and lengths are counted at the rate below.
constexpr double rate = 48000.0;

/** A tone between two silences. */
juce::AudioBuffer<float> makeTone (double before, double seconds, double after)
{
    // makeTone (0.35, 0.45, 0.2) gives 48000 samples with the tone from 16800 up to 38400.
    juce::AudioBuffer<float> audio (1, juce::roundToInt ((before + seconds + after) * rate));
    // JUCE leaves the contents of a new buffer undefined, so the silences have to be written.
    audio.clear();

    for (int i = 0; i < juce::roundToInt (seconds * rate); ++i)
        audio.setSample (0,
                         juce::roundToInt (before * rate) + i,
                         0.5f * (float) std::sin (juce::MathConstants<double>::twoPi * 440.0 * i / rate));

    return audio;
}

struct SynthEditsTest : testing::Test, OpenSynthPanel
{
    // Runs before the panel and the processor are destroyed, since those belong to a base class.
    ~SynthEditsTest() override { tidyUp (getUserWaveTableFolder()); }

    // Drops a file at a point over the second oscillator and presses the given keys in order. The
    // import is finished by later messages, so they are run before returning.
    void dropOnSecond (const juce::File& file, std::initializer_list<const char*> keys)
    {
        panel->filesDropped ({ file.getFullPathName(), "/no/second.wav" }, 780, 100);

        for (const auto* key : keys)
            press (*findButton (*findChildren<SampleDropLayer> (*panel)[0], key));

        runMessagesFor (80);
    }

    juce::String getStatus() const { return findChildren<SampleDropLayer> (*panel)[0]->getStatus(); }
    int countImported() const { return getUserWaveTableFolder().getChildFile ("Imported").getNumberOfChildFiles (juce::File::findFiles); }

    void addRoute (const juce::String& id, float depth)
    {
        processor->getModulation().addRoute ({ .targetSlot = context().parameters[id].getSlot(), .depth = depth });
    }

    // Returns the depths in the order of the routes, so tests can compare order and duplicates
    // too.
    std::vector<float> getDepths (const juce::String& id) const
    {
        std::vector<float> depths;

        for (const auto& route : processor->getModulation().copyRoutes())
            if (route.targetSlot == context().parameters[id].getSlot())
                depths.push_back (route.depth);

        return depths;
    }

    // Plays single blocks until the transport reports exactly this tempo, or gives up after 400.
    // Stretching relies on the steady tempo, which needs time to follow the host.
    void letTempoSettle (double tempo)
    {
        processor.position.setBpm (tempo);

        for (int i = 0; i < 400 && ! juce::exactlyEqual ((double) processor->getTransport().getSteadyTempo(), tempo); ++i)
            play (1);
    }
};
} // namespace

TEST_F (SynthEditsTest, aSampleDroppedAsGrainsPlaysWithTheRootAndTempoOfItsName)
{
    const AudioFileOnDisk sample ("./~ A3 Keys 96.flac", makeTone (0.35, 0.45, 0.2), rate);
    // One audio file among several is enough and the case of its extension doesn't matter, but
    // "/wav" has no extension at all.
    EXPECT_TRUE (panel->isInterestedInFileDrag ({ "/a.txt", "/b.WAV" }));
    EXPECT_FALSE (panel->isInterestedInFileDrag ({ "/a.txt", "/wav" }));

    // Trimming leaves 0.01 s of silence beside the tone: 0.35 s loses 0.34 s at the start and 0.2
    // s loses 0.19 s at the end, which leaves 0.47 s of 1.00 s. "A3" in the name gives the root of
    // 440 Hz and "96" the tempo.
    dropOnSecond (sample.file, { "TRIM START", "TRIM TAIL", "GRAINS" });
    // Kept beyond the second drop, so the first undo can be compared with the sample of the first.
    const auto slot = synth().getOscSlot (1);
    ASSERT_NE (slot.current, nullptr);
    EXPECT_EQ (getStatus(), "Trimmed start 0.34s and tail 0.19s  -  1.00s -> 0.47s");
    EXPECT_EQ (slot.current->name, "Imported/~ A3 Keys 96.wav");
    EXPECT_NEAR (slot.current->rootFrequency, 440.0, 0.01);
    EXPECT_EQ (slot.sourceBpm, 96.0f);
    EXPECT_EQ (context().selectedOscillator, 1);
    EXPECT_EQ (context().getSelectedMode(), OscMode::granular);
    EXPECT_EQ (readAudioFile (getUserWaveTableFolder().getChildFile (slot.current->name)).framesInFile, slot.current->frames);

    // The same source without trimming has other contents, so it becomes a second file instead of
    // reusing the first.
    dropOnSecond (sample.file, { "GRAINS" });
    ASSERT_EQ (countImported(), 2);

    undo();
    EXPECT_EQ (synth().getOscGrainSample (1)->frames, slot.current->frames);
    EXPECT_NEAR (synth().getOscGrainSample (1)->rootFrequency, 440.0, 0.01);
    undo();
    EXPECT_EQ (synth().getOscGrainSample (1), nullptr);
    EXPECT_EQ (get ("synth_osc2_mode"), 0.0f);
}

TEST_F (SynthEditsTest, partialsNeedASampleThatIsLongEnough)
{
    set ("synth_osc2_grain_count", 50);
    // The file object is a temporary that lives to the end of this statement, so the file is still
    // there while dropOnSecond() runs the import.
    dropOnSecond (AudioFileOnDisk ("Short.wav", makeTone (0.0, 0.05, 0.0), rate).file, { "PARTIALS" });
    EXPECT_EQ (get ("synth_osc2_mode"), 0.0f);
    EXPECT_NE (getStatus(), "");

    dropOnSecond (AudioFileOnDisk ("Long A3.wav", makeTone (0.0, 0.2, 0.0), rate).file, { "PARTIALS" });
    EXPECT_EQ (get ("synth_osc2_mode"), 2.0f);
    // The grain count of 50 set above must give way to 8 when partials are made.
    EXPECT_NEAR (get ("synth_osc2_grain_count"), 8.0f, 0.001f);
    EXPECT_NE (synth().getOscSlot (1).partialsLeft, nullptr);
}

TEST_F (SynthEditsTest, aWavetableLeavesItsNamesakeAloneAndIsImportedOnce)
{
    const auto imported = getUserWaveTableFolder().getChildFile ("Imported/Cycles.wav");
    const AudioFileOnDisk first ("Cycles.wav", makeSineFrames (2), 44100.0), second ("Cycles.wav", makeSineFrames (3), 44100.0);

    // The first drop creates the file and dropping the imported file itself copies nothing. The
    // namesake with three frames becomes "Cycles(2)", and the last two drops find their contents
    // already there.
    for (const auto& file : { first.file, imported, second.file, first.file, second.file })
        dropOnSecond (file, { "WAVETABLE" });

    EXPECT_EQ (countImported(), 2);
    EXPECT_EQ (readAudioFile (imported).framesInFile, 2 * waveFrameSize);
    EXPECT_EQ (synth().getOscWaveTableName (1), "Imported/Cycles(2).wav");
    EXPECT_EQ (control<SynthSelectorBox> ("synth_osc2_wave").getText(), "Cycles(2)");
}

// The window is smaller than the panel, so a question or report centred on the whole panel could
// lie out of sight.
TEST_F (SynthEditsTest, aDropAsksAndReportsInThePartOfThePanelThatTheWindowShows)
{
    juce::Component window;
    window.setSize (900, 260);
    window.addAndMakeVisible (*panel);

    panel->filesDropped ({ "/no/such.wav" }, 780, 100);

    for (const auto* text : { "X", "GRAINS", "TRIM TAIL" })
        EXPECT_TRUE (window.getLocalBounds().contains (window.getLocalArea (findKey (text), findKey (text)->getLocalBounds()))) << text;

    click ("GRAINS");
    const auto lookAtBottom = [&] { return window.createComponentSnapshot (window.getLocalBounds()).getPixelAt (787, 233); };
    // Taken before the messages run, while the missing file has not been reported yet. The pixel
    // near the window's lower edge must change once the report appears.
    const auto withoutReport = lookAtBottom();
    runMessagesFor (80);
    EXPECT_NE (lookAtBottom(), withoutReport) << getStatus();
}

TEST_F (SynthEditsTest, aDropThatFailsOrIsCancelledChangesNothing)
{
    const AudioFileOnDisk good ("Good.wav", makeTone (0.0, 0.1, 0.0), rate);
    const auto broken = good.folder.getChildFile ("Broken.wav");
    broken.replaceWithText ("RIFF and no more");
    processor->markClean();

    // "X" comes after a trim choice, so cancelling must drop that choice together with the
    // question.
    dropOnSecond (good.file, { "TRIM START", "X" });
    EXPECT_EQ (findKey ("GRAINS"), nullptr);
    dropOnSecond (broken, { "WAVETABLE" });
    EXPECT_THAT (getStatus().toStdString(), testing::HasSubstr ("invalid audio file"));
    dropOnSecond (AudioFileOnDisk ("Tick.wav", makeTone (0.0, 0.07, 0.0), rate).file, { "WAVETABLE" });
    EXPECT_THAT (getStatus().toStdString(), testing::HasSubstr ("Too short"));
    EXPECT_EQ (countImported(), 0);

    getUserWaveTableFolder().getChildFile ("Imported").create(); // a file in the folder's way
    dropOnSecond (good.file, { "GRAINS" });
    EXPECT_THAT (getStatus().toStdString(), testing::HasSubstr ("Could not write"));
    // Covers the failures above together: none may mark the patch as changed or leave an undo
    // step.
    EXPECT_FALSE (processor->isDirty() || processor->canUndo());

    panel->filesDropped ({ good.file.getFullPathName() }, 780, 100);
    click ("GRAINS");
    // The panel goes away while its import is still pending; the messages that follow must cope
    // without it.
    panel.reset();
    runMessagesFor (80);
}

TEST (SilenceTrimTest, cutsOnlyWhatItWasAskedToAndLeavesEnough)
{
    // Each audio lasts 48000 samples. In the first two rows the tone runs from 16800 to 24000, and
    // 480 samples stay beside it: 16800 - 480 = 16320 and 24000 + 480 = 24480. Pure silence is
    // kept whole, and so is a tone of 0.01 s, which would leave just 0.03 s.
    const std::tuple<juce::AudioBuffer<float>, TrimChoice, juce::Range<int>> cases[] {
        { makeTone (0.35, 0.15, 0.5), { true, false }, { 16320, 48000 } },
        { makeTone (0.35, 0.15, 0.5), { false, true }, { 0, 24480 } },
        { makeTone (0.5, 0.0, 0.5), { true, true }, { 0, 48000 } },
        { makeTone (0.5, 0.01, 0.49), { true, true }, { 0, 48000 } },
    };

    for (const auto& [audio, trim, kept] : cases)
        EXPECT_EQ (detectSilenceBounds (audio, rate, trim), kept);
}

TEST_F (SynthEditsTest, aPastedOscillatorBringsItsSampleAndRoutesAndCanBeUndone)
{
    using enum SynthSection::Kind;
    loadSample (0, 0.1);
    synth().setOscGrainPitchShiftAlgo (0, 1);
    synth().setOscWaveTableName (0, "Some.wav");
    set ("synth_osc1_modal_drift", 33);
    // Two routes on one target test that duplicates survive. The routes on oscillator 3 must go,
    // including the one on "fine", for which oscillator 1 has no counterpart.
    addRoute ("synth_osc1_pos", 0.25f);
    addRoute ("synth_osc1_pos", 0.5f);
    addRoute ("synth_osc3_pos", 1.0f);
    addRoute ("synth_osc3_fine", 1.0f);

    findItem (makeSectionMenu (context(), { oscillator, 0 }), "Copy Oscillator 1").action();
    // The clipboard holds an oscillator, so a filter may offer the entry but not enable it.
    EXPECT_FALSE (findItem (makeSectionMenu (context(), { filter, 0 }), "Paste to Filter 1").isEnabled);
    findItem (makeSectionMenu (context(), { oscillator, 2 }), "Paste to Oscillator 3 (from Oscillator 1)").action();

    EXPECT_NEAR (get ("synth_osc3_modal_drift"), 33.0f, 0.001f);
    EXPECT_EQ (get ("synth_mix_osc3_level"), 0.0f);
    EXPECT_THAT (getDepths ("synth_osc3_pos"), testing::ElementsAre (0.25f, 0.5f));
    EXPECT_THAT (getDepths ("synth_osc3_fine"), testing::IsEmpty());
    // Both oscillators refer to the same sample object; pasting makes no second copy of the audio.
    EXPECT_EQ (synth().getOscGrainSample (2), synth().getOscGrainSample (0));
    EXPECT_EQ (synth().getOscGrainPitchShiftAlgo (2), 1);
    EXPECT_EQ (synth().getOscWaveTableName (2), "Some.wav");

    undo();
    EXPECT_EQ (get ("synth_osc3_modal_drift"), 0.0f);
    EXPECT_THAT (getDepths ("synth_osc3_fine"), testing::ElementsAre (1.0f));
    EXPECT_EQ (synth().getOscGrainSample (2), nullptr);
}

TEST_F (SynthEditsTest, aSectionGoesFromOneLayerToAnother)
{
    const int layer = processor->addLayer();
    ASSERT_TRUE (processor->setLayerSourceWithDefaults (layer, { SourceType::synthesiser }));
    set ("synth_venv_attack", 1234);
    copySection (context(), { SynthSection::Kind::envelope, 1 });

    // From here context() means the second layer. The copied section has to outlive the panel it
    // came from, which is destroyed by this assignment.
    panel = open (layer);
    pasteSection (context(), { SynthSection::Kind::envelope, 3 });
    EXPECT_NEAR (get ("synth_env4_attack"), 1234.0f, 0.1f);
}

TEST_F (SynthEditsTest, initAndPresetsAreOneUndoStepEach)
{
    // The unknown id must be passed over without spoiling the rest. The three wavetable names
    // belong to the oscillators in order, so "B.wav" goes to the second.
    applySynthPatch (
        context(),
        { "Preset", { { "synth_glide", 300.0f }, { "synth_f1_trim", 2.0f }, { "unknown", 1.0f } }, { { {}, { "B.wav" }, {} } } });
    initSynth (context());
    EXPECT_EQ (get ("synth_glide"), 0.0f);
    EXPECT_NEAR (get ("synth_f1_trim"), -5.0f, 0.001f);
    EXPECT_EQ (synth().getOscWaveTableName (1), "");

    undo();
    EXPECT_NEAR (get ("synth_glide"), 300.0f, 0.1f);
    EXPECT_EQ (synth().getOscWaveTableName (1), "B.wav");
    undo();
    EXPECT_EQ (get ("synth_glide"), 0.0f);
}

// No host tempo has settled, so the stretch is switched on but not baked. After init and undo the
// offset must still be 50 and the sample 0.4 s long; a trim baked into the stored sample would
// shorten it.
TEST_F (SynthEditsTest, aStretchThatWaitsForTheHostsTempoComesBackTrimmedOnce)
{
    loadSample (0, 0.4);
    set ("synth_osc1_offset", 50);
    setSourceTempo (context(), 0, 120.0f);
    setTimeStretch (context(), 0, true);
    ASSERT_FALSE (synth().getOscSlot (0).bakedStretch);

    initSynth (context());
    undo();
    EXPECT_EQ (get ("synth_osc1_offset"), 50.0f);
    EXPECT_NEAR (synth().getOscGrainSample (0)->frames / rate, 0.4, 0.005);
}

TEST_F (SynthEditsTest, stretchingTakesTheTrimOnceAndGivesItBack)
{
    letTempoSettle (100.0);
    loadSample (0, 0.4);
    set ("synth_osc1_offset", 50);

    setTimeStretch (context(), 0, true);
    EXPECT_EQ (get ("synth_osc1_offset"), 50.0f) << "without a tempo nothing is baked";

    // An offset of 50 takes half of 0.4 s, which leaves 0.2 s. At a host tempo of 100 a source of
    // 200 gives 0.2 * 200 / 100 = 0.4 s, and one of 50 gives 0.1 s. Stretching the first result
    // again would give 0.2 s instead, so the second pass must start from the original.
    for (const float tempo : { 200.0f, 50.0f })
    {
        setSourceTempo (context(), 0, tempo);
        EXPECT_EQ (get ("synth_osc1_offset"), 0.0f);
        EXPECT_NEAR (synth().getOscGrainSample (0)->frames / rate, 0.2 * tempo / 100.0, 0.005);
    }

    // The baked sample had the trim inside and the offset at 0; without the stretch the offset
    // returns to 50.
    setTimeStretch (context(), 0, false);
    EXPECT_EQ (get ("synth_osc1_offset"), 50.0f);
}
