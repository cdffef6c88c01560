// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_core/juce_core.h>

/** Turns the paths in a saved patch, which may come from anywhere, into files. Each function gives File() for a path that
    it doesn't accept. */
namespace halcyne::savedPaths
{

/** No system opens a longer one, and the framework's time and stack grow steeply with a path's number of folders. */
inline constexpr int longestPath = 4096;

/** The path may be of another kind of computer, and mean nothing here. */
inline juce::File absolute (const juce::String& path)
{
    return path.length() <= longestPath && juce::File::isAbsolutePath (path) ? juce::File (path) : juce::File();
}

/** The name may hold sub-folders, but never lead out of the folder. */
inline juce::File within (const juce::File& folder, const juce::String& name)
{
    if (name.length() > longestPath || juce::StringArray::fromTokens (name, "/\\", {}).contains (".."))
        return {};

    // The framework takes every tilde in front for somebody's home folder, but "~Pad.wav" is a name like others.
    const bool isName = name.startsWithChar ('~') && ! name.startsWith ("~/");
    const auto file = folder.getChildFile (isName ? "./" + name : name);
    return file.isAChildOf (folder) ? file : juce::File();
}

} // namespace halcyne::savedPaths
