// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "synth/sources/wavetables/BasicShapes.h"

#include <juce_core/juce_core.h>

#include <mutex>

namespace halcyne
{

class WaveTableLibrary;

/** The values of the "table" parameter: RANDOM, the basic shapes, ten harmonic series, and then the library's entries. */
inline constexpr int randomParticleTable = -1, numBuiltInParticleTables = 18;

inline bool isHarmonicParticleTable (int table) noexcept
{
    return table >= numBasicShapes && table < numBuiltInParticleTables;
}

const char* getBuiltInParticleTableName (int table) noexcept;

inline constexpr int harmonicCycleSize = 2048;

/** One cycle of a harmonic series, and its first sample once more. The first call builds them all. */
const float* getHarmonicParticleCycle (int table);

/** For drawings. The position narrows a basic shape and does nothing to the others. */
float sampleBuiltInParticleTable (int table, float phase, float position);

/** Translates between the "table" parameter and paths in the library, which outlast a rescan.

    A path that the library lacks is not forgotten: it goes on standing for the value it came with, so that saving keeps
    it and a later rescan may find it. No other table takes its place meanwhile. Not for the audio thread, but for the index.
*/
class ParticleTablePaths
{
public:
    explicit ParticleTablePaths (WaveTableLibrary& libraryToUse) : library (libraryToUse) {}

    /** Empty for what is not in the library. */
    juce::String getPath (int table) const;

    /** The value for a path, or the given one where the path is empty or unknown. */
    int resolve (const juce::String& path, int table);

    /** The table's index in the library. -1 for what isn't there, be it built in or missing. Any thread. */
    int getLibraryIndex (int table) const noexcept;

private:
    WaveTableLibrary& library;
    mutable std::mutex mutex; // a host may save on a thread of its own
    juce::String missingPath;
    std::atomic<int> missingTable { randomParticleTable };
};

} // namespace halcyne
