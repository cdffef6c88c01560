// SPDX-License-Identifier: AGPL-3.0-or-later
#include "synth/sources/sampler/SamplePlayer.h"

#include "tests/support/AudioFileOnDisk.h"
#include "tests/support/PlayingProcessor.h"
#include "tests/support/RealtimeGuard.h"
#include "tests/support/TestSignals.h"

using namespace halcyne;
using signals::Signal;

namespace
{
// Plays short signals through a SamplePlayer and judges the sound. Most tests build a Rig, which
// loads a signal from a file, set parameters, start it by a key or the transport, and render
// blocks while the song position moves on. What comes out is measured by length, frequency, level
// or the sharpest bend, which shows clicks. A slope as the sample makes a value tell the frame it
// came from. File names matter, since the player takes tempo and root from them.
constexpr double rate = 48000.0;
// Loading brings a sample to this peak, so expected levels are multiples of it.
constexpr float normalPeak = 0.99f;

using Values = std::initializer_list<std::pair<const char*, float>>;

/** A player with a sample, driven as the processor drives it, and watched for allocations and locks. */
struct Rig
{
    Rig (Edition edition, const Signal& audio, const juce::String& name = "tone", double hostRate = rate)
        : processor (edition), player (processor->getSourceServices())
    {
        block.sampleRate = hostRate;
        block.isPlaying = true;
        player.prepare (hostRate, 256);
        EXPECT_TRUE (player.loadSampleFile (AudioFileOnDisk (name + ".wav", audio, rate).file, rate).ok());
        // Near-instant attack and full sustain, so that the envelope hardly colours what the tests
        // measure.
        set ({ { "amp_atk", 0.1f }, { "amp_sus", 100.0f }, { "amp_rel", 10.0f }, { "flt_key", 0.0f } });
    }

    void set (Values values)
    {
        for (const auto& [id, value] : values)
            player.setParameter (id, value);
    }

    void on (int note, float velocity = 1.0f) { player.noteOn (note, velocity, 1, 0); }
    void off (int note) { player.noteOff (note, 0.0f, 1, 0); }

    // Renders in runs, the last one shorter where they don't divide, and moves the song position
    // by as much. Events sent before it land on the first sample of the first run.
    Signal play (int numSamples, int runLength = 256)
    {
        auto output = signals::silence (numSamples);
        const RealtimeGuard guard;

        for (int i = 0; i < numSamples; i += runLength)
        {
            block.numSamples = std::min (runLength, numSamples - i);
            player.startBlock (block);
            player.render (output.getWritePointer (0, i), output.getWritePointer (1, i), block.numSamples);
            block.ppqPosition += block.numSamples * block.tempo / 60.0 / block.sampleRate;
        }

        EXPECT_EQ (guard.violations(), "");
        return output;
    }

    /** What is heard across a change. */
    Signal playAcross (const std::function<void()>& change)
    {
        // Plays 1100 samples, makes the change and plays 1000 more. The result starts at sample
        // 1000, so the change sits 100 samples in, with sound from both sides for a bend to show.
        auto output = play (1100);
        change();
        // The third argument keeps the samples already there while the buffer grows.
        output.setSize (2, 2100, true);
        const auto after = play (1000);

        for (int channel : { 0, 1 })
            output.copyFrom (channel, 1100, after, channel, 0, 1000);

        return signals::from (output, 1000);
    }

    // Events and parameters take effect while blocks run, so it plays first and then reads the
    // count from the display.
    int voicesAfter (int numSamples)
    {
        play (numSamples);
        return player.getDisplay().numVoices;
    }

    // Must stay ahead of the player, which is built from its services.
    PlayingProcessor processor;
    SamplePlayer player;
    SourceBlock block;
};

// Looks at the left side from the end for the last sample of at least 0.01, so the faint tail of a
// release is not counted.
int lengthOf (const Signal& signal)
{
    int length = signal.getNumSamples();

    while (length > 0 && std::abs (signal.getSample (0, length - 1)) < 0.01f)
        --length;

    return length;
}

/** From the first and the last rising zero crossing between two places. */
double frequencyOf (const Signal& signal, int from, int to, double sampleRate = rate)
{
    std::vector<double> crossings;

    for (int i = from; i < to; ++i)
        if (const float a = signal.getSample (0, i), b = signal.getSample (0, i + 1); a < 0.0f && b >= 0.0f)
            crossings.push_back (i + (double) (a / (a - b)));

    // Fewer than two crossings give 0, which no test takes for a right pitch.
    return crossings.size() > 1 ? (double) (crossings.size() - 1) * sampleRate / (crossings.back() - crossings.front()) : 0.0;
}

/** Rises from 0 to the normal peak, so that a value tells where it was read. */
Signal slope (int length)
{
    // With 10001 frames, frame i holds i / 10000 of the peak.
    Signal audio (1, length);

    for (int i = 0; i < length; ++i)
        audio.setSample (0, i, normalPeak * (float) i / (float) (length - 1));

    return audio;
}
} // namespace

