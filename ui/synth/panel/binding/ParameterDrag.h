// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "ui/synth/panel/binding/SynthPanelParameters.h"

namespace halcyne
{

/** A handle's hold on a parameter of a synthesiser: all that is set while it lives is one gesture for the host.
    A mere click is none, and so doesn't count as a change of the patch. */
class ParameterDrag
{
public:
    ParameterDrag (const SynthPanelParameters& parameters, const juce::String& id)
        : descriptor (parameters[id].getDescriptor()),
          startValue (parameters[id].get()),
          parameter (dynamic_cast<PoolParameter*> (parameters.getTree().getParameter (makePoolParameterId (parameters[id].getSlot())))),
          generation (parameter != nullptr ? parameter->getGeneration() : 0)
    {
    }

    ~ParameterDrag()
    {
        if (hasBegun)
            parameter->endChangeGesture();
    }

    float getStartValue() const noexcept { return startValue; }

    /** In the parameter's own unit, and kept within its range. */
    void set (float value)
    {
        if (parameter == nullptr || parameter->getGeneration() != generation)
            return;

        if (! std::exchange (hasBegun, true))
            parameter->beginChangeGesture();

        parameter->setValueNotifyingHost (descriptor.toNormalised (value));
    }

private:
    const ParameterDescriptor descriptor;
    const float startValue;
    PoolParameter* const parameter;
    const juce::uint32 generation;
    bool hasBegun = false;

    JUCE_DECLARE_NON_COPYABLE (ParameterDrag)
};

} // namespace halcyne
