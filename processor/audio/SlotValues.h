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
    void invalidate() noexcept { pushed.fill (-1.0f); }

    /** The slot's modulated value in 0..1. */
    float getNormalised (int slot) const noexcept
    {
        return juce::jlimit (0.0f, 1.0f, parameters.poolValue (slot) + modulation.getOffset (slot));
    }

    /** Hands the owner those parameters of its run that have changed; most stand still. */
    void push (const PoolAllocation& run, ParameterOwner& owner) noexcept
    {
        for (int i = 0; i < run.count; ++i)
        {
            const float value = getNormalised (run.start + i);

            if (! juce::exactlyEqual (value, std::exchange (pushed[(size_t) (run.start + i)], value)))
                owner.setParameter (i, run.descriptors[(size_t) i].fromNormalised (value));
        }
    }

private:
    const HostParameters& parameters;
    const ModulationEngine& modulation;
    std::array<float, numPoolSlots> pushed {};
};

} // namespace halcyne
