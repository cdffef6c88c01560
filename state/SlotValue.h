// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

namespace halcyne
{

/** What a slot of the parameter pool is to be set to, in 0..1. */
struct SlotValue
{
    int slot;
    float value;
};

} // namespace halcyne