TEST (SamplePlayer, notesHaveThePitchAndLengthOfTheirStretchModeAtEveryHostRate)
{
    struct Case
    {
        float mode, shift;
        int note;
        double frequency, seconds;
    };

    // A quarter of a second of 440 Hz, named as A3 at 90 BPM, and the host at 120.
    for (const double hostRate : { 48000.0, 44100.0, 96000.0 })
        for (const auto& c : { Case { 0, 5, 81, 880.0, 0.125 },
                               { -1, 0, 57, 220.0, 0.25 },
                               { 1, 12, 69, 880.0, 0.25 },
                               { 2, 0, 81, 880.0, 0.09375 },
                               { 3, -12, 76, 329.628, 0.1875 } })
        {
            // In mode 0 key 81, an octave above the root, doubles the pitch and halves the length,
            // and the shift has no say. Modes -1 and 1 keep the quarter of a second at any pitch.
            // Modes 2 and 3 also follow the tempo, with 90 / 120 = 0.75 of the length: 0.125
            // becomes 0.09375 and 0.25 becomes 0.1875. In mode 3, key 76 shifted down an octave
            // gives 329.628 Hz.
            Rig rig (Edition::instrument, signals::sine (440.0, rate, 12000), "Lead A3 90bpm", hostRate);
            rig.set ({ { "playback_mode", c.mode }, { "shift_st", c.shift } });
            rig.on (c.note);
            const auto output = rig.play ((int) (0.3 * hostRate));
            const int length = lengthOf (output);

            SCOPED_TRACE (testing::Message() << "mode " << c.mode << " at " << hostRate);
            EXPECT_NEAR (length / hostRate, c.seconds, 0.003);
            // The error is in cents, a hundredth of a semitone. The start and the last quarter are
            // left out, where attack and release bend the wave.
            EXPECT_NEAR (1200.0 * std::log2 (frequencyOf (output, 100, length * 3 / 4, hostRate) / c.frequency), 0.0, 1.0);
            EXPECT_EQ (rig.voicesAfter (1), 0);
        }
}

TEST (SamplePlayer, aNewOneKeepsDeepChordsPureOnEveryKey)
{
    auto chord = signals::silence (48000);

    for (const double frequency : { 100.0, 160.0 })
        for (int channel : { 0, 1 })
            chord.addFrom (channel, 0, signals::sine (frequency, rate, 48000), channel, 0, 48000);

    for (const double recordingRate : { 48000.0, 96000.0 })
    {
        Rig rig (Edition::instrument, chord);
        // Holds the sample once at the host's rate and once at double that, and both must sound as
        // pure.
        EXPECT_TRUE (rig.player.loadSampleFile (AudioFileOnDisk ("chord C3.wav", chord, rate).file, recordingRate).ok());
        rig.on (72);
        // Leaves 9600 samples, 40 cycles of 200 Hz and 64 of 320 Hz, so that neither tone leaks
        // into the measure of the other.
        const auto output = signals::from (rig.play (24000), 14400); // whole cycles
        double onPitch = 0.0;

        for (const double frequency : { 200.0, 320.0 })
            onPitch += 2.0 * juce::square (signals::magnitudeAt (output, frequency, rate) / output.getNumSamples());

        EXPECT_GT (onPitch / juce::square (signals::rms (output)), 0.98) << recordingRate;
    }
}

