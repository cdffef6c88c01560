// SPDX-License-Identifier: AGPL-3.0-or-later
#include "state/PoolValues.h"

namespace halcyne
{

// Converts between parameters in their own ranges and normalised values at pool slots. Parameter i
// of an allocation sits at its start plus i, and all three functions rely on that.
PoolValues defaultPoolValues (const PoolAllocation& allocation)
{
    PoolValues values;

    for (size_t i = 0; i < allocation.descriptors.size(); ++i)
        values.push_back ({ allocation.start + (int) i, allocation.descriptors[i].defaultNormalised() });

    return values;
}

PoolValues readPoolValues (const PoolAllocation& allocation, const ParameterValues& parameters)
{
    PoolValues values;

    // Goes by the descriptors, so a saved value with an unknown id is dropped, and a parameter
    // without a saved value gets no entry.
    for (size_t i = 0; i < allocation.descriptors.size(); ++i)
        if (const auto found = parameters.find (allocation.descriptors[i].id); found != parameters.end())
            values.push_back ({ allocation.start + (int) i, allocation.descriptors[i].toNormalised (found->second) });

    return values;
}

void pushPoolValues (ParameterOwner& owner, const PoolAllocation& allocation, const PoolValues& values)
{
    // With a start of 40, slot 43 is parameter 3. The values must belong to this very allocation,
    // as the index isn't checked.
    for (const auto& [slot, value] : values)
        owner.setParameter (slot - allocation.start, allocation.descriptors[(size_t) (slot - allocation.start)].fromNormalised (value));
}

} // namespace halcyne
