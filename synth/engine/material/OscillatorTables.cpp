// SPDX-License-Identifier: AGPL-3.0-or-later
#include "synth/engine/material/OscillatorTables.h"

#include "synth/engine/material/OscillatorNames.h"
#include "synth/sources/wavetables/WaveTableLibrary.h"

namespace halcyne
{

namespace
{
constexpr auto namesKey = "sourceSynthWaveTables";

juce::Identifier audioKeyOf (int osc) { return "sourceSynthWaveTableAudio" + juce::String (osc + 1); }
} // namespace

OscillatorTables::Binding OscillatorTables::getBinding (int osc) const
{
    const std::lock_guard held (bindingLock);
    return isSynthOscillator (osc) ? bindings[(size_t) osc] : Binding {};
}

void OscillatorTables::bind (int osc, const Binding& binding)
{
    if (! isSynthOscillator (osc))
        return;

    const int index = binding.name.isEmpty() ? -1 : library.indexOf (binding.name);
    const std::lock_guard held (bindingLock);
    bindings[(size_t) osc] = { binding.name, index < 0 ? binding.embedded : juce::String() };
    indices[(size_t) osc] = index;
}

void OscillatorTables::setOscWaveTableName (int osc, const juce::String& name)
{
    const auto before = getBinding (osc);
    bind (osc, name == before.name ? before : Binding { name, {} });
}

juce::String OscillatorTables::getOscWaveTableName (int osc) const
{
    return getBinding (osc).name;
}

juce::File OscillatorTables::getOscWaveTableFile (int osc) const
{
    const int index = getOscWaveTableIndex (osc);
    const auto entry = index >= 0 ? library.getEntry (index) : std::nullopt;
    return entry.has_value() && entry->isUser && entry->file.existsAsFile() ? entry->file : juce::File();
}

void OscillatorTables::resolveWaveTables()
{
    for (int osc = 0; osc < numSynthOscillators; ++osc)
        bind (osc, getBinding (osc));
}

void OscillatorTables::writeTables (juce::DynamicObject& layer) const
{
    writeOscillatorNames (layer, namesKey, [this] (int osc) { return getOscWaveTableName (osc); });

    for (int osc = 0; osc < numSynthOscillators; ++osc)
    {
        juce::MemoryBlock bytes;
        const auto file = getOscWaveTableFile (osc);
        const auto audio = file != juce::File() && file.loadFileAsData (bytes)
                               ? juce::Base64::toBase64 (bytes.getData(), bytes.getSize())
                               : getBinding (osc).embedded;

        if (audio.isNotEmpty())
            layer.setProperty (audioKeyOf (osc), audio);
    }
}

void OscillatorTables::readTables (const juce::var& layer)
{
    for (int osc = 0; osc < numSynthOscillators; ++osc)
    {
        bind (osc, { readOscillatorName (layer, namesKey, osc), layer[audioKeyOf (osc)].toString() });

        // Here and now, so that a bounce that follows at once has its sound.
        if (const int index = getOscWaveTableIndex (osc); index >= 0)
            library.buildTable (index);
    }
}

} // namespace halcyne
