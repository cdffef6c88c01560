// SPDX-License-Identifier: AGPL-3.0-or-later
#include "synth/sources/wavetables/WaveTableLibrary.h"
#include "tests/support/PlayingProcessor.h"
#include "tests/support/PlayingSynth.h"
#include "tests/support/RealtimeGuard.h"
#include "tests/support/TestSignals.h"
#include "tests/support/WaveTableFiles.h"

using namespace halcyne;

namespace
{
std::vector<float> sineOf (double frequency, int numSamples)
{
    const auto sine = signals::sine (frequency, 48000.0, numSamples);
    return { sine.getReadPointer (0), sine.getReadPointer (0) + numSamples };
}

/** The instrument, whose first layer is a synthesiser. */
struct Instrument : PlayingProcessor
{
    Instrument() : PlayingProcessor (Edition::instrument) {}

    // The cast is to a reference, so a first layer that is no synthesiser throws std::bad_cast and
    // ends the test there, instead of handing out a null pointer.
    SynthSource& synth() const { return dynamic_cast<SynthSource&> (*(*this)->getPatch().getLayer (0).source.object); }

    void setKnob (const juce::String& id, float value) { setSourceParameter (0, "synth_" + id, value); }

    signals::Signal playNote (int note)
    {
        juce::MidiBuffer midi;
        play (std::vector<float> (4096)); // a restored patch fades in
        midi.addEvent (juce::MidiMessage::noteOn (1, note, 1.0f), 0);
        return play (std::vector<float> (4800), midi);
    }
};

juce::var stateOf (const SynthSource& synth)
{
    juce::var layer (new juce::DynamicObject);
    synth.writeState (*layer.getDynamicObject());
    return layer;
}
} // namespace

TEST (PartialAnalysis, findsTheHarmonicsOfATone)
{
    auto samples = sineOf (261.6256, 48000);
    // The third partial is a little sharp, at 3.02 times the root. A table that merely assumed
    // whole multiples would give 3 and miss the tolerance of 0.005 below.
    juce::FloatVectorOperations::addWithMultiply (samples.data(), sineOf (3.02 * 261.6256, 48000).data(), 0.25f, 48000);
    std::fill_n (samples.begin(), 10240, 0.0f);

    const auto table = analysePartials (samples, 48000.0, 261.6256);
    ASSERT_NE (table, nullptr);
    // The counts agree with windows of 4096 samples set 1024 apart: 42 * 1024 + 4096 = 47104 still
    // fits into 48000, which makes 43 frames. Window 6 ends at 6 * 1024 + 4096 = 10240, just where
    // the silence does, so frame 7 is the first with sound.
    EXPECT_EQ (std::tuple (table->numFrames, table->numPartials, table->startFrame), std::tuple (43, 82, 7));
    EXPECT_NEAR (table->ratios[2], 3.02f, 0.005f);
    // Amplitudes lie frame after frame, 82 to a frame, so 20 * 82 is the first partial of frame
    // 20, well behind the silence. The tone has no second partial, which must read 0.
    EXPECT_THAT (std::vector (&table->amplitudes[20 * 82], &table->amplitudes[20 * 82 + 3]),
                 testing::Pointwise (testing::FloatNear (0.03f), { 1.0f, 0.0f, 0.25f }));
    EXPECT_NEAR (table->bandCentres[0], 72.1f, 0.1f);

    // Three ways to get no table: the callback asks to stop, the root lies above half the sample
    // rate, or the 4095 samples are too few.
    EXPECT_EQ (analysePartials (samples, 48000.0, 261.0, {}, [] { return true; }), nullptr);
    EXPECT_EQ (analysePartials (samples, 48000.0, 30000.0), nullptr);
    EXPECT_EQ (analysePartials (sineOf (261.0, 4095), 48000.0, 261.0), nullptr);
}

