// SPDX-License-Identifier: AGPL-3.0-or-later
#include "synth/sources/wavetables/SharedMipSets.h"

#include "synth/sources/wavetables/MipCacheFile.h"
#include "synth/sources/wavetables/WaveTableData.h"

#include <map>
#include <mutex>

namespace halcyne
{

namespace
{
// Hands out one shared set for each pair of audio and cache file. A map of weak pointers finds a
// set that is still held somewhere; otherwise the audio is read, and its frame count decides
// whether the cache file fits before a new set is built. Running out of memory gives an empty
// result, like audio that makes no table.
LoadedMipSet load (const juce::File& audioFile, const juce::File& cacheFile)
try
{
    WaveTableData data;

    if (! data.loadFromFile (audioFile))
        return {};

    if (auto cached = readMipCacheFile (cacheFile, data.getNumFrames()))
        return { std::move (cached), false };

    return { std::make_shared<MipSet> (data.framesLeft, data.framesRight), true };
}
catch (const std::bad_alloc&)
{
    return {};
}
} // namespace

LoadedMipSet loadSharedMipSet (const juce::File& audioFile, const juce::File& cacheFile)
{
    static std::mutex mutex;
    static std::map<std::pair<juce::File, juce::File>, std::weak_ptr<const MipSet>> living;

    // Held during the load too, so that two callers who want the same table don't both build it.
    const std::lock_guard lock (mutex);
    std::erase_if (living, [] (const auto& item) { return item.second.expired(); });
    auto& known = living[{ audioFile, cacheFile }];

    if (auto set = known.lock())
        return { std::move (set), false };

    auto loaded = load (audioFile, cacheFile);
    // After a failure this pointer is empty, so the next call drops the item and tries again.
    known = loaded.set;
    return loaded;
}

} // namespace halcyne
