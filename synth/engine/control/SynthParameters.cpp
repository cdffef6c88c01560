// SPDX-License-Identifier: AGPL-3.0-or-later
#include "synth/engine/control/SynthParameters.h"

#include "synth/sources/SynthParameterTable.h"

namespace halcyne
{

// Looks the parameters up by id when get() is first called, and hands out the same object from
// then on. An unknown id ends the program.
const SynthParameters& SynthParameters::get()
{
    static const SynthParameters all;
    return all;
}

SynthParameter SynthParameters::Finder::operator() (const char* id, float span) const
{
    static const auto descriptors = buildSynthParameterDescriptors();
    // In the section "lfo1", "#_rate" becomes "synth_lfo1_rate".
    const auto found = std::ranges::find (descriptors, "synth_" + juce::String (id).replace ("#", section), &ParameterDescriptor::id);

    if (found == descriptors.end())
        std::abort(); // a typing error in the header, which no test gets past

    return { (size_t) (found - descriptors.begin()), span, found->minValue, found->maxValue };
}

SynthParameter SynthParameters::Finder::gliding (const char* id, float span) const
{
    const auto parameter = (*this) (id, span);
    // SynthControls::take reads this set to tell which knobs to spread over time.
    glidingSet.set (parameter.index);
    return parameter;
}

} // namespace halcyne
