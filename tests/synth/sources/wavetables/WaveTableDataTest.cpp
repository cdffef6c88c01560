// SPDX-License-Identifier: AGPL-3.0-or-later
#include "synth/sources/wavetables/WaveTableData.h"

#include "dsp/RealFft.h"
#include "synth/sources/wavetables/HarmonicAnalysis.h"
#include "synth/sources/wavetables/NoteNames.h"
#include "tests/support/WaveTableFiles.h"

#include <gtest/gtest.h>

using namespace halcyne;

namespace
{
// Checks how sounds become wave table frames and how those frames are read back. Most tests
// synthesise audio, write it to a temporary WAV file and load it into a WaveTableData, then look
// at the frame count and at framesRight, which stays empty when a mono file was taken as
// ready-made cycles and is filled when it was resynthesised. measureHarmonics turns a frame into
// amplitudes by bin, where a sine of amplitude 1 reads as 1, and makeTone supplies a tone with
// known harmonics. The rest cover mip levels, the blended seam and notes in file names.
std::vector<float> measureHarmonics (const float* frame)
{
    std::vector<Bin> bins (waveFrameSize / 2 + 1);
    RealFft (waveFrameOrder).forward (frame, bins.data());
    std::vector<float> amplitudes;

    for (const auto bin : bins)
        amplitudes.push_back (2.0f * std::abs (bin) / waveFrameSize);

    return amplitudes;
}

/** Five harmonics that fall like a saw's. */
juce::AudioBuffer<float> makeTone (double cyclesPerSample, int length)
{
    juce::AudioBuffer<float> audio (1, length);
    audio.clear();

    // The amplitudes add up to at most 0.3 * (1 + 1/2 + 1/3 + 1/4 + 1/5), about 0.69, so the tone
    // stays within full scale.
    for (int i = 0; i < length; ++i)
        for (int k = 1; k <= 5; ++k)
            audio.getWritePointer (0)[i] +=
                0.3f * (float) std::sin (juce::MathConstants<double>::twoPi * cyclesPerSample * k * i) / (float) k;

    return audio;
}
} // namespace

TEST (MipSet, keepsEachLevelsHarmonicsAndNoOffset)
{
    // The highest harmonic kept in each level. From 974 on it halves every two levels, rounded
    // down: 974, 487, 243, 121.
    constexpr int limits[] { 1024, 1024, 1024, 1024, 974, 689, 487, 344, 243, 172, 121, 86, 60, 43, 30, 21, 15, 10, 7, 5, 3, 2, 1, 1 };
    WaveFrames frames (2);
    // An impulse has a flat spectrum: a height of half a frame puts that value in every bin, which
    // measureHarmonics scales to 1. Frame 0 stays silent.
    frames[1][0] = waveFrameSize / 2; // every harmonic at 1
    const MipSet set (frames, {});

    for (size_t level = 0; level < MipSet::numLevels; ++level)
    {
        // Skips the silent frame; the levels of a frame lie one after another.
        const auto amplitudes = measureHarmonics (set.left() + MipSet::valuesPerFrame + level * waveFrameSize);

        // Bin 0 must be 0 although the impulse has an offset, so the set has to remove it.
        for (int k = 0; k <= 1024; ++k)
            ASSERT_NEAR (amplitudes[(size_t) k], k >= 1 && k <= limits[level] ? 1.0f : 0.0f, 0.001f) << level << " " << k;
    }

    // Infinity selects the top level, where only the first harmonic is left, a cosine that peaks
    // at the impulse.
    const auto top = pickWaveTableMipLevels (std::numeric_limits<float>::infinity());
    // Position 2 lies past the last frame and reads as frame 1, where half a cycle back the cosine
    // is -1. The set was built without right frames, so right() has to give the left ones.
    EXPECT_NEAR (sampleWaveTable (set.right(), 2, 2.0f, -0.5, top), -1.0f, 0.001f);
    // A quarter of the way from the silent frame to frame 1, at the peak: 0.25 * 1.
    EXPECT_NEAR (sampleWaveTable (set.left(), 2, 0.25f, 1.0, top), 0.25f, 0.001f);
    // NaN fails every comparison, yet it must still lead to a valid level.
    EXPECT_EQ (pickWaveTableMipLevels (std::nanf ("")).levelB, 0);
    EXPECT_NEAR (pickWaveTableMipLevels (110.0f).blend, 0.5627f, 0.001f);
}