TEST (SamplePlayer, theEffectFollowsTheTempoOnlyWhileItStretches)
{
    // Stretched, 12000 samples of 180 BPM fill 18000 at 120, and the speed of 200 is ignored.
    // Without stretching the speed counts and the tempo doesn't: 6000.
    for (const auto& [stretches, length] : { std::pair { 1.0f, 18000 }, { 0.0f, 6000 } })
    {
        Rig rig (Edition::effect, signals::sine (440.0, rate, 12000), "loop 180");
        rig.set ({ { "stretch_on", stretches }, { "speed", 200.0f } });
        EXPECT_EQ (signals::peak (rig.play (500)), 0.0f) << "silent until something starts it";

        rig.player.transportStarted();
        EXPECT_NEAR (lengthOf (rig.play (20000)), length, 100);
    }
}

TEST (SamplePlayer, loopsTakeTheirWays)
{
    // The loop runs from frame 4000 to 6000 of 10,000; where the playhead is after 3000, 5000, 6500 and 8500 samples.
    const std::pair<float, std::array<int, 4>> ways[] { { 1.0f, { 3000, 5000, 4500, 4500 } },
                                                        { 2.0f, { 7000, 5000, 5500, 5500 } },
                                                        { 3.0f, { 3000, 5000, 5500, 4500 } } };

    // Mode 1 passes 6000 and goes on from 4000, so 6500 samples reach frame 4500. Mode 2 runs down
    // from the end, meets 4000 after 6000 samples and goes on from 6000. Mode 3 turns round at
    // both ends: 5500 on the way down, and 4500 on the way up after turning at sample 8000.
    for (const auto& [mode, places] : ways)
        for (const float stretches : { 0.0f, 1.0f })
        {
            // The name gives the song's own tempo, so stretching changes the method but not the
            // places.
            Rig rig (Edition::effect, slope (10001), "slope 120");
            rig.set ({ { "mode", mode }, { "loop_start", 40.0f }, { "loop_end", 60.0f }, { "stretch_on", stretches } });
            rig.player.transportStarted();
            const auto output = rig.play (9000);

            // Dividing by the peak and multiplying by 10000 turns the value back into a frame
            // number.
            for (size_t i = 0; const int time : { 3000, 5000, 6500, 8500 })
                EXPECT_NEAR (output.getSample (1, time) / normalPeak * 10000.0f, (float) places[i++], 3.0f) << mode << " " << stretches;

            // After 9000 samples all three ways happen to be at frame 5000.
            EXPECT_NEAR (rig.player.getDisplay().playheads[0], 0.5f, 0.001f);
        }
}

TEST (SamplePlayer, aCrossfadeHidesTheSeamThatNoZeroCrossingCan)
{
    for (const float mode : { 1.0f, 2.0f, 3.0f })
    {
        // A slope never comes down to zero within the loop from 3000 to 8000, so snapping can't
        // help and the crossfade alone has to cover the seam.
        Rig rig (Edition::effect, slope (10001));
        rig.set ({ { "mode", mode }, { "loop_start", 30.0f }, { "loop_end", 80.0f }, { "crossfade", 100.0f } });
        rig.player.transportStarted();
        EXPECT_LT (signals::sharpestBend (signals::from (rig.play (25000), 10)), 0.02f) << mode << ": the seam is 0.5 high";
    }
}

TEST (SamplePlayer, markersSnapToZeroCrossings)
{
    Rig rig (Edition::effect, signals::sine (100.0, rate, 4801));
    // Crossings lie 240 frames apart. The start at 12 percent is frame 576, where the sine is near
    // 0.95, so without snapping the first sample would be loud.
    rig.set ({ { "mode", 1.0f }, { "start", 12.0f }, { "loop_start", 21.5f }, { "loop_end", 58.0f } });
    rig.player.transportStarted();
    const auto output = rig.play (10000);

    EXPECT_NEAR (output.getSample (0, 0), 0.0f, 0.02f);
    EXPECT_LT (signals::sharpestBend (output), 0.03f);
}

