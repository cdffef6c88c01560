// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/synth/sampler/SampleLink.h"

#include "processor/TransformerProcessor.h"

namespace halcyne
{

// Ties a sample view to its player and to the host's parameters, converting real values to the
// host's normalised ones when it writes. The cast is to a reference, so a source that is not a
// sample player throws std::bad_cast.
SampleLink::SampleLink (const SourceViewContext& context)
    : processor (context.processor),
      tree (processor.getParameterTree()),
      theme (context.theme),
      player (dynamic_cast<SamplePlayer&> (context.source)),
      bindings (context.bindings)
{
}

juce::AudioProcessorParameter& SampleLink::getHostParameter (SampleParameter parameter) const
{
    // Relies on the binding's id being in the tree, which returns null for an unknown one.
    return *tree.getParameter (bindings[(size_t) parameter].hostId);
}

float SampleLink::get (SampleParameter parameter) const
{
    return readBoundValue (tree, bindings, keyOf (parameter));
}

void SampleLink::set (SampleParameter parameter, float value) const
{
    const auto& binding = bindings[(size_t) parameter];
    setParameterWithGesture (tree, binding.hostId, binding.descriptor.toNormalised (value));
}

void SampleLink::setDuringGesture (SampleParameter parameter, float value) const
{
    getHostParameter (parameter).setValueNotifyingHost (bindings[(size_t) parameter].descriptor.toNormalised (value));
}

} // namespace halcyne
