// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "modulation/ModulationEngine.h"

namespace halcyne
{

/** What the owners of the pool's slots get in a block: the host's value and the modulation, in their own units. */
class SlotValues
{
public:
    SlotValues (const HostParameters& parametersToUse, const ModulationEngine& modulationToUse)
        : parameters (parametersToUse), modulation (modulationToUse)
    {
        invalidate();
    }

    /** The slots may have new owners, with other ranges. */
    void invalidate() noexcept { normalised.fill (-1.0f); }

    /** The slot's modulated value in 0..1. */
    float getNormalised (int slot) const noexcept
    {
        return juce::jlimit (0.0f, 1.0f, parameters.poolValue (slot) + modulation.getOffset (slot));
    }

    /** Hands every parameter of the run to its owner. */
    template <typename Owner>
    void push (const PoolAllocation& run, Owner& owner) noexcept
    {
        for (size_t i = 0; i < run.descriptors.size(); ++i)
            owner.setParameter (run.descriptors[i].id, map (run.start + (int) i, run.descriptors[i]));
    }

private:
    float map (int slot, const ParameterDescriptor& descriptor) noexcept
    {
        const auto index = (size_t) slot;
        const float value = getNormalised (slot);

        // Most parameters stand still, and mapping a skewed one is slow.
        if (! juce::exactlyEqual (value, normalised[index]))
        {
            normalised[index] = value;
            mapped[index] = descriptor.fromNormalised (value);
        }

        return mapped[index];
    }

    const HostParameters& parameters;
    const ModulationEngine& modulation;
    std::array<float, numPoolSlots> normalised {}, mapped {};
};

} // namespace halcyne