TEST (SamplePlayer, aLoopThatFollowsTheTempoStaysInTheSongsBars)
{
    // Zero crossings are 800 frames apart, and none is at the markers.
    Signal audio (1, 16000);

    for (int i = 0; i < 16000; ++i)
        audio.setSample (0, i, (float) std::cos (juce::MathConstants<double>::pi * (i + 150) / 800.0));

    for (const auto& [start, end, crossfade] : { std::tuple { 0.0f, 100.0f, 0.0f },
                                                 { 0.0f, 50.0f, 0.0f },
                                                 { 25.0f, 75.0f, 0.0f },
                                                 { 25.0f, 75.0f, 4.0f },
                                                 { 50.0f, 100.0f, 0.0f } })
    {
        // At 180 BPM the 16000 frames last one beat, which the song stretches to 24000 samples.
        Rig rig (Edition::effect, audio, "beat 180"); // in a song of 120
        rig.set ({ { "mode", 1.0f }, { "loop_start", start }, { "loop_end", end }, { "crossfade", crossfade } });
        EXPECT_LT (signals::sharpestBend (rig.playAcross ([&] { rig.player.transportStarted(); })), 0.005f);
        EXPECT_LT (signals::sharpestBend (rig.play (24000)), 0.005f) << start << " " << end;

        for (const float shift : { 0.0f, 23.0f })
        {
            rig.set ({ { "shift_st", shift } });
            const float place = rig.player.getDisplay().playheads[0];
            // Thirty-two beats hold a whole number of loops, whether of one beat or of half a
            // beat. The playhead must be back where it was, as a loop even slightly too long would
            // add up its error. A shift of pitch must not alter that.
            rig.play (32 * 24000);
            EXPECT_NEAR (rig.player.getDisplay().playheads[0], place, 0.001f) << start << " " << end << " " << shift;
        }
    }
}

TEST (SamplePlayer, nothingClicksAtAChange)
{
    // Each change comes while a low sine sounds, whose own bend is far below the limit of 0.02, so
    // a jump in the wave would show.
    const std::vector<std::function<void (Rig&)>> changes {
        [] (Rig& rig) { rig.on (67); }, // steals the only voice
        [] (Rig& rig) { rig.player.allNotesOff (true, 0); },
        [] (Rig& rig) { rig.set ({ { "playback", 100.0f } }); },
        [] (Rig& rig) { rig.set ({ { "playback_mode", 1.0f }, { "shift_st", 3.0f } }); },
        [] (Rig& rig) { rig.set ({ { "flt_mode", 1.0f } }); },
        [] (Rig& rig) { rig.set ({ { "level", 10.0f }, { "amp_sus", 20.0f } }); },
        [] (Rig& rig) { rig.set ({ { "mode", 1.0f }, { "loop_end", 4.0f } }); },
        [] (Rig& rig) { rig.set ({ { "mode", 4.0f }, { "position", 31.0f } }); },
        [] (Rig& rig) { rig.set ({ { "end", 1.0f } }); },
        [] (Rig& rig) { rig.player.loadSampleFile (AudioFileOnDisk ("other.wav", slope (100), rate).file, rate); },
    };

    for (size_t i = 0; i < changes.size(); ++i)
    {
        Rig rig (Edition::instrument, signals::sine (100.0, rate, 12000));
        // With "voices" at 0 there is one voice, so that a second key has to take it over.
        rig.set ({ { "voices", 0.0f }, { "playback_mode", 0.0f } });
        rig.on (60);
        EXPECT_LT (signals::sharpestBend (rig.playAcross ([&] { changes[i](rig); })), 0.02f) << i;
    }
}

TEST (SamplePlayer, soundsTheSameAtAnyRunLength)
{
    for (const float stretchMode : { 0.0f, 3.0f })
    {
        // The filter's envelope moves the cutoff all along, so a change made once per run instead
        // of at fixed places in time would make the two takes differ.
        const auto playWith = [&] (int runLength) {
            Rig rig (Edition::instrument, signals::noise (6000), "noise 100");
            rig.set ({ { "playback_mode", stretchMode }, { "flt_cut", 500.0f }, { "flt_depth", 40.0f }, { "flt_res", 30.0f } });
            rig.on (55);
            rig.on (64);
            return rig.play (9000, runLength);
        };

        // Runs of 7 put their borders at many places inside the runs of 256.
        EXPECT_LT (signals::difference (playWith (256), playWith (7)), 1.0e-5f);
    }
}

