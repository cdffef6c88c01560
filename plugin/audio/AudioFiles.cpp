// SPDX-License-Identifier: AGPL-3.0-or-later
#include "plugin/audio/AudioFiles.h"

#include <array>
#include <cstring>
#include <span>

namespace halcyne
{

namespace
{
constexpr double lowestRate = 1000.0;
constexpr double highestRate = 768000.0;
constexpr unsigned maxChannels = 64;

/** Nothing packs tighter than silence in FLAC: 65,535 frames in about a dozen bytes. */
constexpr juce::int64 maxFramesPerByte = 8192;

LoadedAudio failure (const char* message)
{
    LoadedAudio result;
    result.error = message;
    return result;
}

/** Only FLAC reads samples of other than whole bytes. The other readers would hang, crash or return silence. */
bool hasKnownSampleSize (const juce::AudioFormatReader& reader)
{
    const auto bits = reader.bitsPerSample;
    return bits >= 8 && bits <= 32 && (bits % 8 == 0 || reader.getFormatName() == "FLAC file");
}

bool isPlausible (const juce::AudioFormatReader& reader)
{
    const auto numBytes = reader.input != nullptr ? reader.input->getTotalLength() : -1;
    const bool claimsTooMuch = numBytes >= 0 && reader.lengthInSamples / maxFramesPerByte > numBytes;

    return reader.lengthInSamples >= 1 && ! claimsTooMuch && reader.sampleRate >= lowestRate && reader.sampleRate <= highestRate
           && reader.numChannels >= 1 && reader.numChannels <= maxChannels && hasKnownSampleSize (reader);
}

/** Where an AIFF file has no whole sound chunk, its reader never learns where the sound begins, and reads from anywhere. */
bool hasWholeSound (const juce::AudioFormatReader& reader)
{
    if (reader.getFormatName() != "AIFF file")
        return true;

    auto& file = *reader.input;
    file.setPosition (4);
    const juce::int64 length = file.readIntBigEndian();
    const auto end = file.getPosition() + length;
    file.skipNextBytes (4);

    while (file.getPosition() < end && ! file.isExhausted())
    {
        const auto type = (juce::uint32) file.readInt();
        const auto chunkLength = (juce::uint32) file.readIntBigEndian();
        const auto chunkEnd = file.getPosition() + chunkLength;

        if (type == juce::ByteOrder::makeInt ('S', 'S', 'N', 'D'))
            return chunkEnd <= file.getTotalLength();

        file.setPosition (chunkEnd + (chunkEnd & 1));
    }

    return false;
}

/** Looks at the first frame's header, behind the file's tag. An MP3 file may hold layer 2 as well. */
bool holdsLayer3 (juce::InputStream& file)
{
    std::array<juce::uint8, 10> tag {};
    file.setPosition (0);
    file.read (tag.data(), (int) tag.size());
    const bool isTag = std::memcmp (tag.data(), "ID3", 3) == 0;
    file.setPosition (isTag ? (int) tag.size() + (tag[6] << 21 | tag[7] << 14 | tag[8] << 7 | tag[9]) : 0);

    for (int last = 0, next = 0; ! file.isExhausted(); last = next)
    {
        next = (juce::uint8) file.readByte();

        if (const int layer = 4 - (next >> 1 & 3); last == 0xff && next >= 0xe0 && layer < 4)
            return layer == 3;
    }

    return false;
}

/** The framework counts 1,152 samples for each frame of an MP3 file. At 24 kHz and below, those of layer 3 have only 576, and
    it adds as much silence as there is sound. Where it has guessed the number of frames too low, some sound is in the second half. */
void dropAddedSilence (LoadedAudio& loaded, const juce::AudioFormatReader& reader)
{
    if (reader.getFormatName() != "MP3 file" || reader.sampleRate > 24000.0 || ! holdsLayer3 (*reader.input))
        return;

    constexpr juce::int64 frameLength = 576;
    juce::int64 end = loaded.audio.getNumSamples();

    for (const auto half = reader.lengthInSamples / 2; end > half;)
    {
        const auto start = std::max (half, end - frameLength);

        if (loaded.audio.getMagnitude ((int) start, (int) (end - start)) > 0.0f)
            break;

        end = start;
    }

    if (end < loaded.audio.getNumSamples())
    {
        loaded.audio.setSize (2, (int) end, true, false, true);
        loaded.framesInFile = end;
    }
}
} // namespace

LoadedAudio readAudioFile (const juce::File& file, AudioLimit limit)
{
    juce::AudioFormatManager formats;
    formats.registerBasicFormats();

    const std::unique_ptr<juce::AudioFormatReader> reader (formats.createReaderFor (file));
    return reader != nullptr ? readAudio (*reader, limit) : failure ("Unsupported or invalid audio file.");
}

LoadedAudio readAudio (juce::AudioFormatReader& reader, AudioLimit limit)
{
    if (! isPlausible (reader) || ! hasWholeSound (reader))
        return failure ("Empty or invalid audio file.");

    LoadedAudio result;
    result.sampleRate = reader.sampleRate;
    result.channelsInFile = (int) reader.numChannels;
    result.framesInFile = reader.lengthInSamples;

    const auto numFrames = (int) std::min ({ (double) reader.lengthInSamples, limit.seconds * reader.sampleRate, (double) limit.frames });

    try
    {
        result.audio.setSize (2, numFrames, false, true);
    }
    catch (const std::bad_alloc&)
    {
        return failure ("Not enough memory for this audio file.");
    }

    // A FLAC, Ogg or MP3 file that breaks off is kept as far as it goes: readers fill the rest with silence.
    const int numRead = std::min (2, result.channelsInFile);
    reader.read (result.audio.getArrayOfWritePointers(), numRead, 0, numFrames);

    if (numRead == 1)
        result.audio.copyFrom (1, 0, result.audio, 0, 0, numFrames);

    dropAddedSilence (result, reader);
    fitToFullScale (result.audio);
    return result;
}

bool writeWav (const juce::AudioBuffer<float>& audio, int numChannels, double sampleRate, juce::OutputStream& out)
{
    // In memory first: a writer can't tell whether the end of its file has reached the disk.
    juce::MemoryBlock bytes;
    std::unique_ptr<juce::OutputStream> stream = std::make_unique<juce::MemoryOutputStream> (bytes, false);
    const auto options = juce::AudioFormatWriterOptions().withSampleRate (sampleRate).withNumChannels (numChannels);
    auto writer = juce::WavAudioFormat().createWriterFor (stream, options.withBitsPerSample (24));

    if (writer == nullptr || ! writer->writeFromFloatArrays (audio.getArrayOfReadPointers(), numChannels, audio.getNumSamples()))
        return false;

    writer.reset();
    return out.write (bytes.getData(), bytes.getSize());
}

void fitToFullScale (juce::AudioBuffer<float>& audio)
{
    const auto channel = [&] (int index) { return std::span (audio.getWritePointer (index), (size_t) audio.getNumSamples()); };

    for (int i = 0; i < audio.getNumChannels(); ++i)
        for (auto& sample : channel (i))
            sample = std::isfinite (sample) ? sample : 0.0f;

    if (const float peak = audio.getMagnitude (0, audio.getNumSamples()); peak > 1.0f)
        for (int i = 0; i < audio.getNumChannels(); ++i)
            for (auto& sample : channel (i))
                sample /= peak;
}

juce::AudioBuffer<float> resampled (const juce::AudioBuffer<float>& audio, double fromRate, double toRate)
{
    const int length = (int) std::ceil (audio.getNumSamples() * toRate / fromRate);
    juce::AudioBuffer<float> result (audio.getNumChannels(), length);

    for (int channel = 0; channel < audio.getNumChannels(); ++channel)
        juce::LagrangeInterpolator().process (fromRate / toRate,
                                              audio.getReadPointer (channel),
                                              result.getWritePointer (channel),
                                              length,
                                              audio.getNumSamples(),
                                              0);

    return result;
}

} // namespace halcyne
