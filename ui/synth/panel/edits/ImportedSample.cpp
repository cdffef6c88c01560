// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/synth/panel/edits/ImportedSample.h"

#include "plugin/WholeFile.h"

namespace halcyne
{

namespace
{
// Reads a dropped audio file, cuts silence off its ends if asked to, and writes the result as a
// WAV. The constructor reads and trims, and a failed read leaves its error in getAudio().
// storeSample() writes to a file and storeWaveTable() to memory, both through write(), which
// copies the source's bytes if it is an uncut WAV and encodes the loaded audio otherwise. The
// source must therefore still be there when an uncut WAV is stored.
constexpr double longestWavSeconds = 600.0, longestConvertedSeconds = 60.0;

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

    // The report stays empty on this way out.
    if (! loaded.ok() || ! (trim.start || trim.tail))
        return;

    const auto kept = detectSilenceBounds (loaded.audio, loaded.sampleRate, trim);
    report = describeTrim (kept, loaded.audio.getNumSamples(), loaded.sampleRate);

    if (kept.getLength() < loaded.audio.getNumSamples())
    {
        loaded.audio = cutOut (loaded.audio, kept);
        loaded.framesInFile = kept.getLength();
        // The bytes of the source no longer match the cut audio, so write() has to encode it.
        isCopiedAsItIs = false;
    }
}

juce::String ImportedSample::getName() const
{
    // "beat.mp3" becomes "Imported/beat.wav", as anything but a WAV is converted.
    return "Imported/" + (isCopiedAsItIs ? source.getFileName() : source.getFileNameWithoutExtension() + ".wav");
}

juce::String ImportedSample::storeSample (const juce::File& waveTableFolder) const
{
    const auto wanted = waveTableFolder.getChildFile (getName());

    // With the dot, the framework doesn't take a tilde in front for somebody's home folder.
    const auto target =
        wanted.getParentDirectory().getNonexistentChildFile ("./" + wanted.getFileNameWithoutExtension(), wanted.getFileExtension());
    // The folder has to exist before the file is written. Creating one that is there already also
    // counts as success.
    const bool isStored = target.getParentDirectory().createDirectory().wasOk()
                          && writeWholeFile (target, [this] (juce::OutputStream& out) { return write (out); });

    // Forward slashes keep the name the same on Windows as elsewhere.
    return isStored ? target.getRelativePathFrom (waveTableFolder).replaceCharacter ('\\', '/') : juce::String();
}

SavedWaveTable ImportedSample::storeWaveTable (WaveTableLibrary& library) const
{
    juce::MemoryOutputStream bytes;

    if (! write (bytes))
        return {};

    SavedWaveTable table { getName(), WaveTableAudio::of (juce::Base64::toBase64 (bytes.getData(), bytes.getDataSize())) };
    return table.settleIn (library) >= 0 ? table : SavedWaveTable();
}

bool ImportedSample::write (juce::OutputStream& out) const
{
    if (isCopiedAsItIs)
    {
        juce::FileInputStream in (source);
        // -1 copies to the end of the stream. Comparing the count with the length turns a copy
        // that broke off into a failure.
        return in.openedOk() && out.writeFromInputStream (in, -1) == in.getTotalLength();
    }

    // At most two channels are written, however many the file has.
    return writeWav (loaded.audio, juce::jmin (2, loaded.channelsInFile), loaded.sampleRate, out);
}

} // namespace halcyne
