// SPDX-License-Identifier: AGPL-3.0-or-later
#include "tests/support/HostProgram.h"

#include "tests/support/Folders.h"

#include <gtest/gtest.h>

using namespace halcyne;

// Runs the host program as a process of its own on the built plug-in bundle and hands back what it
// prints, the JSON it reports or the audio it renders. run and runWithDisplay put the command
// together and start carries it out. info and render add their options and go through run. All
// runs of one object share a temporary folder, which lasts until the object is destroyed.
static juce::String hostProgram()
{
    return juce::String (folders::build) + "/halcyne_host";
}

HostProgram::HostProgram (Edition edition)
    : bundle (juce::File (folders::build).getChildFile (juce::String (identityOf (edition).name) + ".vst3").getFullPathName()),
      folder (juce::File::createTempFile ("halcyne-host"))
{
    // createTempFile only picks an unused name, so the folder still has to be made.
    folder.createDirectory();
}

HostProgram::~HostProgram()
{
    folder.deleteRecursively();
}

juce::String HostProgram::start (juce::StringArray command)
{
    juce::ChildProcess process;

    // Captures standard output alone, so that messages on the error stream do not get into the
    // JSON that info parses.
    if (! process.start (command, juce::ChildProcess::wantStdOut))
    {
        ADD_FAILURE() << "Could not start " << command[0];
        return {};
    }

    const auto output = process.readAllProcessOutput();
    process.waitForProcessToFinish (-1);
    // A failed run is reported with its command, and the caller still gets the output.
    EXPECT_EQ (process.getExitCode(), 0u) << command.joinIntoString (" ") << "\n"
                                          << output;
    return output;
}

juce::String HostProgram::run (const juce::StringArray& options)
{
    juce::StringArray command { hostProgram(), bundle, "--folder", folder.getFullPathName() };
    command.addArray (options);
    return start (command);
}

juce::String HostProgram::runWithDisplay (const juce::StringArray& options)
{
    // The script comes first and takes the whole command of the host as its arguments.
    juce::StringArray command { juce::String (folders::source) + "/tests/support/with-display",
                                hostProgram(),
                                bundle,
                                "--folder",
                                folder.getFullPathName() };
    command.addArray (options);
    return start (command);
}

// Takes a copy of the options, as it adds one of its own.
juce::var HostProgram::info (juce::StringArray options)
{
    options.add ("--info");
    return juce::JSON::parse (run (options));
}

juce::AudioBuffer<float> HostProgram::render (juce::StringArray options)
{
    options.addArray ({ "--render", "rendered.wav" });
    // A failed run is already reported by start, so the result needs no check here.
    run (options);

    juce::AudioBuffer<float> audio;
    // The reader takes over the stream, hence the release.
    const std::unique_ptr<juce::AudioFormatReader> reader (
        juce::WavAudioFormat().createReaderFor (file ("rendered.wav").createInputStream().release(), true));

    // Without a readable file the buffer stays at 0 samples.
    if (reader != nullptr)
    {
        audio.setSize (2, static_cast<int> (reader->lengthInSamples));
        reader->read (&audio, 0, audio.getNumSamples(), 0, true, true);
    }

    return audio;
}

void HostProgram::writeSine (const juce::String& name, float level, int rate)
{
    // As many samples as the rate, so the file lasts exactly one second and holds 440 whole
    // cycles.
    juce::AudioBuffer<float> audio (2, rate);

    for (int i = 0; i < audio.getNumSamples(); ++i)
        for (int channel = 0; channel < 2; ++channel)
            audio.setSample (
                channel,
                i,
                level
                    * std::sin (juce::MathConstants<float>::twoPi * 440.0f * static_cast<float> (i) / static_cast<float> (rate)));

    std::unique_ptr<juce::OutputStream> stream = file (name).createOutputStream();
    const auto options = juce::AudioFormatWriterOptions {}.withSampleRate (rate).withNumChannels (2).withBitsPerSample (24);
    // The writer is a temporary object, so the file is complete when this statement ends and a
    // host can read it.
    juce::WavAudioFormat().createWriterFor (stream, options)->writeFromAudioSampleBuffer (audio, 0, audio.getNumSamples());
}
