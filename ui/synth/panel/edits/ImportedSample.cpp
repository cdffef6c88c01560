// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/synth/panel/edits/ImportedSample.h"

namespace halcyne
{

namespace
{
constexpr double longestWavSeconds = 600.0, longestConvertedSeconds = 60.0;
constexpr int bitsPerSample = 24;

bool holdsFrames (const juce::File& file, juce::int64 numFrames)
{
    const std::unique_ptr<juce::AudioFormatReader> reader (juce::WavAudioFormat().createReaderFor (new juce::FileInputStream (file), true));
    return reader != nullptr && reader->lengthInSamples == numFrames
           && file.getSize() > numFrames * reader->numChannels * (bitsPerSample / 8);
}

juce::AudioBuffer<float> cutOut (const juce::AudioBuffer<float>& audio, juce::Range<int> frames)
{
    juce::AudioBuffer<float> part (audio.getNumChannels(), frames.getLength());

    for (int channel = 0; channel < audio.getNumChannels(); ++channel)
        part.copyFrom (channel, 0, audio, channel, frames.getStart(), frames.getLength());

    return part;
}
} // namespace

ImportedSample::ImportedSample (const juce::File& file, TrimChoice trim) : source (file), isCopiedAsItIs (file.hasFileExtension ("wav"))
{
    loaded = readAudioFile (source, { isCopiedAsItIs ? longestWavSeconds : longestConvertedSeconds });

    if (loaded.ok() && loaded.audio.getNumSamples() < 2)
        loaded.error = "Empty or invalid audio file.";

    if (! loaded.ok() || ! (trim.start || trim.tail))
        return;

    const auto kept = detectSilenceBounds (loaded.audio, loaded.sampleRate, trim);
    report = describeTrim (kept, loaded.audio.getNumSamples(), loaded.sampleRate);

    if (kept.getLength() < loaded.audio.getNumSamples())
    {
        loaded.audio = cutOut (loaded.audio, kept);
        loaded.framesInFile = kept.getLength();
        isCopiedAsItIs = false;
    }
}

juce::String ImportedSample::store (const juce::File& waveTableFolder, SameName sameName) const
{
    const auto folder = waveTableFolder.getChildFile ("Imported");
    auto target = folder.getChildFile (isCopiedAsItIs ? source.getFileName() : source.getFileNameWithoutExtension() + ".wav");

    if (sameName == SameName::keepBoth)
        target = target.getNonexistentSibling();

    // No scan takes the unfinished file for a table, as it has another ending.
    const juce::TemporaryFile unfinished (target, folder.getChildFile (juce::Uuid().toString() + ".part"));

    if (folder.createDirectory().failed() || ! writeTo (unfinished.getFile()) || ! unfinished.overwriteTargetFileWithTemporary())
        return {};

    return target.getRelativePathFrom (waveTableFolder).replaceCharacter ('\\', '/');
}

bool ImportedSample::writeTo (const juce::File& file) const
{
    if (isCopiedAsItIs)
        return source.copyFileTo (file) && file.getSize() == source.getSize();

    const int numFrames = loaded.audio.getNumSamples();
    const auto options = juce::AudioFormatWriterOptions()
                             .withSampleRate (loaded.sampleRate)
                             .withNumChannels (juce::jmin (2, loaded.channelsInFile));
    std::unique_ptr<juce::OutputStream> stream = file.createOutputStream();
    auto writer = stream != nullptr ? juce::WavAudioFormat().createWriterFor (stream, options.withBitsPerSample (bitsPerSample)) : nullptr;

    if (writer == nullptr || ! writer->writeFromFloatArrays (loaded.audio.getArrayOfReadPointers(), writer->getNumChannels(), numFrames))
        return false;

    writer.reset();
    return holdsFrames (file, numFrames);
}

} // namespace halcyne