TEST (SamplePlayer, syncRestartsOnTheGridAndWhenTheSongJumpsBack)
{
    for (const float stretches : { 0.0f, 1.0f })
    {
        Rig rig (Edition::effect, slope (3000), "slope 120");
        rig.set ({ { "mode", 5.0f }, { "sync_interval", 16.0f }, { "stretch_on", stretches } }); // 1/8T: 8000 samples
        // Starts on a grid line. Runs of 251 make the later lines fall inside a run, so the
        // restart has to hit the right sample there.
        rig.block.ppqPosition = 3000.0;
        const auto output = rig.play (20000, 251);

        // The slope is over after 3000 samples, and the next line starts it again. A thousand
        // samples past a line it reads 1000 / 2999 of the peak.
        for (const int line : { 0, 8000, 16000 })
            EXPECT_NEAR (output.getSample (0, line + 1000), normalPeak * 1000.0f / 2999.0f, 1.0e-4f) << line;

        // A jump back from a later place restarts at once, off the grid: 0.33 after a thousand
        // samples, and about 0.495 when it has gone on for 500 more.
        rig.block.ppqPosition = -0.1;
        EXPECT_NEAR (rig.play (1001).getSample (0, 1000), 0.33f, 0.001f);
        EXPECT_GT (rig.play (500).getSample (0, 499), 0.49f) << "a song position below 0 is a position too";

        rig.block.ppqPosition = 0.01;
        rig.play (1000, 10);
        // Steps back 25 samples after 1000. Without a restart the last value read is near 0.495,
        // with one it would be about 0.16.
        rig.block.ppqPosition -= 1.0 / 960.0;
        EXPECT_GT (rig.play (500).getSample (0, 499), 0.45f) << "a host's rounding is no jump";
    }
}

TEST (SamplePlayer, positionModeHoldsWhatIsUnderTheKnob)
{
    Rig rig (Edition::instrument, slope (10001));

    for (const float position : { 3.0f, 80.0f })
    {
        rig.set ({ { "mode", 4.0f }, { "position", position } });
        // No key is pressed: in this mode the instrument sounds by itself. The last of 600 samples
        // is read, when the playhead has had time to arrive.
        EXPECT_NEAR (rig.play (600).getSample (0, 599), normalPeak * position / 100.0f, 0.001f);
    }

    // The knob rests at 80 percent. An end at 40 pulls the playhead there, and opening it to 100
    // again leaves it at 40, though the knob still says 80.
    for (const float end : { 40.0f, 100.0f })
    {
        EXPECT_LT (signals::sharpestBend (rig.playAcross ([&] { rig.set ({ { "end", end } }); })), 0.02f);
        EXPECT_NEAR (rig.play (1).getSample (0, 0), normalPeak * 0.4f, 0.001f) << "a marker that is moved past the playhead takes it along";
    }
}

TEST (SamplePlayer, aSteadySweepOfThePositionPlaysTheSample)
{
    // The knob moves after so many samples, as an LFO or a host's blocks have it, at the sample's own pace.
    std::vector<int> uneven (17, 64);
    uneven.front() = 1024;

    for (const auto& [edition, steps, end] : { std::tuple { Edition::effect, std::vector { 64 }, 48000 },
                                               { Edition::instrument, { 256 }, 48000 },
                                               { Edition::effect, { 441 }, 48000 },
                                               { Edition::instrument, { 2048 }, 24000 },
                                               { Edition::effect, uneven, 48000 } })
    {
        Rig rig (edition, signals::sine (440.0, rate, end + 20)); // the last zero crossing is at the end
        rig.set ({ { "mode", 4.0f } });
        Signal output (2, 0);

        for (size_t i = 0; output.getNumSamples() < 20000; ++i)
        {
            const int time = output.getNumSamples(), step = steps[i % steps.size()];
            // The position rises by one frame per sample, so a true sweep gives back the sample's
            // own 440 Hz.
            rig.set ({ { "position", 100.0f * (float) time / (float) end } });
            const auto played = rig.play (step);
            output.setSize (2, time + step, true);

            for (int channel : { 0, 1 })
                output.copyFrom (channel, time, played, channel, 0, step);
        }

        // Skips the beginning, as the playhead must first learn the knob's pace. The 12000 samples
        // hold 110 cycles.
        const Signal sweep (output.getArrayOfWritePointers(), 2, 8000, 12000); // whole cycles
        const double level = signals::magnitudeAt (sweep, 440.0, rate) * std::sqrt (2.0) / sweep.getNumSamples();
        // The share of the power at 440 Hz. Steps heard as jumps, or stops between two moves,
        // would spread it to other frequencies.
        EXPECT_GT (juce::square (level / signals::rms (sweep)), 0.9) << steps.front() << " " << steps.size();

        const auto rest = signals::from (rig.play (6000), 3000);
        // The first 3000 samples are for coming to rest. After that, what sounds must repeat
        // itself 6000 samples later.
        EXPECT_LT (signals::difference (rest, signals::from (rig.play (6000), 3000)), 1.0e-6f) << "a resting knob holds the sound";
    }
}

