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
    }

    /** The slots may have new owners, with other ranges. */
    void invalidate() noexcept { pushed.invalidate(); }

    /** The slot's modulated value in 0..1. */
    float getNormalised (int slot) const noexcept
    {
        return juce::jlimit (0.0f, 1.0f, parameters.poolValue (slot) + modulation.getOffset (slot));
    }

    /** Hands the owner those parameters of its allocation that have changed. */
    void push (const PoolAllocation& allocation, ParameterOwner& owner) noexcept
    {
        pushed.push (allocation,
                     owner,
                     [&, hasTriggers = allocation.hasTriggers] (int slot) {
                         const bool isTrigger = hasTriggers && allocation.descriptors[(size_t) (slot - allocation.start)].isTrigger;
                         return isTrigger ? getHighest (slot) : getNormalised (slot);
                     });
    }

private:
    /** The highest value since the last step of the modulation, so that no trigger is lost between two steps. */
    float getHighest (int slot) const noexcept
    {
        return std::max (getNormalised (slot), modulation.getModulatedValue (slot, parameters.poolValue (slot)));
    }

    const HostParameters& parameters;
    const ModulationEngine& modulation;
    PushedValues pushed;
};

} // namespace halcyne
