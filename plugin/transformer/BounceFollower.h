// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

namespace halcyne
{

/** An engine that leaves slow work to a timer derives from this too: a bounce runs by no clock, and would outrun it. */
class BounceFollower
{
public:
    virtual ~BounceFollower() = default;

    /** Comes before each run of a bounce, with that run's parameters set. It may allocate and wait. */
    virtual void catchUp (int numSamples) = 0;
};

} // namespace halcyne