TEST (WaveTableData, tellsReadyMadeCyclesFromOtherSounds)
{
    struct Case
    {
        const char* what;
        double cyclesPerFrame;
        int length;
        double rate;
        int numFrames;
        bool isStereo;
    };

    // The first case holds 600 * 3.4 / 2048, or about 0.996 cycles, and becomes a single frame.
    // With 10.5 cycles per 2048 samples, neighbouring blocks don't hold whole cycles, so a length
    // of four frames alone must not make a tone a table.
    for (const auto& c : { Case { "one short cycle", 3.4, 600, 44100, 1, false },
                           Case { "cycles", 1, 6 * 2048, 44100, 6, false },
                           Case { "cycles of the third harmonic", 3, 6 * 2048, 44100, 6, false },
                           Case { "a tone that happens to have such a length", 10.5, 4 * 2048, 44100, 16, true },
                           Case { "cycles in a file of another rate", 1, 4 * 2048, 48000, 4, false },
                           Case { "cycles that were converted to another rate", 2048 / 4096.0, 4 * 4096, 88200, 4, false },
                           Case { "a tone at another rate", 10.5, 4 * 2048, 48000, 13, true },
                           Case { "too short to analyse", 10, 4095, 44100, 0, false } })
    {
        WaveTableData data;
        EXPECT_EQ (data.loadFromFile (AudioFileOnDisk ("x.wav", makeTone (c.cyclesPerFrame / 2048, c.length), c.rate).file),
                   c.numFrames > 0);
        EXPECT_EQ (data.getNumFrames(), c.numFrames) << c.what;
        EXPECT_EQ (! data.framesRight.empty(), c.isStereo) << c.what;

        if (c.numFrames > 0 && ! c.isStereo)
        {
            // The tone peaks below 0.69 in the file, so loading must have scaled it up.
            EXPECT_FLOAT_EQ (findPeak (data.framesLeft[0]), 1.0f) << c.what;
        }
    }
}

TEST (WaveTableData, cutsBanksOfDifferingCyclesAndResynthesisesNotesOfSuchALength)
{
    using Function = std::function<double (double)>;
    const auto sine = [] (double cycles) { return std::sin (juce::MathConstants<double>::twoPi * cycles); };
    const auto saw = [] (double cycles) { return 2.0 * (cycles - std::floor (cycles)) - 1.0; };
    const auto pulse = [] (double cycles, double width) { return cycles - std::floor (cycles) < width ? 1.0 : -1.0; };
    const auto vowel = [] (double cycles) {
        const double fromPeak = cycles - std::round (cycles);
        return std::exp (-200.0 * fromPeak * fromPeak) * std::cos (60.0 * fromPeak);
    };
    // A fixed seed makes the noise the same on every run.
    juce::Random random (5);

    const std::array<Function, 7> shapes { sine,
                                           [] (double x) { return 1.0 - 4.0 * std::abs (x - std::floor (x) - 0.5); },
                                           saw,
                                           [&] (double x) { return pulse (x, 0.5); },
                                           [&] (double x) { return pulse (x, 0.25); },
                                           [&] (double x) { return pulse (x, 0.1); },
                                           [&] (double x) { return sine (2.0 * x); } };

    struct Case
    {
        const char* what;
        int numFrames;
        bool isBank;
        Function valueAt; // the time counts in frames
    };

    // Every case is a whole number of frames long, so only the content can tell the banks from the
    // notes. The whole part of t picks the frame: the pulses narrow from 0.5 to 0.075 over 256
    // frames, and the synchronised saw goes from 1 to 8 cycles per frame. The pluck, with 10.2
    // cycles per frame, ignores the frame borders.
    for (const auto& c : {
             Case { "three shapes", 3, true, [&] (double t) { return shapes[(size_t) t + 1](t); } },
             Case { "seven shapes", 7, true, [&] (double t) { return shapes[(size_t) t](t); } },
             Case { "pulses", 256, true, [&] (double t) { return pulse (t, 0.5 - std::floor (t) / 600.0); } },
             Case { "a synchronised saw", 64, true, [&] (double t) { return saw ((t - std::floor (t)) * (1.0 + std::floor (t) / 9.0)); } },
             Case { "sung vowels", 12, true, vowel },
             Case { "a pluck", 8, false, [&] (double t) { return std::exp (-t / 4.0) * (sine (10.2 * t) + 0.5 * saw (20.43 * t)); } },
             Case { "a voice", 32, false, [&] (double t) { return saw (12.0 * t + 0.2 * sine (t / 4.0)) + sine (60.0 * t); } },
             Case { "a chord", 16, false, [&] (double t) { return saw (6.08 * t) + saw (7.66 * t) + saw (9.11 * t); } },
             Case { "noise", 8, false, [&] (double) { return 2.0 * random.nextDouble() - 1.0; } },
         })
    {
        juce::AudioBuffer<float> audio (1, c.numFrames * waveFrameSize);

        for (int i = 0; i < audio.getNumSamples(); ++i)
            audio.setSample (0, i, 0.3f * (float) c.valueAt ((double) i / waveFrameSize));

        for (const double rate : { 44100.0, 48000.0 })
        {
            WaveTableData data;
            ASSERT_TRUE (data.loadFromFile (AudioFileOnDisk ("x.wav", audio, rate).file)) << c.what;
            EXPECT_EQ (data.framesRight.empty(), c.isBank) << c.what << rate;
            // A resynthesised sound must also end up with a different number of frames than its
            // length suggests.
            EXPECT_EQ (data.getNumFrames() == c.numFrames, c.isBank) << c.what << rate;
        }
    }
}

