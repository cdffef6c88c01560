// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "synth/sources/wavetables/MipSet.h"

#include <juce_core/juce_core.h>

namespace halcyne
{

struct LoadedMipSet
{
    std::shared_ptr<const MipSet> set; // nullptr when the file makes no table
    bool isMissingFromCache = false;
};

/** The set of an audio file: the one that some instance of the plug-in holds already, else the one in the cache file, else a
    new one. The cache file's name stands for the version. Takes up to a second or two, and one caller at a time. */
LoadedMipSet loadSharedMipSet (const juce::File& audioFile, const juce::File& cacheFile);

} // namespace halcyne
