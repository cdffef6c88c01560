// SPDX-License-Identifier: AGPL-3.0-or-later
#include "plugin/audio/AudioText.h"

#include "tests/support/AudioFileOnDisk.h"
#include "tests/support/TestSignals.h"

using namespace halcyne;

TEST (AudioFiles, readsEveryFormat)
{
    const auto tone = signals::sine (440.0, 44100.0, 8000);

    for (const auto* name : { "a.wav", "a.aiff", "a.flac", "a.ogg" })
    {
        // The temporary keeps its file on disk until the end of this statement, so the reading
        // must be done within it.
        const auto loaded = readAudioFile (AudioFileOnDisk (name, tone, 44100.0).file);
        ASSERT_TRUE (loaded.ok()) << name;
        EXPECT_EQ (loaded.sampleRate, 44100.0);
        // Levels are compared instead of samples because Ogg Vorbis is lossy. The tolerance has to
        // cover that.
        EXPECT_NEAR (signals::rms (loaded.audio, 1), signals::rms (tone), 0.02f) << name;
    }

    // Silent frames: MPEG-1 layer 3 with 128 kbit/s at 44.1 kHz, and MPEG-2 layers 3 and 2 with 64 kbit/s at 22.05 kHz.
    for (const auto& [version, rates, frameSize, samplesPerFrame] :
         { std::tuple { 0xfb, 0x90, 417, 1152 }, { 0xf3, 0x80, 208, 576 }, { 0xf5, 0x80, 417, 1152 } })
    {
        const juce::TemporaryFile mp3 (".mp3");
        // The frame sizes follow from the bit rate: 144 * 128000 / 44100 is 417.96, cut to 417.
        // MPEG-2 layer 3 has half the samples in a frame, so 72 * 64000 / 22050 gives 208.
        std::vector<juce::uint8> frame { 0xff, (juce::uint8) version, (juce::uint8) rates };
        // The bytes after the header are filled with zeros, which makes the frame silent.
        frame.resize ((size_t) frameSize);

        for (int i = 0; i < 20; ++i)
            mp3.getFile().appendData (frame.data(), frame.size());

        // No frame may be lost at either end, so the first case must give 20 * 1152 = 23040
        // samples.
        EXPECT_EQ (readAudioFile (mp3.getFile()).audio.getNumSamples(), 20 * samplesPerFrame);
    }

    // Noise at 8 kHz. The first frame has a byte more than the others, from which the framework concludes that there are 19.
    juce::MemoryOutputStream noise;
    juce::Base64::convertFromBase64 (
        noise, "/+MYxAAOgA72MBgAAIlG7qlBRqSIiqGoioDGAoebMA5nSwx8VPky84GhCqFs7GLDiSjWBHFWoNkEtSh39KTq10K/eu1n0+lM");
    auto frame = noise.getMemoryBlock();
    const juce::TemporaryFile mp3 (".mp3");

    for (int i = 0; i < 20; ++i)
    {
        constexpr char isPadded = 2;
        // The padding bit tells a decoder that the frame is one byte longer. It is set for the
        // first frame and cleared for the others, whatever the source bytes say.
        frame[2] = (char) (i == 0 ? frame[2] | isPadded : frame[2] & ~isPadded);
        mp3.getFile().appendData (frame.getData(), frame.getSize());

        // Appends the terminating zero of the empty literal, which is the byte that the padding
        // bit announced.
        if (i == 0)
            mp3.getFile().appendData ("", 1);
    }

    // Trusting the estimate of 19 frames would give 10944 samples instead of 11520.
    EXPECT_EQ (readAudioFile (mp3.getFile()).audio.getNumSamples(), 20 * 576);
}

TEST (AudioFiles, makesWildAudioSafe)
{
    juce::AudioBuffer<float> wild (1, 4);
    std::ranges::copy (std::array { 4.0f, std::nanf (""), -HUGE_VALF, -1.0f }, wild.getWritePointer (0));
    const auto loaded = readAudioFile (AudioFileOnDisk ("a.wav", wild, 48000.0).file);

    // Values that are not finite become 0, then the rest is divided by the largest magnitude: 4
    // becomes 1 and -1 becomes -0.25. Clipping would have left -1 as it was. The file has one
    // channel, and it appears in both channels of the result.
    for (int channel : { 0, 1 })
        EXPECT_EQ (std::vector (loaded.audio.getReadPointer (channel), loaded.audio.getReadPointer (channel) + 4),
                   (std::vector { 1.0f, 0.0f, 0.0f, -0.25f }));
}

