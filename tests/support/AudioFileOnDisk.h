// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_audio_formats/juce_audio_formats.h>

/** An audio file in a temporary folder of its own, in the format that its name says. WAV holds floats, as they are. */
struct AudioFileOnDisk
{
    // The path of the file is built from the folder, so the folder must stay the first of the two
    // members. It has to exist on disk before anything is written.
    AudioFileOnDisk (const juce::String& name, const juce::AudioBuffer<float>& audio, double sampleRate) : file (folder.getChildFile (name))
    {
        folder.createDirectory();
        write (audio, sampleRate);
    }

    ~AudioFileOnDisk() { folder.deleteRecursively(); }

    void write (const juce::AudioBuffer<float>& audio, double sampleRate) const
    {
        juce::AudioFormatManager formats;
        formats.registerBasicFormats();
        // An output stream on an existing file appends to it, so a second write needs the old file
        // gone.
        file.deleteFile();

        // The name needs an extension that one of the basic formats knows, as the result is not
        // checked.
        auto* format = formats.findFormatForFileExtension (file.getFileExtension());
        std::unique_ptr<juce::OutputStream> stream = file.createOutputStream();
        const auto options = juce::AudioFormatWriterOptions().withSampleRate (sampleRate).withNumChannels (audio.getNumChannels());

        // Takes the last bit depth that the format offers. The writer completes the file when it
        // is destroyed, at the end of this statement.
        if (const auto writer = format->createWriterFor (stream, options.withBitsPerSample (format->getPossibleBitDepths().getLast())))
            writer->writeFromAudioSampleBuffer (audio, 0, audio.getNumSamples());
    }

    // The random part of the name keeps test programs that run at the same time out of each
    // other's folders.
    const juce::File folder =
        juce::File::getSpecialLocation (juce::File::tempDirectory).getChildFile ("halcyne-" + juce::Uuid().toString());
    const juce::File file;
};
