// SPDX-License-Identifier: AGPL-3.0-or-later
#include "synth/engine/material/OscillatorTables.h"

#include "synth/sources/wavetables/WaveTableLibrary.h"

namespace halcyne
{

SavedWaveTable OscillatorTables::getOscWaveTable (int osc) const
{
    const std::lock_guard held (tableLock);
    return isSynthOscillator (osc) ? tables[(size_t) osc] : SavedWaveTable {};
}

void OscillatorTables::setOscWaveTable (int osc, SavedWaveTable table)
{
    if (! isSynthOscillator (osc))
        return;

    const int index = table.settleIn (library);
    const std::lock_guard held (tableLock);
    tables[(size_t) osc] = std::move (table);
    indices[(size_t) osc] = index;
}

void OscillatorTables::resolveWaveTables()
{
    for (int osc = 0; osc < numSynthOscillators; ++osc)
    {
        auto table = getOscWaveTable (osc);
        const bool hadFile = getOscWaveTableIndex (osc) >= 0;

        // What the user has changed is taken anew, and what has gone is put back.
        if (SavedWaveTable present { table.name }; hadFile && present.settleIn (library) >= 0 && present.audio != nullptr)
            table = present;

        setOscWaveTable (osc, table);
    }
}

void OscillatorTables::writeTables (juce::DynamicObject& layer) const
{
    const std::lock_guard held (tableLock);
    writeWaveTables (layer, tables);
}

void OscillatorTables::readTables (const juce::var& layer)
{
    const auto saved = readWaveTables (layer);

    for (int osc = 0; osc < numSynthOscillators; ++osc)
    {
        setOscWaveTable (osc, saved[(size_t) osc]);
        library.waitForTable (getOscWaveTableIndex (osc)); // here and now, so that a bounce that follows at once has its sound
    }
}

} // namespace halcyne