TEST (SynthSamples, followTheHostsTempoAndTheMode)
{
    // The two knobs cut away 70 and 40 per cent, more than there is. What is left is 401 frames,
    // about a fiftieth of 20001, and not an empty sample.
    PlayingSynth synth ({ { "osc2_offset", 70 }, { "osc2_inset", 40 } });
    auto samples = sineOf (440.0, 20001);
    samples[5] = std::numeric_limits<float>::infinity();
    synth->setOscGrainSample (1, samples, {}, 48000.0, 440.0, "A.wav");
    synth->setOscGrainSourceBpm (1, 120.0f);
    synth->bakeGrainStretch (1, true, 120.0f, -1.0f, -1.0f);
    EXPECT_EQ (synth->getOscGrainSample (1)->frames, 401);

    // Explicit cuts of a quarter at each end take the place of the knobs, which -1 had left in
    // charge. About 10001 samples remain.
    synth->bakeGrainStretch (1, true, 120.0f, 0.25f, 0.25f);
    EXPECT_FALSE (synth->reconcileGrainStretch (120.04f));

    synth.set ({ { "osc2_mode", 2 } });
    synth.block.steadyTempo = 60.0;
    // One sample is enough for the playing side to meet the new tempo, and poll() then does the
    // work that was put off. Half the tempo doubles the 10001 samples to 20002.
    synth.play (1);
    synth.processor.getSourceServices().deferredWork.poll();
    EXPECT_EQ (synth->getOscGrainSample (1)->frames, 20002);

    // The partials can only be filled in by another thread while this one sleeps. The limit of
    // 2000 * 5 ms, ten seconds, turns a table that never comes into a failure instead of a hang.
    for (int i = 0; i < 2000 && synth->getOscSlot (1).partialsLeft == nullptr; ++i)
        juce::Thread::sleep (5);

    const auto table = synth->getOscSlot (1).partialsLeft;
    ASSERT_NE (table, nullptr);
    EXPECT_NEAR (table->ratios[0], 1.0f, 0.003f) << "twice as long, at the same pitch";
    EXPECT_NEAR (std::ranges::max (synth->getOscGrainSample (1)->right), 1.0f, 0.1f);

    synth->bakeGrainStretch (1, false, 60.0f, -1.0f, -1.0f);
    EXPECT_EQ (synth->getOscGrainSample (1)->frames, 20001);
}

TEST (SynthSamples, aStretchedDeepChordStaysPureInMonoAtAHighRate)
{
    constexpr double rate = 96000.0;
    constexpr int length = 96000;
    auto chord = signals::sine (100.0, rate, length);
    chord.addFrom (0, 0, signals::sine (160.0, rate, length), 0, 0, length);
    // The right side is copied before the noise goes in, so the channels differ by the noise
    // alone, and a tone that cancels in the mono sum has lost its phase in the stretching.
    const std::vector right (chord.getReadPointer (0), chord.getReadPointer (0) + length);
    chord.addFrom (0, 9600, signals::noise (4800), 0, 0, 4800); // an attack on one side
    const std::vector left (chord.getReadPointer (0), chord.getReadPointer (0) + length);

    // Half a second from the middle on holds 50 cycles of 100 Hz and 80 of 160 Hz. It is clear of
    // the noise, which ends at sample 14400, or near 21600 once stretched by 1.5.
    const auto levelInMono = [] (const GrainSample& sample, double frequency) {
        signals::Signal mono (1, 48000); // whole cycles
        mono.copyFrom (0, 0, &sample.left[length / 2], mono.getNumSamples());
        mono.addFrom (0, 0, &sample.right[length / 2], mono.getNumSamples());
        return signals::magnitudeInDecibels (mono, frequency, rate);
    };

    const auto sample = GrainSample::make (left, right, rate, 0.0, {});

    for (const double frequency : { 100.0, 160.0 })
        EXPECT_NEAR (levelInMono (*sample->baked ({}, 1.5), frequency), levelInMono (*sample, frequency), 0.2) << frequency;
}

