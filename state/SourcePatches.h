// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "state/EngineSettings.h"
#include "synth/engine/material/SavedWaveTable.h"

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
    SavedWaveTables waveTables {};
};

/** A layer of a preset, as a menu offers it. Its hundreds of values are read when it is chosen. */
struct ListedPatch
{
    juce::String name {};
    juce::File file {};
    int layer = 0;
};

/** Sorted by name, with numbers in their natural order. */
std::vector<ListedPatch> collectParticlePatches (const PresetManager&);

/** In the order of the preset list. */
std::vector<ListedPatch> collectSynthPatches (const PresetManager&);

/** Nothing when the file no longer has such a layer there. */
std::optional<ParticlePatch> readParticlePatch (const ListedPatch&);
std::optional<SynthPatch> readSynthPatch (const ListedPatch&);

} // namespace halcyne
