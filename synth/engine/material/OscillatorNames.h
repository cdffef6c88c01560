// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "synth/engine/SynthBasics.h"

namespace halcyne
{

/** How a saved layer names what its oscillators play: an object with the members "osc1" to "osc3", if any has a name. */
template <typename GetName>
void writeOscillatorNames (juce::DynamicObject& layer, const char* key, GetName&& getName)
{
    const juce::DynamicObject::Ptr names = new juce::DynamicObject;

    for (int osc = 0; osc < numSynthOscillators; ++osc)
        if (const juce::String name = getName (osc); name.isNotEmpty())
            names->setProperty ("osc" + juce::String (osc + 1), name);

    if (! names->getProperties().isEmpty())
        layer.setProperty (key, names.get());
}

inline juce::String readOscillatorName (const juce::var& layer, const char* key, int osc)
{
    return layer[key][juce::Identifier ("osc" + juce::String (osc + 1))].toString();
}

} // namespace halcyne
