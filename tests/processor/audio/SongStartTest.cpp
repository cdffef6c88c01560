// SPDX-License-Identifier: AGPL-3.0-or-later
#include "synth/engine/SynthSource.h"
#include "synth/sources/sampler/SamplePlayer.h"
#include "synth/sources/wavetables/WaveTableFolders.h"
#include "tests/support/PlayingProcessor.h"
#include "tests/support/TestSignals.h"
#include "tests/support/WaveTableFiles.h"

#include <gtest/gtest.h>

using namespace halcyne;

namespace
{
// Checks what can be heard right after a song is reopened, prepared anew or started by the host.
// The tests build a Song, whose processor has a single layer with the source in question, change
// that source, and mostly send the state through reopen() before playing. bounce() turns on
// non-realtime rendering and the host's transport and then plays a note, while play() leaves both
// as they are. Nothing turns them off again by itself, so later calls in a test inherit them and
// the order of calls matters.
constexpr double rate = 48000.0;

/** One layer without engines. No timer runs, so nothing happens in the background. */
struct Song
{
    Song (Edition edition, SourceType type) : processor (edition)
    {
        processor->setLayerSourceWithDefaults (0, { type });
        processor.setEngines (0, {});
    }

    // Also runs when an ASSERT leaves a test early, so a table such as fifth.wav does not stay
    // behind for the next Song.
    ~Song() { getUserWaveTableFolder().deleteRecursively(); }

    template <typename Source>
    Source& source() const
    {
        // The object is looked up at each call, so a test needs to hold no reference across
        // reopen(). A source of another type throws std::bad_cast here instead of giving a null
        // pointer.
        return dynamic_cast<Source&> (*processor->getPatch().getLayer (0).source.object);
    }

    void set (const char* id, float value) { processor.setSourceParameter (0, id, value); }

    // A failed ASSERT returns from this function only; the test that called it goes on.
    void reopen() { ASSERT_TRUE (processor->restoreStateTree (processor->buildStateTree())); }

    /** A tenth of a second. */
    signals::Signal play (bool startsNote = false)
    {
        juce::MidiBuffer midi;

        // Note 69 is the A at 440 Hz, the pitch that the measurements below are based on.
        if (startsNote)
            midi.addEvent (juce::MidiMessage::noteOn (1, 69, 1.0f), 0);

        return processor.play (std::vector<float> (4800), midi);
    }

    signals::Signal bounce()
    {
        processor->setNonRealtime (true);
        processor.position.setIsPlaying (true);
        return play (true);
    }

    PlayingProcessor processor;
};
} // namespace

// The table is expected to sound at the fifth harmonic, 5 * 440 = 2200 Hz, and five times as
// strong as at 440 Hz. A plain sine in its place would put its strength at 440 Hz and fail.
TEST (SongStart, aBounceWaitsForWaveTables)
{
    for (const auto type : { SourceType::particles, SourceType::synthesiser })
    {
        Song song (Edition::instrument, type);
        writeWaveTable (getUserWaveTableFolder().getChildFile ("fifth.wav"), makeSineFrames (1, 5));

        if (type == SourceType::particles)
        {
            song.set ("table", 18.0f);
        }
        else
        {
            song.set ("synth_osc1_wave", 8.0f);
            // With the other two oscillators mute, the spectrum shows the table of the first one
            // alone.
            song.set ("synth_mix_osc2_level", 0.0f);
            song.set ("synth_mix_osc3_level", 0.0f);
            song.source<SynthSource>().setOscWaveTableName (0, "fifth.wav");
        }

        song.reopen();
        // Has to come after reopen(): tables built while restoring would otherwise be ready, and
        // the bounce would have nothing to wait for.
        song.processor->resolveSynthWaveTables(); // drops what is built
        const auto output = song.bounce();
        EXPECT_GT (signals::magnitudeAt (output, 5.0 * 440.0, rate), 5.0 * signals::magnitudeAt (output, 440.0, rate)) << (int) type;
    }
}

TEST (SongStart, aBounceWaitsForTheStretchToItsTempoAndForThePartials)
{
    Song song (Edition::instrument, SourceType::synthesiser);
    const auto tone = signals::sine (440.0, rate, 12000);
    song.source<SynthSource>().setOscGrainSample (0, { tone.getReadPointer (0), tone.getReadPointer (0) + 12000 }, {}, rate, 440.0, "A3");
    song.source<SynthSource>().setOscGrainSourceBpm (0, 120.0f);
    song.source<SynthSource>().bakeGrainStretch (0, true, 120.0f, 0.0f, 0.0f);
    song.reopen();

    // Mode and tempo change only after reopen(), so restoring cannot have prepared for them. The
    // stretch was baked for 120 BPM and the host now plays at 90.
    song.set ("synth_osc1_mode", (float) OscMode::partials);
    song.processor.position.setBpm (90.0);
    EXPECT_GT (signals::peak (song.bounce()), 0.01f);

    // Read after the bounce, since rendering is what has to renew the stretch and the partials.
    const auto slot = song.source<SynthSource>().getOscSlot (0);
    EXPECT_EQ (slot.bakedHostBpm, 90.0f);
    EXPECT_TRUE (slot.hasFreshPartials);
}

TEST (SongStart, startsASampleAlsoInTheFirstBlockAfterOpeningOrPreparing)
{
    Song song (Edition::effect, SourceType::sample);
    ASSERT_TRUE (song.source<SamplePlayer>()
                     .loadSampleFile (AudioFileOnDisk ("tone.wav", signals::sine (440.0, rate, 12000), rate).file, rate)
                     .ok());
    song.reopen();
    EXPECT_GT (signals::peak (song.bounce()), 0.1f);

    // The position still says playing from the bounce before, so the processor sees no change from
    // stopped to playing and must start the sample without one.
    song.processor->reset();
    song.processor->prepareToPlay (rate, song.processor.blockSize);
    EXPECT_GT (signals::peak (song.bounce()), 0.1f) << "the host need not show a stop between two bounces";

    // 12000 samples are the full length of the tone, so it has run out and a later peak needs a
    // new start. The stop then comes in a block of no samples.
    song.processor.play (std::vector<float> (12000));
    song.processor.position.setIsPlaying (false);
    song.processor.play (std::vector<float> {});
    EXPECT_GT (signals::peak (song.bounce()), 0.1f) << "or tells of it without a sample";

    song.set ("mode", (float) PlayMode::loopForwards);
    song.reopen();
    song.play();
    EXPECT_GT (signals::peak (song.play()), 0.1f) << "a loop goes on with the song";
    song.processor->requestEnginesReset();
    song.play();
    EXPECT_EQ (signals::peak (song.play()), 0.0f) << "unless all sound was to end";
}

// The note begins while the host stands. Once the transport starts, the second tenth of a second
// is measured, so a remainder in the first cannot pass for a held note; a fifth of the level
// leaves room for decay.
TEST (SongStart, leavesAHeldNoteSounding)
{
    for (const auto type : { SourceType::particles, SourceType::synthesiser })
    {
        Song song (Edition::instrument, type);
        song.play();
        const float before = signals::peak (song.play (true));
        ASSERT_GT (before, 0.0f);

        song.processor.position.setIsPlaying (true);
        song.play();
        EXPECT_GT (signals::peak (song.play()), 0.2f * before) << (int) type;
    }
}
