// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/reverbs/convolver/ResponseFiles.h"

#include "plugin/audio/AudioFiles.h"
#include "plugin/WholeFile.h"

namespace halcyne
{

std::optional<ImpulseResponse> readImpulseResponse (const juce::File& file)
{
    juce::AudioFormatManager formats;
    formats.registerBasicFormats();
    const std::unique_ptr<juce::AudioFormatReader> reader (formats.createReaderFor (file));

    if (reader == nullptr || (double) reader->lengthInSamples > AudioLimit().seconds * reader->sampleRate)
        return {};

    if (auto loaded = readAudio (*reader); loaded.ok())
        return ImpulseResponse { std::move (loaded.audio), loaded.sampleRate };

    return {};
}

bool writeImpulseResponse (ImpulseResponse response, const juce::File& file)
{
    if (response.length() < 1 || file.isDirectory())
        return false;

    fitToFullScale (response.audio);

    // In memory first: a writer can't tell whether the end of its file has reached the disk.
    juce::MemoryBlock bytes;
    std::unique_ptr<juce::OutputStream> stream = std::make_unique<juce::MemoryOutputStream> (bytes, false);
    const auto options = juce::AudioFormatWriterOptions().withSampleRate (response.sampleRate).withNumChannels (2);
    auto writer = juce::WavAudioFormat().createWriterFor (stream, options.withBitsPerSample (24));

    if (writer == nullptr || ! writer->writeFromAudioSampleBuffer (response.audio, 0, response.length()))
        return false;

    writer.reset();
    return writeWholeFile (file, [&] (juce::OutputStream& out) { return out.write (bytes.getData(), bytes.getSize()); });
}

} // namespace halcyne