TEST (SamplePlayer, velocityAndKeyZoneGiveTheLevelFromTheFirstMoment)
{
    struct Case
    {
        int note;
        float velocity, curve, keyMode, gain;
    };

    Rig rig (Edition::instrument, signals::sine (1000.0, rate, 4000));
    rig.set ({ { "voices", 0.0f }, { "key_low", 48.0f }, { "key_high", 72.0f } });

    // The curve is an exponent from 1/4 to 4: 0.5 to the fourth is 0.0625, and the fourth root of
    // 0.0625 is 0.5. In the zone from 48 to 72, key 54 is a quarter of the way up, so key mode 2
    // gives 0.25 and mode 1 the rest, 0.75. Key 47 lies outside and is silent.
    for (const auto& c : { Case { 60, 1.0f, 0, 0, 1.0f },
                           { 60, 0.5f, 100, 0, 0.0625f },
                           { 60, 0.0625f, -100, 0, 0.5f },
                           { 54, 1.0f, 0, 1, 0.75f },
                           { 54, 1.0f, 0, 2, 0.25f },
                           { 47, 1.0f, 0, 0, 0.0f } })
    {
        rig.set ({ { "vel_sens", c.curve }, { "key_mode", c.keyMode } });
        rig.on (c.note, c.velocity);
        // Only the first 100 samples are measured, so a level that glides over from the last note
        // would fail.
        EXPECT_NEAR (rig.play (5000).getMagnitude (0, 0, 100), normalPeak * c.gain, 0.015f) << c.note << " " << c.velocity;
    }
}

TEST (SamplePlayer, aVoiceThatHasEndedAttacksAgain)
{
    Rig rig (Edition::instrument, signals::sine (1000.0, rate, 12000));
    rig.set ({ { "voices", 0.0f }, { "amp_atk", 200.0f }, { "amp_rel", 500.0f } });
    rig.on (60);
    // The 13000 samples outlast the sample, so the voice has ended by itself while the key is
    // still down.
    const auto first = rig.play (13000);
    EXPECT_NEAR (first.getMagnitude (0, 1700, 100), 0.63f, 0.03f);

    rig.on (60);
    // The second take must equal the first, so the attack starts from zero again and not from the
    // level where the voice left off.
    EXPECT_LT (signals::difference (first, rig.play (13000)), 1.0e-6f);

    rig.on (60);
    // Both events fall on the same sample, so the note lives on its release alone.
    rig.off (60);
    EXPECT_GT (signals::peak (rig.play (1000)), 0.05f) << "a note of no length is heard";
}

TEST (SamplePlayer, keysAndPedalOwnTheirVoices)
{
    Rig rig (Edition::instrument, signals::sine (100.0, rate, 4801));
    rig.set ({ { "mode", 1.0f }, { "voices", 3.0f }, { "playback_mode", 0.0f } });

    // Thirty-three keys for the 32 voices that setting 3 allows. Key 40 loses its voice, so
    // letting it go changes nothing.
    for (int note = 40; note < 73; ++note)
        rig.on (note);

    EXPECT_EQ (rig.voicesAfter (10), 32);
    rig.off (40);
    EXPECT_EQ (rig.voicesAfter (2000), 32) << "the oldest was stolen";

    rig.set ({ { "voices", 1.0f } });
    // Setting 1 allows eight voices. The keys 41 and 42 are among those that stay, as the count
    // falls by two once they and the pedal are up.
    EXPECT_EQ (rig.voicesAfter (10), 8);

    rig.player.sustainPedal (true, 0);
    rig.off (41);
    rig.off (42);
    EXPECT_EQ (rig.voicesAfter (2000), 8);
    rig.player.sustainPedal (false, 0);
    EXPECT_EQ (rig.voicesAfter (2000), 6);

    rig.on (43);
    // The old voice of key 43 is still fading after 10 samples and gone after 2000, so the key
    // owns one voice in the end.
    EXPECT_EQ (rig.voicesAfter (10), 7) << "the same key again rings beside its old voice";
    EXPECT_EQ (rig.voicesAfter (2000), 6);

    rig.player.transportStarted();
    EXPECT_EQ (rig.voicesAfter (10), 6) << "held notes outlive the transport's start";

    // Forgets the held notes, so that a start of the transport finds nothing to play.
    rig.player.reset();
    rig.player.transportStarted();
    EXPECT_EQ (signals::peak (rig.play (500)), 0.0f);
}

