// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "synth/engine/material/SavedWaveTable.h"

#include <mutex>

namespace halcyne
{

/** Which table of the library each oscillator plays. Not for the audio thread, but for the index. */
class OscillatorTables
{
public:
    /** An empty name means none. A name that the library lacks is kept, and found after a later scan. */
    void setOscWaveTableName (int osc, const juce::String& name) { setOscWaveTable (osc, { name }); }
    juce::String getOscWaveTableName (int osc) const { return getOscWaveTable (osc).name; }

    /** With its audio, which may come from another machine. */
    void setOscWaveTable (int osc, SavedWaveTable);
    SavedWaveTable getOscWaveTable (int osc) const;

    /** In the library, or -1. */
    int getOscWaveTableIndex (int osc) const noexcept { return isSynthOscillator (osc) ? indices[(size_t) osc].load() : -1; }

    WaveTableLibrary& getWaveTableLibrary() const noexcept { return library; }

protected:
    explicit OscillatorTables (WaveTableLibrary& libraryToUse) : library (libraryToUse) {}

    void resolveWaveTables();
    void writeTables (juce::DynamicObject& layer) const;
    void readTables (const juce::var& layer);

private:
    WaveTableLibrary& library;
    mutable std::mutex tableLock;
    SavedWaveTables tables;
    PerOscillator<std::atomic<int>> indices { -1, -1, -1 };
};

} // namespace halcyne