TEST (AudioFiles, refusesAndLimits)
{
    const auto noise = signals::noise (3000);
    juce::AudioBuffer<float> tooWide (65, 10);
    // A new buffer holds undefined samples. Clearing them leaves the 65 channels as the one odd
    // thing about this file.
    tooWide.clear();

    // One hertz below the lowest rate in use here: the same noise at 1000 Hz is read further down.
    EXPECT_FALSE (readAudioFile (AudioFileOnDisk ("a.wav", noise, 999.0).file).ok());
    EXPECT_FALSE (readAudioFile (AudioFileOnDisk ("a.wav", noise, 800000.0).file).ok());
    EXPECT_FALSE (readAudioFile (AudioFileOnDisk ("a.wav", tooWide, 48000.0).file).ok());
    EXPECT_EQ (readAudioFile ({}).error, "Unsupported or invalid audio file.");

    // Two seconds at 1000 Hz allow 2000 of the 3000 frames. The count for the file stays at 3000,
    // so a caller can say how much was left out.
    const auto cut = readAudioFile (AudioFileOnDisk ("a.wav", noise, 1000.0).file, { .seconds = 2.0 });
    EXPECT_TRUE (cut.isTruncated());
    EXPECT_EQ (cut.audio.getNumSamples(), 2000);
    EXPECT_EQ (cut.framesInFile, 3000);
}

TEST (AudioFiles, refusesAnAiffThatBreaksOffOrHasOddSamples)
{
    // Where the 16-bit sample size lies when the COMM chunk comes first: 12 bytes of FORM header,
    // 8 of chunk header, 2 for the channels and 4 for the number of frames.
    constexpr int sampleSizeAt = 26;
    const AudioFileOnDisk aiff ("a.aiff", signals::noise (3000), 44100.0);
    juce::MemoryBlock whole;
    ASSERT_TRUE (aiff.file.loadFileAsData (whole));

    // The first two files lose their last 100 bytes, while the other two are complete and differ
    // in the sample size alone. The low byte of 0x7f10 is 16, so a reader has to look at both
    // bytes to refuse it.
    for (const auto& [sampleSize, numMissing] : { std::pair { 24, 100 }, { 7, 100 }, { 12, 0 }, { 0x7f10, 0 } })
    {
        aiff.file.replaceWithData (whole.getData(), whole.getSize());
        EXPECT_TRUE (readAudioFile (aiff.file).ok()) << "what its reader leaves in memory must not help the next one";

        auto bytes = whole;
        // AIFF is big-endian, so the high byte goes first.
        bytes[sampleSizeAt] = (char) (sampleSize >> 8);
        bytes[sampleSizeAt + 1] = (char) sampleSize;
        aiff.file.replaceWithData (bytes.getData(), bytes.getSize() - (size_t) numMissing);
        EXPECT_EQ (readAudioFile (aiff.file).error, "Empty or invalid audio file.") << sampleSize;
    }
}

TEST (AudioText, decodesOnlyWhatNobodyHolds)
{
    const auto noise = signals::noise (5000);
    auto encoded = AudioText::encode (noise, 96000.0);
    // Going through a std::string gives a text with storage of its own, so decode() has to
    // recognise it by its content. It also outlives the encoded object.
    const juce::String text (encoded->text().toStdString());
    // This compares pointers: while somebody holds the audio, decoding its text returns that same
    // object.
    EXPECT_EQ (AudioText::decode (text), encoded);

    // Lets go of the last holder, so that the next call really has to decode.
    encoded.reset();
    const auto decoded = AudioText::decode (text);
    EXPECT_EQ (decoded->sampleRate(), 96000.0);
    EXPECT_EQ (decoded->text(), text);
    // The limit is slightly more than one step of 16-bit audio, which is 1 / 32768.
    EXPECT_LT (signals::difference (decoded->audio(), noise), 1.0f / 32000.0f);
}

TEST (AudioText, keepsTheDurationAtEveryRate)
{
    // FLAC stores its rate in whole hertz, so 44100.5 can't be kept as it is.
    for (const double rate : { 1000.0, 44100.5, 88201.0, 768000.0 })
    {
        const auto text = AudioText::encode (signals::noise (4000), rate)->text();
        const auto decoded = AudioText::decode (text);
        // Frames over the decoded rate give seconds, and the original rate turns these back into
        // frames. 2000 frames at half the rate would pass as well, since it is the duration that
        // must hold.
        EXPECT_NEAR (decoded->numFrames() / decoded->sampleRate() * rate, 4000.0, 2.0) << rate;
    }
}

TEST (AudioText, saysWhyItFails)
{
    juce::MemoryOutputStream flac;
    juce::Base64::convertFromBase64 (flac, AudioText::encode (signals::noise (100), 48000.0)->text());
    auto boastful = flac.getMemoryBlock();
    // The stream holds 100 frames but now claims more than two billion, 0x7f000000 being
    // 2130706432. Decoding has to end with an error instead of believing that number.
    boastful[22] = 0x7f; // the highest whole byte of the stream's length

    const std::pair<juce::String, const char*> cases[] {
        { "no base64!", "Failed to decode base64 audio data." },
        { "", "Failed to decode FLAC audio data." },
        { "AAAABBBB", "Failed to decode FLAC audio data." },
        { juce::Base64::toBase64 (boastful.getData(), boastful.getSize()), "Empty or invalid encoded audio." },
    };

    // Each text fails at its own stage, and the message must name it: base64 first, then FLAC,
    // then the audio itself. "AAAABBBB" passes the first stage but is no FLAC stream.
    for (const auto& [text, message] : cases)
    {
        juce::String error;
        EXPECT_EQ (AudioText::decode (text, &error), nullptr);
        EXPECT_EQ (error, message);
    }
}
