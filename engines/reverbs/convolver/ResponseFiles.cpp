// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/reverbs/convolver/ResponseFiles.h"

#include "plugin/audio/AudioFiles.h"
#include "plugin/WholeFile.h"

namespace halcyne
{

// Reads a response from an audio file, after holding the length that the file claims against a
// limit, and writes one as WAV through a helper for whole files.
std::optional<ImpulseResponse> readImpulseResponse (const juce::File& file)
{
    juce::AudioFormatManager formats;
    formats.registerBasicFormats();
    const std::unique_ptr<juce::AudioFormatReader> reader (formats.createReaderFor (file));

    // Multiplying avoids a division by the rate: at a rate of 0, a length above 0 is over the
    // limit.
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

    // The response came by value, so the caller's audio isn't scaled.
    fitToFullScale (response.audio);
    return writeWholeFile (file, [&] (juce::OutputStream& out) { return writeWav (response.audio, 2, response.sampleRate, out); });
}

} // namespace halcyne
