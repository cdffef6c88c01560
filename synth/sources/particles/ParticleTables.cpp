// SPDX-License-Identifier: AGPL-3.0-or-later
#include "synth/sources/particles/ParticleTables.h"

#include "synth/sources/wavetables/WaveTableLibrary.h"

namespace halcyne
{

namespace
{
// The sines that are summed: from the first up to the highest in strides of the step, each at 1/k
// of full level. Odd Harmonics thus has 1, 3, 5, 7 and 9.
struct HarmonicSeries
{
    const char* name;
    int highest, step = 1;
};

// clang-format off
constexpr HarmonicSeries series[] { { "2 Harmonics", 2 },   { "3 Harmonics", 3 },      { "5 Harmonics", 5 }, { "8 Harmonics", 8 },
                                    { "16 Harmonics", 16 }, { "Odd Harmonics", 9, 2 }, { "Hollow", 4 },      { "Nasal", 6 },
                                    { "Glass", 12 },        { "Metallic", 20 } };
// clang-format on

size_t findSeries (int table) noexcept
{
    // The clamp keeps the index inside the array: a value below the series gives the first of
    // them, one beyond gives the last.
    return (size_t) std::clamp (table - numBasicShapes, 0, (int) std::size (series) - 1);
}

struct HarmonicCycles
{
    HarmonicCycles()
    {
        for (size_t s = 0; s < cycles.size(); ++s)
        {
            for (size_t i = 0; i < cycles[s].size(); ++i)
            {
                float sum = 0.0f;

                // Wrapping i * k in whole numbers keeps the angle within one turn, where a float
                // is precise. It also makes the extra last sample equal the first: 2048 * 3 wraps
                // to 0.
                for (int k = 1; k <= series[s].highest; k += series[s].step)
                    sum += std::sin (juce::MathConstants<float>::twoPi * (float) (i * (size_t) k % harmonicCycleSize)
                                     / harmonicCycleSize)
                           / (float) k;

                // A sum of 1.5 becomes 0.9; beyond about 1.67 it is held at 1.
                cycles[s][i] = std::clamp (0.6f * sum, -1.0f, 1.0f);
            }
        }
    }

    std::array<std::array<float, harmonicCycleSize + 1>, std::size (series)> cycles;
};
} // namespace

const char* getBuiltInParticleTableName (int table) noexcept
{
    return table < numBasicShapes ? getBasicShapeName (table) : series[findSeries (table)].name;
}

const float* getHarmonicParticleCycle (int table)
{
    // Built once, even if several threads arrive together, and kept until the program ends, so the
    // pointers stay valid.
    static const HarmonicCycles all;
    return all.cycles[findSeries (table)].data();
}

float sampleBuiltInParticleTable (int table, float phase, float position)
{
    constexpr float drawnHz = 110.0f;

    if (table < numBasicShapes)
        return sampleShape (getBandLimitedTables(), table, shapeParamFromPosition (position), phase, pickShapeMipLevels (drawnHz));

    return CyclePlace (phase, harmonicCycleSize).read (getHarmonicParticleCycle (table));
}

juce::String ParticleTablePaths::getPath (int table) const
{
    // Must come before the comparison below: while no path is missing, missingTable holds
    // randomParticleTable, which would otherwise match.
    if (table < numBuiltInParticleTables)
        return {};

    // The lock ends with this statement, so the library isn't asked while it is held.
    if (const std::lock_guard lock (mutex); table == missingTable)
        return missingPath;

    return library.getEntry (table - numBuiltInParticleTables).value_or (WaveTableEntry {}).relativePath;
}

int ParticleTablePaths::resolve (const juce::String& path, int table)
{
    // Looked up before locking, for the same reason.
    const int entry = library.indexOf (path);
    const std::lock_guard lock (mutex);
    missingPath = path;
    // Only one missing path is remembered. A path that is found, or an empty one, clears the mark;
    // an unknown one that came with 25 makes getPath (25) return it.
    missingTable = entry < 0 && path.isNotEmpty() ? table : randomParticleTable;
    return entry < 0 ? table : entry + numBuiltInParticleTables;
}

int ParticleTablePaths::getLibraryIndex (int table) const noexcept
{
    // The atomic is read without the mutex. A missing table gives -1 even if the library has an
    // entry at that index; otherwise 20 gives 2.
    return table < numBuiltInParticleTables || table == missingTable ? -1 : table - numBuiltInParticleTables;
}

} // namespace halcyne