TEST (SamplePlayer, theFilterFollowsItsEnvelopeAndTheKey)
{
    const auto gainWith = [] (Values values) {
        Rig rig (Edition::instrument, signals::sine (500.0, rate, 24000));
        rig.set ({ { "playback_mode", 0.0f }, { "flt_sus", 100.0f }, { "flt_cut", 1000.0f } });
        rig.set (values);
        rig.on (72); // 1000 Hz
        // Waits 6000 samples for filter and envelope to settle. The key doubles the tone to 1000
        // Hz, right at the cutoff.
        return rig.play (8000).getMagnitude (0, 6000, 2000) / normalPeak;
    };

    // With no resonance the lowpass gives 1 / (1 + x²), x being tone over cutoff: 0.5 at the
    // cutoff itself. Full key tracking lifts the cutoff by an octave, so x is 0.5 and the gain
    // 0.8.
    EXPECT_NEAR (gainWith ({}), 0.5f, 0.01f);
    EXPECT_NEAR (gainWith ({ { "flt_key", 100.0f } }), 0.8f, 0.01f);
    // A depth of 100 is seven octaves, so a seventh lifts the cutoff by one. The highpass then
    // gives x² / (1 + x²) = 0.25 / 1.25 = 0.2.
    EXPECT_NEAR (gainWith ({ { "flt_mode", 1.0f }, { "flt_depth", 100.0f / 7.0f } }), 0.2f, 0.01f);
    EXPECT_NEAR (gainWith ({ { "flt_mode", 2.0f }, { "flt_res", 10.0f } }), 5.45f, 0.05f);
    EXPECT_NEAR (gainWith ({ { "flt_mode", 3.0f }, { "flt_res", 50.0f } }), 1.99f, 0.02f);

    // A quick decay has brought the cutoff back to 1000 Hz by the time of measuring, and a slow
    // one still holds it wide open.
    for (const auto& [decay, gain] : { std::pair (1.0f, 0.5f), { 5000.0f, 1.0f } })
        EXPECT_NEAR (gainWith ({ { "flt_sus", 0.0f }, { "flt_dec", decay }, { "flt_depth", 100.0f } }), gain, 0.05f) << decay;

    Rig released (Edition::instrument, signals::sine (500.0, rate, 24000));
    released.set ({ { "playback_mode", 0.0f }, { "flt_sus", 100.0f }, { "flt_cut", 1000.0f }, { "flt_depth", 100.0f } });
    // The filter closes quickly while the sound itself fades slowly, so the drop below must come
    // from the filter.
    released.set ({ { "flt_rel", 10.0f }, { "amp_rel", 5000.0f } });
    released.on (72);
    EXPECT_GT (released.play (3000).getMagnitude (0, 2000, 1000), 0.9f);
    released.off (72);
    EXPECT_LT (released.play (3000).getMagnitude (0, 2000, 1000), 0.6f) << "the key's end closes it";
}

TEST (SamplePlayer, aModifierRunsFreelyAndANoteStartsItOnlyFromRest)
{
    Rig rig (Edition::instrument, slope (3000));
    rig.player.serveAsModifier();
    rig.player.restart();
    rig.play (1000);
    rig.player.restart();
    // The second restart comes while it runs and is ignored, so 2000 of the 3000 samples are left.
    // Had it begun anew, all 3000 would follow.
    EXPECT_NEAR (lengthOf (rig.play (4000)), 2000, 64);
}

