// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "synth/sources/particles/ParticleEngine.h"
#include "theme/WaveTerrain.h"

namespace halcyne
{

/** Draws a particle table, flat or as a terrain, and keeps the terrain for as long as it stays the same. */
class ParticleWaveCanvas
{
public:
    struct Subject
    {
        int table;
        std::shared_ptr<const MipSet> set; // for a table of the library
        float position;
        ParticleEngine::View view;
    };

    void drawFlat (juce::Graphics&, juce::Rectangle<float> area, const Subject&) const;
    void drawTerrain (juce::Graphics&, juce::Rectangle<float> area, const Subject&);

private:
    void updateGrid (const Subject&, int numRows);

    std::vector<float> grid;
    int gridVersion = 0, gridTable = randomParticleTable;
    std::weak_ptr<const MipSet> gridSet;
    ParticleEngine::View gridView;
    TerrainImageCache picture;
};

} // namespace halcyne
