// SPDX-License-Identifier: AGPL-3.0-or-later
#include "state/PoolValues.h"

namespace halcyne
{

PoolValues defaultPoolValues (const PoolAllocation& run)
{
    PoolValues values;

    for (size_t i = 0; i < run.descriptors.size(); ++i)
        values.push_back ({ run.start + (int) i, run.descriptors[i].defaultNormalised() });

    return values;
}

PoolValues readPoolValues (const PoolAllocation& run, const ParameterValues& parameters)
{
    PoolValues values;

    for (size_t i = 0; i < run.descriptors.size(); ++i)
        if (const auto found = parameters.find (run.descriptors[i].id); found != parameters.end())
            values.push_back ({ run.start + (int) i, run.descriptors[i].toNormalised (found->second) });

    return values;
}

void pushPoolValues (ParameterOwner& owner, const PoolAllocation& run, const PoolValues& values)
{
    for (const auto& [slot, value] : values)
        owner.setParameter (slot - run.start, run.descriptors[(size_t) (slot - run.start)].fromNormalised (value));
}

} // namespace halcyne