TEST (SynthState, comesBackWholeAndSoundsAtOnce)
{
    const auto file = getUserWaveTableFolder().getChildFile ("Synth test/Third A4.wav");
    auto thirdAndFifth = signals::sine (1320.0, 44100.0, 20001);
    thirdAndFifth.copyFrom (1, 0, signals::sine (2200.0, 44100.0, 20001), 1, 0, 20001);
    writeWaveTable (file, thirdAndFifth);
    const juce::ScopeGuard cleanUp { [&] { file.getParentDirectory().deleteRecursively(); } };

    Instrument before;
    auto& synth = before.synth();
    synth.setOscWaveTableName (0, "Synth test/Third A4.wav");
    synth.setOscGrainSample (1, sineOf (440.0, 9000), sineOf (880.0, 9000), 48000.0, 440.0, "Tone A3.wav");
    synth.setOscGrainSample (2, sineOf (440.0, 9000), {}, 48000.0, 440.0, "Loop A3.wav");
    synth.setOscGrainSourceBpm (2, 100.0f);
    synth.bakeGrainStretch (2, true, 120.0f, 0.125f, 0.25f);
    synth.setOscGrainPitchShift (2, true);
    synth.setOscGrainPitchShiftAlgo (2, 1);
    synth.grainViewAllNotes[2] = synth.sequencerShown = true;
    synth.shownSequencer = 2;
    synth.starOscRoute = 5;

    // Seven semitones up put the partials at 440 * 2^(7/12) = 659.26 Hz, away from the wave
    // table's 1320 and 2200 Hz, so that each can be told apart in the sound.
    for (const auto& [id, value] : PlayingSynth::Values { { "osc1_wave", 8 }, { "osc2_mode", 2 }, { "osc2_freq", 7 }, { "osc3_mode", 1 } })
        before.setKnob (id, value);

    juce::MemoryBlock chunk;
    before->getStateInformation (chunk);
    Instrument after;
    after->setStateInformation (chunk.getData(), (int) chunk.getSize());

    // Comparing the two states alone would pass if both left something out, so the number of
    // properties is fixed as well. A new property in this state has to be counted here.
    EXPECT_EQ (stateOf (synth).getDynamicObject()->getProperties().size(), 15);
    EXPECT_EQ (juce::JSON::toString (stateOf (after.synth())), juce::JSON::toString (stateOf (synth)));
    EXPECT_EQ (after.synth().getOscGrainSample (2)->frames, synth.getOscGrainSample (2)->frames);

    const auto sound = after.playNote (69);
    EXPECT_GT (signals::magnitudeAt (sound, 1320.0, 48000.0, 0) / 2400.0, 0.01) << "the table's left side";
    EXPECT_GT (signals::magnitudeAt (sound, 2200.0, 48000.0, 1) / 2400.0, 0.01) << "and its right one";
    EXPECT_GT (signals::magnitudeAt (sound, 659.26, 48000.0) / 2400.0, 0.01) << "the partials";
    EXPECT_LT (signals::magnitudeAt (sound, 440.0, 48000.0) / 2400.0, 0.003);
}

TEST (SynthState, keepsItsTableWhateverBecomesOfTheFileUntilTheNextScan)
{
    const auto file = getUserWaveTableFolder().getChildFile ("Synth test/Third.wav");
    const juce::ScopeGuard cleanUp { [&] { file.getParentDirectory().deleteRecursively(); } };
    Instrument song, other;
    song.setKnob ("osc1_wave", 8);

    const auto getText = [] (const Instrument& instrument) { return stateOf (instrument.synth())["sourceSynthWaveTableAudio1"].toString(); };
    const auto expectHarmonic = [&] (int harmonic) {
        // Pushing a state and undoing sends the instrument through a restore, so the table has to
        // survive being saved and read back before the note is played.
        song->pushUndoState();
        EXPECT_TRUE (song->undo());
        EXPECT_GT (signals::magnitudeAt (song.playNote (69), 440.0 * harmonic, 48000.0) / 2400.0, 0.01) << harmonic;
        EXPECT_EQ (song.synth().getOscWaveTableName (0), "Synth test/Third.wav");
    };

    writeWaveTable (file, makeSineFrames (1, 3));
    song.synth().setOscWaveTableName (0, "Synth test/Third.wav");
    other.synth().setOscWaveTableName (2, "Synth test/Third.wav");
    other.synth().setOscWaveTable (0, other.synth().getOscWaveTable (2));
    const auto text = getText (song);
    EXPECT_GT (text.length(), 0);
    // toRawUTF8() gives pointers, and EXPECT_EQ on pointers compares addresses, so this holds only
    // for shared text. The last check of this test compares the strings themselves.
    EXPECT_EQ (getText (other).toRawUTF8(), text.toRawUTF8()) << "there is one copy in the process";
    expectHarmonic (3);

    file.deleteFile();
    expectHarmonic (3);
    EXPECT_EQ (getText (song).toRawUTF8(), text.toRawUTF8());
    EXPECT_FALSE (file.exists());

    song->resolveSynthWaveTables();
    EXPECT_TRUE (file.exists());
    expectHarmonic (3);

    writeWaveTable (file, makeSineFrames (2, 5));
    // The file now holds the fifth harmonic, but the song keeps the third until it resolves its
    // tables again.
    expectHarmonic (3);
    song->resolveSynthWaveTables();
    expectHarmonic (5);
    EXPECT_NE (getText (song), text);
}

