// SPDX-License-Identifier: AGPL-3.0-or-later
#include "plugin/parameters/ParameterBinding.h"

namespace halcyne
{

// Follows a control's key through its binding to the host parameter and turns the normalised value
// found there into the control's own unit. Reading starts from a key, whereas writing takes the
// host id and an already normalised value.
const ParameterBinding* findParameterBinding (const ParameterBindings& bindings, const juce::String& key)
{
    const auto found = std::find_if (bindings.begin(), bindings.end(), [&] (const auto& b) { return b.key == key; });
    // Points into the vector, so it is valid only until the bindings change.
    return found != bindings.end() ? &*found : nullptr;
}

float readBoundValue (const juce::AudioProcessorValueTreeState& tree, const ParameterBindings& bindings, const juce::String& key)
{
    const auto* binding = findParameterBinding (bindings, key);

    if (binding == nullptr)
        return 0.0f;

    const auto* parameter = tree.getParameter (binding->hostId);

    if (parameter == nullptr)
        return 0.0f;

    // A pool parameter's own range is just 0..1, so the unit must come from the descriptor: with a
    // range of 0..100 and no skew, 0.25 reads as 25.
    return binding->pooled ? binding->descriptor.fromNormalised (parameter->getValue())
                           : parameter->convertFrom0to1 (parameter->getValue());
}

int readBoundValueAsInt (const juce::AudioProcessorValueTreeState& tree, const ParameterBindings& bindings, const juce::String& key)
{
    return (int) std::lround (readBoundValue (tree, bindings, key));
}

void setParameterWithGesture (const juce::AudioProcessorValueTreeState& tree, const juce::String& hostId, float normalised)
{
    if (auto* parameter = tree.getParameter (hostId))
    {
        // The host takes what lies between begin and end as one touch of the control.
        parameter->beginChangeGesture();
        parameter->setValueNotifyingHost (normalised);
        parameter->endChangeGesture();
    }
}

} // namespace halcyne
