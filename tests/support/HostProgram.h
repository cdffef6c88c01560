// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/Edition.h"
#include "plugin/Framework.h"

#include <ostream>

namespace halcyne
{

/** Names the edition in test reports. */
inline void PrintTo (Edition edition, std::ostream* stream)
{
    *stream << identityOf (edition).modeWord;
}

} // namespace halcyne

/** Runs halcyne_host on a built module, in a folder of its own that file names in
    the arguments refer to. A failing run fails the test and shows what was said. */
class HostProgram
{
public:
    explicit HostProgram (halcyne::Edition);
    ~HostProgram();

    juce::File file (const juce::String& name) const { return folder.getChildFile (name); }

    /** Runs the host with these options and returns what it printed. */
    juce::String run (const juce::StringArray& options);

    /** The same under a display with a window manager, for the editor. */
    juce::String runWithDisplay (const juce::StringArray& options);

    /** Identity, buses and parameters after the given options were carried out. */
    juce::var info (juce::StringArray options = {});

    /** The audio of a --render with the given options. */
    juce::AudioBuffer<float> render (juce::StringArray options);

    /** Writes one second of a 440 Hz sine, in stereo. */
    void writeSine (const juce::String& name, float level, int rate = 48000);

private:
    juce::String start (juce::StringArray command);

    const juce::String bundle;
    const juce::File folder;
};
