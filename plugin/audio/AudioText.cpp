// SPDX-License-Identifier: AGPL-3.0-or-later
#include "plugin/audio/AudioText.h"

#include "plugin/services/LivingObjects.h"

namespace halcyne
{

namespace
{
// Turns audio into Base64 text of a 16-bit stereo FLAC stream and back. encode() first brings the
// audio to two channels, a rate that FLAC can name and full scale, and decode() passes the stream
// through the checks of readAudio(). Both end in make(), which enters the result in livingTexts;
// decode() searches there first, so a text that is found need not be unpacked again. Failure is a
// null pointer.
constexpr int bitsPerSample = 16;
constexpr int compressionLevel = 5;

LivingObjects<AudioText> livingTexts;

/** A FLAC frame names its rate in 16 bits, as hertz or as tens of hertz. */
double nearestFlacRate (double rate)
{
    constexpr double largestField = 65535.0;

    // Halves until the rate fits: 768,000 becomes 384,000.
    if (rate > 10.0 * largestField)
        return nearestFlacRate (rate / 2.0);

    // 44,100 fits as hertz. 96,004 does not, and is rounded to tens, 96,000.
    return rate > largestField ? 10.0 * std::round (rate / 10.0) : std::round (rate);
}

juce::String toFlacText (const juce::AudioBuffer<float>& audio, double sampleRate)
{
    juce::MemoryBlock bytes;
    std::unique_ptr<juce::OutputStream> stream = std::make_unique<juce::MemoryOutputStream> (bytes, false);
    auto writer = juce::FlacAudioFormat().createWriterFor (stream,
                                                           juce::AudioFormatWriterOptions()
                                                               .withSampleRate (sampleRate)
                                                               .withNumChannels (2)
                                                               .withBitsPerSample (bitsPerSample)
                                                               .withQualityOptionIndex (compressionLevel));

    if (writer == nullptr || ! writer->writeFromAudioSampleBuffer (audio, 0, audio.getNumSamples()))
        return {};

    writer.reset(); // completes the stream
    return juce::Base64::toBase64 (bytes.getData(), bytes.getSize());
}
} // namespace

AudioText::Pointer AudioText::make (juce::AudioBuffer<float> audio, double sampleRate, const juce::String& text)
{
    const std::shared_ptr<AudioText> made (new AudioText());
    made->buffer = std::move (audio);
    made->rate = sampleRate;
    made->base64 = text;
    // Added only once the text is set, since decode() compares the texts of the entries.
    livingTexts.add (made);
    return made;
}

AudioText::Pointer AudioText::encode (juce::AudioBuffer<float> audio, double sampleRate)
try
{
    // An infinite rate would make nearestFlacRate() call itself without end, and one below 0.5
    // would round to 0.
    if (audio.getNumSamples() < 1 || audio.getNumChannels() < 1 || ! std::isfinite (sampleRate) || sampleRate < 1.0)
        return nullptr;

    // Noted before setSize() changes the count. Channels beyond the second are dropped, and a mono
    // signal is copied to the new one.
    const bool isMono = audio.getNumChannels() == 1;
    audio.setSize (2, audio.getNumSamples(), true);

    if (isMono)
        audio.copyFrom (1, 0, audio, 0, 0, audio.getNumSamples());

    const double flacRate = nearestFlacRate (sampleRate);

    // Rounding to whole hertz is off by at most 0.5, so 44,100.4 is merely relabelled as 44,100.
    // Only larger steps, from rounding to tens or halving, are worth resampling.
    if (std::abs (flacRate - sampleRate) > 0.5)
        audio = resampled (audio, sampleRate, flacRate);

    // Comes after resampling, because interpolation can overshoot 1 and the 16-bit samples would
    // clip.
    fitToFullScale (audio);
    const auto text = toFlacText (audio, flacRate);
    return text.isNotEmpty() ? make (std::move (audio), flacRate, text) : nullptr;
}
catch (const std::bad_alloc&)
{
    return nullptr;
}

AudioText::Pointer AudioText::decode (const juce::String& text, juce::String* error)
try
{
    const auto fail = [error] (const char* message) {
        if (error != nullptr)
            *error = message;

        return nullptr;
    };

    // Texts of other audio differ within their first line, where FLAC keeps its length and checksum.
    if (auto living = livingTexts.find (
            [&] (const AudioText& audio, auto) { return std::strcmp (audio.text().toRawUTF8(), text.toRawUTF8()) == 0; }))
        return living;

    // Four characters hold three bytes, so 1,000 characters reserve 754.
    juce::MemoryOutputStream bytes (text.getNumBytesAsUTF8() / 4 * 3 + 4);

    if (! juce::Base64::convertFromBase64 (bytes, text))
        return fail ("Failed to decode base64 audio data.");

    // The input stream reads from bytes without copying them, so bytes must outlive the reader, as
    // the order of declaration ensures.
    const std::unique_ptr<juce::AudioFormatReader> reader (
        juce::FlacAudioFormat().createReaderFor (new juce::MemoryInputStream (bytes.getData(), bytes.getDataSize(), false), true));

    if (reader == nullptr)
        return fail ("Failed to decode FLAC audio data.");

    auto loaded = readAudio (*reader);
    // Keeps the text as it came instead of encoding again, so the same text is found in
    // livingTexts next time.
    return loaded.ok() ? make (std::move (loaded.audio), loaded.sampleRate, text) : fail ("Empty or invalid encoded audio.");
}
catch (const std::bad_alloc&)
{
    if (error != nullptr)
        *error = "Not enough memory for this audio file.";

    return nullptr;
}

} // namespace halcyne
