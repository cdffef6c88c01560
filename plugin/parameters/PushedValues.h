// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/parameters/ParameterOwner.h"
#include "plugin/parameters/ParameterPool.h"

namespace halcyne
{

/** Remembers what the owners of the pool's slots were last given, so that they only get what has changed. Most
    parameters stand still, and mapping a skewed one is slow. An owner that somebody else has written to gets all of them. */
class PushedValues
{
public:
    PushedValues() { invalidate(); }

    /** The slots may have new owners, with other ranges. */
    void invalidate() noexcept { values.fill (-1.0f); }

    /** The function gives a slot's value in 0..1. */
    template <typename ValueOfSlot>
    void push (const PoolAllocation& allocation, ParameterOwner& owner, ValueOfSlot&& valueOf) noexcept
    {
        const bool isOverwritten = owner.isOverwritten && owner.isOverwritten.exchange (false);

        for (int i = 0; i < allocation.count; ++i)
        {
            const float value = valueOf (allocation.start + i);
            const float last = std::exchange (values[(size_t) (allocation.start + i)], value);

            if (isOverwritten || ! juce::exactlyEqual (value, last))
                owner.receive (i, allocation.descriptors[(size_t) i].fromNormalised (value));
        }
    }

private:
    std::array<float, numPoolSlots> values;
};

} // namespace halcyne
