// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/delays/granular/GranularTransformer.h"
#include "tests/engines/delays/EchoMeasures.h"

#include <set>

using namespace halcyne;
using namespace signals;
using namespace echoes;

namespace
{
// Samples in one second at 48 kHz. Lengths and start points below are built from it, so they hold
// only for runs at that rate.
constexpr int second = 48000;
// A value for the size knob, not a time. The pitch check below reckons with a window of 113 ms at
// this setting.
constexpr float tiny = 3.0f;

// Never zero at any sample, so the first output that isn't zero marks the very start of a grain. A
// tone or noise could pass through zero there and blur the place.
Signal constant (int numSamples, float level = 0.25f)
{
    auto signal = silence (numSamples);

    for (int channel = 0; channel < 2; ++channel)
        juce::FloatVectorOperations::fill (signal.getWritePointer (channel), level, numSamples);

    return signal;
}

// Looks at the left channel only. A signal without sound gives its own length, because find_if
// then returns the end.
int firstSoundOf (const Signal& signal)
{
    const float* data = signal.getReadPointer (0);
    return (int) (std::find_if (data, data + signal.getNumSamples(), [] (float x) { return x != 0.0f; }) - data);
}
} // namespace

// Every case adds its own interval to a fixed wait of two seconds. With sync at 60 BPM a beat is
// 48000 samples, so the expected 12000 is a quarter of a beat. The synced case at 20 BPM expects
// the same 33415 as the unsynced default.
TEST (GranularTransformer, waitsTwoSecondsAndOneIntervalForItsFirstGrain)
{
    // The last case expects no grain at all: the input is three seconds long, firstSoundOf returns
    // that length for silence, and 2 * second + second is the same number.
    for (const auto& [values, tempo, interval] : std::vector<std::tuple<Values, double, int>> {
             { {}, 120.0, 33415 },
             { { { "density", 100.0f } }, 120.0, 9305 },
             { { { "density", 51.5f }, { "sync", 1.0f } }, 0.0, 24000 },
             { { { "density", 100.0f }, { "sync", 1.0f } }, 60.0, 12000 },
             { { { "sync", 1.0f } }, 20.0, 33415 },
             { { { "density", 0.0f }, { "size", tiny } }, 120.0, second }, // never
         })
        EXPECT_NEAR (firstSoundOf (play ("granular", values, constant (3 * second), second, tempo)), 2 * second + interval, 2) << interval;

    EngineRunner runner ("granular");
    runner.set ({ { "density", 100.0f }, { "sync", 1.0f } });
    // Stops 4000 samples into the first interval, before any grain has sounded.
    runner.process (constant (2 * second + 4000));
    // Restarts the interval but not the wait of two seconds. The next grain is due 6000 samples
    // later; had the old interval run on, it would come after 2000.
    runner.engine->transportStarted();
    EXPECT_NEAR (firstSoundOf (runner.process (constant (second))), 6000, 2) << "the song begins with a new interval";
}

TEST (GranularTransformer, playsEachStreamAtItsPitchAndInItsDirection)
{
    const auto tone = sine (400.0, second, 3 * second);

    // Twelve semitones double the frequency and minus twelve halve it. The octave up is tried with
    // and without spray, which must not change the pitch.
    for (const auto& [pitch, spray, frequency] : { std::tuple { 0.0f, 90.0f, 400.0 },
                                                   { 12.0f, 90.0f, 800.0 },
                                                   { 12.0f, 0.0f, 800.0 },
                                                   { -12.0f, 90.0f, 200.0 } })
    {
        // Half a second, starting 2.25 seconds in, has to hold one whole grain and no second one,
        // since the expected level is that of a single window. A Hann window averages one half,
        // hence 0.5 * 0.113 at every pitch.
        const auto output =
            part (play ("granular",
                        { { "size", tiny }, { "density", 1.0f }, { "smear", 0.0f }, { "spray", spray }, { "pitch", pitch } },
                        tone),
                  9 * second / 4,
                  second / 2);
        EXPECT_NEAR (amplitudeAt (output, frequency), 0.5 * 0.113, 0.001) << pitch; // one Hann window of 113 ms
    }

    // Of a sawtooth that rises slowly and falls fast, a grain that runs backwards rises fast.
    auto saw = silence (3 * second);

    // Rises by 0.005 a sample and drops by 0.495 once in every 100 samples. Only the left channel
    // is filled, and only the left is measured.
    for (int i = 0; i < saw.getNumSamples(); ++i)
        saw.setSample (0, i, (float) (i % 100) * 0.005f);

    // The two streams trade places: first everything runs forward, then everything runs backward.
    for (const float reverse : { 0.0f, 100.0f })
    {
        const auto output = play ("granular", { { "size", tiny }, { "fwd", 100.0f - reverse }, { "rev", reverse } }, saw);
        float steepest = 0.0f;

        for (int i = 1; i < output.getNumSamples(); ++i)
            steepest = std::max (steepest, output.getSample (0, i) - output.getSample (0, i - 1));

        // Compares two truths, so it checks both ways: forward grains must stay under the limit
        // and backward ones must pass it. The limit of 0.1 lies well between the slow rise of
        // 0.005 and the reversed drop of 0.495.
        EXPECT_EQ (steepest > 0.1f, reverse > 0.0f);
    }
}

