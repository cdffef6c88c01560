// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "synth/engine/SynthBasics.h"

#include <mutex>

namespace halcyne
{

class WaveTableLibrary;

/** Which table of the library each oscillator plays. Not for the audio thread, but for the index. */
class OscillatorTables
{
public:
    /** An empty name means none. A name that the library lacks is kept, and found after a later scan. */
    void setOscWaveTableName (int osc, const juce::String& name);
    juce::String getOscWaveTableName (int osc) const;

    /** In the library, or -1. */
    int getOscWaveTableIndex (int osc) const noexcept { return isSynthOscillator (osc) ? indices[(size_t) osc].load() : -1; }

    /** The table's file if it is the user's own, and exists. */
    juce::File getOscWaveTableFile (int osc) const;

    WaveTableLibrary& getWaveTableLibrary() const noexcept { return library; }

protected:
    explicit OscillatorTables (WaveTableLibrary& libraryToUse) : library (libraryToUse) {}

    void resolveWaveTables();
    void writeTables (juce::DynamicObject& layer) const;
    void readTables (const juce::var& layer);

private:
    struct Binding
    {
        juce::String name;
        juce::String embedded; // the file as the patch held it: all there is of a table that this machine lacks
    };

    Binding getBinding (int osc) const;
    void bind (int osc, const Binding&);

    WaveTableLibrary& library;
    mutable std::mutex bindingLock;
    PerOscillator<Binding> bindings;
    PerOscillator<std::atomic<int>> indices { -1, -1, -1 };
};

} // namespace halcyne