TEST (SynthState, keepsWhatThisMachineLacksAndReadsNoFileOutsideItsFolder)
{
    const juce::ScopeGuard cleanUp { [] { getUserWaveTableFolder().deleteRecursively(); } };
    const AudioFileOnDisk secret ("secret.wav", signals::sine (440.0, 48000.0, 100), 48000.0);
    auto layer = juce::JSON::parse (R"({ "sourceSynthWaveTables": { "osc3": "Gone.wav" }, "sourceSynthWaveTableAudio3": "UklGRg==",
                                         "sourceSynthGrainSamples": { "osc1": "Lost.wav" },
                                         "sourceSynthGrainAudio1": "ZkxhQw==" })");
    // This file does exist, so finding nothing loaded shows that the path was refused, not that
    // the file was missing. It is tried by its full path and by one relative to the folder.
    layer["sourceSynthGrainSamples"].getDynamicObject()->setProperty ("osc2", secret.file.getFullPathName());
    layer["sourceSynthGrainSamples"].getDynamicObject()->setProperty ("osc3", secret.file.getRelativePathFrom (getUserWaveTableFolder()));

    PlayingSynth synth;
    ParameterValues none;
    synth->readState (layer, none);
    EXPECT_FALSE (synth->hasLoadedAudio());
    // What could not be loaded is written out just as it was read, so saving a song on a machine
    // without the files loses neither their names nor their audio.
    EXPECT_EQ (juce::JSON::toString (stateOf (synth.synth)), juce::JSON::toString (layer));
}

TEST (SynthInTheInstrument, playsHeavyVoicesOnTheWorkers)
{
    Instrument instrument;
    instrument.setKnob ("osc1_mode", 3);
    instrument.setKnob ("unison", 16);
    EXPECT_GT (signals::peak (instrument.playNote (60)), 0.01f);

    juce::AudioBuffer<float> buffer (2, 512);
    juce::MidiBuffer midi;
    midi.addEvent (juce::MidiMessage::noteOn (1, 64, 1.0f), 100);
    const RealtimeGuard guard (RealtimeGuard::withWorkers);

    for (int i = 0; i < 4; ++i)
        instrument->processBlock (buffer, midi);

    EXPECT_EQ (guard.violations(), "");
    // 16 voices for each of the keys 60 and 64.
    EXPECT_EQ (instrument.synth().numActiveVoices, 32);
}

TEST (SynthInTheInstrument, keepsItsKeysAsTheSongStartsAndItsControllersThroughStopAndBypass)
{
    Instrument instrument;
    const auto& driver = instrument.synth().getDriver();
    const auto count = [&] (SynthVoice::State state) { return std::ranges::count (driver.voices.voices, state, &SynthVoice::getState); };
    const auto midiOf = [] (std::initializer_list<juce::MidiMessage> messages) {
        juce::MidiBuffer midi;

        for (const auto& message : messages)
            midi.addEvent (message, midi.getNumEvents());

        return midi;
    };
    const std::vector<float> silence (1024);

    instrument.playNote (60);
    instrument.position.setIsPlaying (true);
    // The wheel runs from 0 to 16383 with 8192 in the middle, so 12288 is half way up: the 0.5
    // that is still expected at the end, after the stop and the bypass.
    EXPECT_GT (instrument.play (silence, midiOf ({ juce::MidiMessage::pitchWheel (1, 12288) })).getMagnitude (512, 512), 0.01f);
    EXPECT_EQ (count (SynthVoice::State::held), 1);

    instrument.position.setIsPlaying (false);
    instrument.play (silence);
    EXPECT_EQ (count (SynthVoice::State::idle), numSynthVoices);

    juce::AudioBuffer<float> buffer (2, 4096);
    juce::MidiBuffer none, pedal = midiOf ({ juce::MidiMessage::controllerEvent (1, 64, 127), juce::MidiMessage::noteOn (1, 50, 1.0f) });
    // In bypass the pedal is noted, but key 50 starts no voice. Afterwards the one voice is that
    // of key 62, sustained though its key is up.
    instrument->processBlockBypassed (buffer, none);
    instrument->processBlockBypassed (buffer, pedal);

    instrument.play (silence, midiOf ({ juce::MidiMessage::noteOn (1, 62, 1.0f), juce::MidiMessage::noteOff (1, 62) }));
    EXPECT_EQ (count (SynthVoice::State::sustained), 1);
    EXPECT_EQ (count (SynthVoice::State::held), 0);
    EXPECT_EQ (driver.snapshot.expressionOf (1).bend, 0.5f);
}
