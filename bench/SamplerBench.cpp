// SPDX-License-Identifier: AGPL-3.0-or-later
#include "bench/BlockBenchmark.h"
#include "processor/TransformerProcessor.h"
#include "synth/sources/sampler/SamplePlayer.h"
#include "tests/support/AudioFileOnDisk.h"

using namespace halcyne;

namespace
{
/** A chord with some noise, other in each channel. */
juce::AudioBuffer<float> makeMusic (int numChannels, int numSamples)
{
    juce::AudioBuffer<float> audio (numChannels, numSamples);
    juce::Random random (1);

    // The second sine is shifted by one radian per channel, and the noise runs on from channel to
    // channel, so no two are equal. The frequencies are 2 to 3, and the sum stays within 0.61.
    for (int channel = 0; channel < numChannels; ++channel)
        for (int i = 0; i < numSamples; ++i)
            audio.setSample (channel,
                             i,
                             (float) (0.3 * std::sin (0.03 * i) + 0.3 * std::sin (0.045 * i + channel))
                                 + 0.01f * random.nextFloat());

    return audio;
}
} // namespace

/** 32 looping voices around the root, on one thread. */
static void samplerVoices (benchmark::State& state, StretchMode mode, int numChannels)
{
    // A timed block is rendered in two runs of this length, which is also the longest that the
    // player is prepared for.
    constexpr int run = benchBlockSize / 2;
    TransformerProcessor processor (Edition::instrument);
    SamplePlayer player (processor.getSourceServices());
    player.prepare (benchSampleRate, run);
    // The file object lasts until the end of this statement, so the player must have finished
    // reading by then.
    player.loadSampleFile (AudioFileOnDisk ("music.wav", makeMusic (numChannels, 96000), benchSampleRate).file, benchSampleRate);
    player.setParameter ("mode", 1.0f);
    player.setParameter ("voices", 3.0f);
    player.setParameter ("playback_mode", (float) mode);

    // One note for each voice: with 32 voices, the notes 44 to 75. They are started once, before
    // the timing, and must keep looping through all of it.
    for (int i = 0; i < SampleVoiceBank::maxVoices; ++i)
        player.noteOn (44 + i, 1.0f, 1, 0);

    std::array<float, run> left, right;

    benchmarkBlock (state, [&] {
        for (int done = 0; done < benchBlockSize; done += run)
        {
            // Comes before each render() and announces the same length.
            player.startBlock ({ .numSamples = run });
            player.render (left.data(), right.data(), run);
        }
    });
}
BENCHMARK_CAPTURE (samplerVoices, direct, StretchMode::off, 2);
BENCHMARK_CAPTURE (samplerVoices, stretched, StretchMode::pitch, 2);
BENCHMARK_CAPTURE (samplerVoices, stretchedMono, StretchMode::pitch, 1);

/** The longest file, read, resampled and encoded; "MB" is what stays in memory. */
static void samplerLoadsTenMinutes (benchmark::State& state)
{
    // 26,460,000 samples per channel, written before the loop so that making the music is not
    // timed.
    const AudioFileOnDisk file ("music.aiff", makeMusic (2, 600 * 44100), 44100.0);

    for (auto _ : state)
    {
        const auto sample = readSampleFile (file.file, benchSampleRate, 120.0f).sample;
        // Both channels have the same length, so the bytes of the first count twice. The encoded
        // recording is added as the text that it is kept as.
        state.counters["MB"] = (double) (2 * sample->getChannel (0).size_bytes() + sample->recording->text().getNumBytesAsUTF8()) / 1.0e6;
    }
}
// A single iteration, since one pass already handles ten minutes of sound.
BENCHMARK (samplerLoadsTenMinutes)->Unit (benchmark::kMillisecond)->Iterations (1);
