// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/synth/panel/binding/SynthPanelParameters.h"

namespace halcyne
{

namespace
{
// Turns the string ids of a synthesiser's parameters into small handles that views read and write.
// The constructor resolves every binding against the value tree once and stores the handles by
// key; later lookups go through that map and yield an unbound handle for an unknown id. Handles
// pass values through their descriptor, which converts between the parameter's own unit and 0..1.
// The free functions at the end classify ids by wildcard or substring alone, without looking at
// any parameter.
bool matchesAny (const juce::String& id, std::initializer_list<const char*> patterns)
{
    return std::ranges::any_of (patterns, [&] (const char* pattern) { return id.matchesWildcard (pattern, false); });
}

juce::String numberOf (int oscillator)
{
    // Clamps first, so -1 gives "1" and ids built from it always name an existing oscillator.
    return juce::String (juce::jlimit (0, numSynthOscillators - 1, oscillator) + 1);
}
} // namespace

//==============================================================================
const ParameterDescriptor& BoundSynthParam::getDescriptor() const noexcept
{
    // Static, because callers receive a reference that has to stay valid when there is no
    // descriptor to point to.
    static const ParameterDescriptor none;
    return isBound() ? *descriptor : none;
}

juce::StringArray BoundSynthParam::getChoices() const
{
    const auto& choices = getDescriptor().choices;
    return { choices.data(), (int) choices.size() };
}

void BoundSynthParam::setNormalised (float value) const
{
    // The generation was taken when the handle was made; a different one now means the slot was
    // reassigned, and writing would change someone else's value.
    if (! isBound() || parameter->getGeneration() != generation)
        return;

    parameter->beginChangeGesture();
    parameter->setValueNotifyingHost (value);
    parameter->endChangeGesture();
}

void BoundSynthParam::stepOn() const
{
    // With a range of 0..3, index 2 goes to 3, and 3 gives 4, which is past the maximum and wraps
    // to 0.
    const auto next = (float) (getIndex() + 1);
    set (next > getDescriptor().maxValue ? getDescriptor().minValue : next);
}

//==============================================================================
SynthPanelParameters::SynthPanelParameters (juce::AudioProcessorValueTreeState& treeToUse, ParameterBindings bindingsToUse)
    : tree (treeToUse), bindings (std::move (bindingsToUse))
{
    // Bindings without a matching pool parameter are skipped, and the first of two equal keys
    // wins.
    for (const auto& binding : bindings)
        if (auto* parameter = dynamic_cast<PoolParameter*> (tree.getParameter (binding.hostId)))
            byId.try_emplace (binding.key, *parameter, binding.descriptor);

    // Has to follow the loop above, since it searches the map. Keeping these handles spares
    // getMode() from building an id at each call.
    for (size_t i = 0; i < modes.size(); ++i)
        modes[i] = ofOscillator ((int) i, "_mode");
}

BoundSynthParam SynthPanelParameters::operator[] (const juce::String& id) const
{
    const auto found = byId.find (id);
    return found != byId.end() ? found->second : BoundSynthParam();
}

juce::String SynthPanelParameters::oscillatorId (int oscillator, const juce::String& suffix)
{
    return "synth_osc" + numberOf (oscillator) + suffix;
}

BoundSynthParam SynthPanelParameters::ofChannel (int oscillator, const juce::String& suffix) const
{
    return (*this)["synth_mix_osc" + numberOf (oscillator) + suffix];
}

OscMode SynthPanelParameters::getMode (int oscillator) const noexcept
{
    return (OscMode) modes[(size_t) juce::jlimit (0, numSynthOscillators - 1, oscillator)].getIndex();
}

//==============================================================================
int oscIndexOfId (const juce::String& id)
{
    // The lowest oscillator whose "oscN" occurs anywhere in the id wins, which covers the mixer's
    // ids too.
    for (int oscillator = 0; oscillator < numSynthOscillators; ++oscillator)
        if (id.contains ("osc" + numberOf (oscillator)))
            return oscillator;

    return -1;
}

bool isDiscreteSynthParameter (const juce::String& id)
{
    return matchesAny (id, { "synth_f*_lp_poles", "synth_f*_hp_poles", "synth_osc*_modal_offset", "synth_osc*_proc_oddeven" });
}

bool isSynthModTarget (const juce::String& id)
{
    // Works by exclusion: an id that no pattern names counts as a target.
    return ! isDiscreteSynthParameter (id)
           && ! matchesAny (id, { "synth_mix_output_level", "synth_f1_kb_track", "synth_f?_type", "synth_f?_model", "synth_f?_trim", //
                                  "synth_filter_order",
                                  "synth_lfo?_div",
                                  "synth_lfo?_smooth" });
}

} // namespace halcyne