TEST (WaveTableData, aLongSoundIsNotTakenForCyclesBecauseItWasCutShort)
{
    // The 7 extra samples keep the length from being a multiple of 2048, which must still count
    // after the sound is limited to 1024 frames.
    juce::AudioBuffer<float> audio (1, 520 * 2048 + 7);
    audio.clear();
    WaveTableData data;
    ASSERT_TRUE (data.loadFromFile (AudioFileOnDisk ("x.wav", audio, 44100).file));
    EXPECT_EQ (data.getNumFrames(), 1024);
    // Silence must stay exactly zero; a NaN from scaling by a zero peak would fail here.
    EXPECT_EQ (findPeak (data.framesRight[5]), 0.0f);
}

TEST (WaveTableData, aResynthesisedFrameHasTheSoundsHarmonics)
{
    // The second name claims A6, note 105 or 3520 Hz, but the tone is at 220 Hz. Both must give
    // the same harmonics, so a wrong name can't override the sound.
    for (const auto* name : { "tone.wav", "tone A6.wav" })
    {
        WaveTableData data;
        ASSERT_TRUE (data.loadFromFile (AudioFileOnDisk (name, makeTone (220.0 / 48000, 20001), 48000).file));
        const auto amplitudes = measureHarmonics (data.framesLeft[10].data());

        // Dividing by the first harmonic cancels the loader's scaling. Harmonics 6 to 8 are absent
        // from the tone and must stay near 0.
        for (size_t k = 2; k <= 8; ++k)
            EXPECT_NEAR (amplitudes[k] / amplitudes[1], k <= 5 ? 1.0f / (float) k : 0.0f, 0.06f) << name << k;
    }
}

TEST (WaveTableData, aSeamIsBlendedAwayOverAsManyFramesAsItNeeds)
{
    for (const auto& [numFrames, numBlended] : { std::pair { 7, 0 }, { 8, 2 }, { 64, 16 } })
    {
        WaveFrames frames ((size_t) numFrames);

        // Makes each frame unique, so that any blending shows up in the comparison.
        for (size_t f = 0; f < frames.size(); ++f)
            frames[f][9] = (float) f;

        WaveTableData data;
        data.setFrames (frames);
        // Counts from the first changed frame to the end. With 64 frames, 0 to 47 stay as they
        // were and 48 to 63 change, the last becoming equal to frame 0 so that the table closes on
        // itself.
        EXPECT_EQ (frames.end() - std::ranges::mismatch (frames, data.framesLeft).in1, numBlended);
        EXPECT_EQ (data.framesLeft.back() == frames.front(), numBlended > 0);
    }
}

TEST (NoteNames, areFoundInFileNames)
{
    // C3 is 60, so A#1 is 36 + 10 = 46. Without a digit the octave is 3, as in Am, while the 7 of
    // Cmaj7 counts as one. F9 would be 137, above the MIDI limit of 127, and gives -1 like a name
    // without a note.
    for (const auto& [name, note] : { std::pair { "Pad_C3", 60 },
                                      { "Bass A#1 minor.wav", 46 },
                                      { "x-Am.wav", 69 },
                                      { "Cmaj7", 108 },
                                      { "db4", 73 },
                                      { "F9", -1 },
                                      { "CM", -1 },
                                      { "loop.c", -1 },
                                      { "Imported/A1 Bass.wav", 45 },
                                      { "Imported/Bass A1(2).wav", 45 },
                                      { "", -1 } })
        EXPECT_EQ (parseNoteFromName (name), note) << name;
}
