// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "state/EngineSettings.h"

#include <array>
#include <vector>

namespace halcyne
{

class PresetManager;

/** The particle source of one layer of a preset. */
struct ParticlePatch
{
    juce::String name {};
    ParameterValues params {};
    juce::String tablePath {}; // in the wavetable library; empty: a table of the source's own
};

/** The synthesiser of one layer of a preset. */
struct SynthPatch
{
    juce::String name {};
    ParameterValues params {};
    std::array<juce::String, 3> waveTables {}; // one for each oscillator; empty: none
};

/** Sorted by name, with numbers in their natural order. */
std::vector<ParticlePatch> collectParticlePatches (const PresetManager&);

/** In the order of the preset list. */
std::vector<SynthPatch> collectSynthPatches (const PresetManager&);

/** Both lists, read from the preset files when they are first asked for and again when the preset list has changed. */
class SourcePatches
{
public:
    explicit SourcePatches (const PresetManager& managerToUse) : manager (managerToUse) {}

    const std::vector<ParticlePatch>& getParticlePatches();
    const std::vector<SynthPatch>& getSynthPatches();

private:
    template <typename Patch>
    struct Cache
    {
        std::vector<Patch> patches;
        int listVersion = -1;
    };

    template <typename Patch>
    const std::vector<Patch>& refresh (Cache<Patch>&, std::vector<Patch> (*collect) (const PresetManager&));

    const PresetManager& manager;
    Cache<ParticlePatch> particles;
    Cache<SynthPatch> synths;
};

} // namespace halcyne
