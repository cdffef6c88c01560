// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/parameters/ParameterOwner.h"
#include "plugin/parameters/ParameterPool.h"

namespace halcyne
{

/** What a slot of the parameter pool is to be set to, in 0..1. */
struct PoolValue
{
    int slot;
    float value;
};

using PoolValues = std::vector<PoolValue>;

/** The defaults of an allocation's parameters. */
PoolValues defaultPoolValues (const PoolAllocation&);

/** The saved values of an allocation's parameters, brought into their ranges. Values that no parameter has are left out. */
PoolValues readPoolValues (const PoolAllocation&, const ParameterValues&);

/** Gives the values to the allocation's owner, as each audio block does. */
void pushPoolValues (ParameterOwner&, const PoolAllocation&, const PoolValues&);

} // namespace halcyne