TEST (GranularTransformer, leapsByOctavesAndFifthsAndKeepsToItsNumberOfGrains)
{
    // Leaps in semitones. A fifth goes up by 7, and its downward partner is that note an octave
    // lower, 7 - 12 = -5. With both knobs up the two sets are joined.
    for (const auto& [octaves, fifths, expected] : std::vector<std::tuple<float, float, std::set<int>>> {
             { 1, 0, { -12, 0, 12 } }, { 0, 1, { -5, 0, 7 } }, { 1, 1, { -12, -5, 0, 7, 12 } } })
    {
        EngineRunner runner ("granular");
        runner.set ({ { "size", tiny },
                      { "density", 100.0f },
                      { "grains", 9.7f },
                      { "release", 0.1f },
                      { "octaves", octaves },
                      { "fifths", fifths } });
        std::set<int> leaps;
        int most = 0;

        // Forty looks, a tenth of a second apart, cover four seconds. The first two pass before
        // any grain starts, and the rest give the random leaps time to show every value.
        for (int step = 0; step < 40; ++step)
        {
            runner.process (silence (second / 10));
            int count = 0;

            // A slot with a length of zero holds no grain. The count goes up inside the condition,
            // which is always true once the length has passed. Rounding turns a ratio of 1.5,
            // which is 7.02 semitones, into 7.
            for (const auto& grain : runner.as<GranularTransformer>().getCore().getDisplay().streams[GrainEngine::forward])
                if (grain.length > 0 && ++count > 0)
                    leaps.insert (juce::roundToInt (12.0f * std::log2 ((float) grain.ratio)));

            most = std::max (most, count);
        }

        EXPECT_EQ (leaps, expected);
        // The setting of 9.7 grains is rounded down, and the limit is really reached, not just
        // kept.
        EXPECT_EQ (most, 9);
    }
}

TEST (GranularTransformer, aCrowdIsAsLoudAsFourGrainsAndNeverClicks)
{
    for (const auto& [attack, release] : { std::pair { 0.0f, 0.0f }, { 0.01f, 0.0f }, { 0.0f, 0.01f } })
    {
        const Values values { { "size", tiny }, { "density", 100.0f }, { "grains", 24.0f }, { "attack", attack }, { "release", release } };
        const auto output = play ("granular", values, constant (3 * second, 0.1f));
        // Four grains of a constant 0.1 add up to 0.4. Under a Hann window, which averages one
        // half, that leaves 0.2; with a short attack or release the window is nearly flat and
        // almost all of it remains, 0.39. Up to 24 grains may play, yet the level stays that of
        // four.
        EXPECT_NEAR (rms (from (output, 130000)), attack + release > 0.0f ? 0.39f : 0.2f, 0.02f);
        EXPECT_LT (sharpestBend (output), 0.002f);
    }
}

TEST (GranularTransformer, panoramaChangesTheWidthAndKeepsTheMiddle)
{
    const auto plain = play ("granular", { { "size", tiny } }, noise (3 * second, 0.1f));
    auto change = play ("granular", { { "size", tiny }, { "panorama", 100.0f } }, noise (3 * second, 0.1f));

    // Leaves only what the panorama has changed. This works because both runs get the same noise
    // and place the same grains.
    for (int channel = 0; channel < 2; ++channel)
        change.addFrom (channel, 0, plain, channel, 0, 3 * second, -1.0f);

    EXPECT_GT (rms (change), 0.1f * rms (plain));
    // Adds the right channel's change to the left's. They must cancel, which means that the sum of
    // both channels is as it was.
    change.addFrom (0, 0, change.getReadPointer (1), 3 * second);
    EXPECT_LT (rms (change), 1.0e-6f);
}

TEST (GranularTransformer, suppressionLetsItDieAwayInSilence)
{
    // Two seconds of noise and five of silence. The level is taken from the sixth second on, four
    // seconds after the last input.
    const auto input = padded (noise (2 * second), 7 * second);
    const auto levelAtEnd = [&] (float supCom) {
        return rms (from (
            play ("granular", { { "size", tiny }, { "density", 100.0f }, { "spray", 100.0f }, { "supcom", supCom } }, input),
            6 * second));
    };

    EXPECT_GT (levelAtEnd (0.0f), 0.03f);
    EXPECT_LT (levelAtEnd (-100.0f), 0.001f);
}

TEST (GranularTransformer, soundsTheSameAtAnyBlockSizeOnceItsGrainsPlay)
{
    const auto playIn = [] (int blockSize) {
        EngineRunner runner ("granular", 44100.0, blockSize);
        runner.set ({ { "size", tiny }, { "density", 90.0f }, { "rev", 50.0f }, { "pitchrand", 50.0f }, { "supcom", 50.0f } });
        // At 44.1 kHz the first two seconds take 88200 samples, so about half a second with grains
        // is left to compare.
        return runner.process (noise (110000));
    };

    // Exactly equal, not nearly: random choices and grain starts must not depend on where a block
    // ends.
    EXPECT_EQ (difference (playIn (7), playIn (512)), 0.0f);
}

TEST (GrainRecording, recordsOverItselfAfterARoundAndOutlinesWhatItHolds)
{
    GrainRecording recording;
    recording.prepare();

    // Goes one full round and 1280 samples further, so the place of the lone impulse has been
    // written a second time, with zero.
    for (int i = 0; i < GrainRecording::length + 1280; ++i)
        recording.write (makeStereo (i == 1000 ? 0.5f : 0.0f, 0.0f));

    // The impulse was sample 1000 of the round and 1280 have been written since it began again, so
    // it lies 280 back. The second pass leaves 0.85 of the old sound: 0.5 * 0.85 = 0.425.
    EXPECT_FLOAT_EQ (leftOf (recording.read (280.0)), 0.425f);
    std::array<float, 4> outline;
    recording.readOutline (outline);
    // The outline runs from the oldest quarter to the newest, so a peak only 280 samples back
    // shows in the last entry.
    EXPECT_EQ (outline, (std::array { 0.0f, 0.0f, 0.0f, 0.425f }));

    recording.reset();
    recording.readOutline (outline);
    EXPECT_EQ (outline, (std::array<float, 4> {}));
}