TEST (SamplePlayer, everyPeakOfAnLfoTriggersIt)
{
    PlayingProcessor processor (Edition::effect, rate, 480);
    processor->setLayerSourceWithDefaults (0, { SourceType::sample });
    processor.setEngines (0, {});
    auto& layer = processor->getPatch().getLayer (0);
    auto& player = dynamic_cast<SamplePlayer&> (*layer.source.object);
    ASSERT_TRUE (player.loadSampleFile (AudioFileOnDisk ("hit.wav", signals::sine (1000.0, rate, 480), rate).file, rate).ok());

    auto& modulation = processor->getModulation();
    const auto& lfo = modulation.getBinding (0).allocation;
    const auto setLfo = [&] (const char* id, float value) {
        const int slot = lfo.slotOf (id);
        // Descriptors are counted from the start of this allocation, while a slot is counted over
        // the whole host table.
        processor.set (slot, lfo.descriptors[(size_t) (slot - lfo.start)].toNormalised (value));
    };

    setLfo ("shape", LFOModulator::saw); // above the middle for 120 samples
    setLfo ("rate", 8.0f);
    // Half of the range is what triggers, so a depth of 0.51 gets there only at the top of the
    // saw, for a quarter of a block of 480.
    modulation.addRoute ({ .targetSlot = layer.source.allocation.slotOf ("playback"), .depth = 0.51f });
    int numHits = 0;
    bool wasSounding = false;

    for (int block = 0; block < 500; ++block)
    {
        const bool isSounding = signals::peak (processor.play()) > 0.1f;
        // Counts changes from silence to sound. At 8 Hz the hits are 12.5 blocks apart and one
        // block long, so there is silence between them.
        numHits += isSounding && ! wasSounding;
        wasSounding = isSounding;
    }

    // The 500 blocks last five seconds, with eight peaks in each.
    EXPECT_NEAR (numHits, 40, 1);
}

TEST (SamplePlayer, survivesAnySettingsOnTinySamples)
{
    juce::Random random (3);

    for (const int length : { 1, 2, 700 })
    {
        Rig rig (Edition::instrument, signals::noise (length));

        for (int round = 0; round < 100; ++round)
        {
            // Changes about a third of the parameters per round, on top of those changed before.
            // The stretched and clamped draw puts a quarter of the values at either end of a
            // range, where loops and markers collapse.
            for (const auto& descriptor : rig.player.getParameterDescriptors())
                if (random.nextInt (3) == 0)
                    rig.player.setParameter (
                        descriptor.id, descriptor.fromNormalised (std::clamp (random.nextFloat() * 2.0f - 0.5f, 0.0f, 1.0f)));

            rig.on (random.nextInt (128));
            ASSERT_TRUE (signals::isFinite (rig.play (200, 1 + random.nextInt (256))));
        }
    }
}

TEST (SamplePlayer, aLoadResamplesAndNormalisesAndAFailureKeepsTheOldSample)
{
    Rig rig (Edition::effect, signals::noise (10));
    const AudioFileOnDisk quiet ("a.b.flac", signals::sine (441.0, 44100.0, 4410, 0.1f), 44100.0);

    // A rate of 0 asks for the file's own rate. With 48000 its 4410 samples become 4800, still a
    // tenth of a second.
    EXPECT_EQ (rig.player.loadSampleFile (quiet.file, 0.0).sample->getSampleRate(), 44100.0);
    const auto sample = rig.player.loadSampleFile (quiet.file, rate).sample;
    // Only the last extension is dropped from the name.
    EXPECT_EQ (sample->name, "a.b");
    EXPECT_EQ (sample->getNumSamples(), 4800);
    EXPECT_NEAR (signals::peak (sample->recording->audio()), normalPeak, 1.0e-5f);
    EXPECT_NEAR (frequencyOf (sample->recording->audio(), 10, 4700), 441.0, 0.01);

    // The file is still there but can't be read as audio. The player must report that and hold on
    // to the very same sample object.
    quiet.file.replaceWithText ("no audio");
    EXPECT_EQ (rig.player.loadSampleFile (quiet.file, rate).message, "Unsupported or invalid audio file.");
    EXPECT_EQ (rig.player.getSampleBuffer(), sample);

    // Nor does the next save lose what there was no memory for, or what only a later version can read.
    SamplePlayer reopened (rig.processor->getSourceServices());
    const auto state = juce::JSON::parse (R"({ "sourceSampleFileName": "Loop", "sourceSampleAudio": "ZkxhQw==" })");
    const juce::DynamicObject::Ptr saved = new juce::DynamicObject();
    ParameterValues none;
    reopened.readState (state, none);
    reopened.writeState (*saved);
    // The audio text can't be loaded, yet writing must give back the state as it was read.
    EXPECT_EQ (juce::JSON::toString (saved.get()), juce::JSON::toString (state));
    // The state says nothing of this parameter, so reading it has to supply a value of its own.
    EXPECT_EQ (none.at ("fft_size"), 1.0) << "a patch from before that knob sounds as it did";
}
