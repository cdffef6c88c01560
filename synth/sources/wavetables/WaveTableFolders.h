// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_core/juce_core.h>

namespace halcyne
{

/** Where wavetables lie. Both editions have the same folders. */
struct WaveTableFolders
{
    juce::File factory, user, cache;

    /** Those of this machine and this user. */
    static WaveTableFolders standard();
};

inline juce::File getUserWaveTableFolder()
{
    return WaveTableFolders::standard().user;
}

/** One file of the library. */
struct WaveTableEntry
{
    juce::File file;
    juce::String relativePath; // with "/" and the extension: what a patch knows the table by
    juce::String displayName;
    juce::StringArray categories; // its folders, as a menu shows them
    bool isUser = false;
    bool hasAirModel = false; // it was resynthesised from a sound; known once it has been built

    /** With the names that follow from the path. */
    static WaveTableEntry make (const juce::File&, const juce::String& relativePath, bool isUser);
};

/** The WAV files below both folders, sorted by path. A user's file takes the place of a factory file with the same path. */
std::vector<WaveTableEntry> scanWaveTableFolders (const WaveTableFolders&);

} // namespace halcyne
