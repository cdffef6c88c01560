// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "processor/audio/Meters.h"

namespace halcyne
{

/** Lets the meters fall when nothing is measured any more: a bypassed plug-in renders no layers, and a host may stop the
    audio altogether.
*/
class MeterWatch
{
public:
    explicit MeterWatch (Meters& metersToWatch) : meters (metersToWatch) {}

    /** One step of the editor's timer. */
    void tick() noexcept;

private:
    struct Activity
    {
        bool hasEnded (const SignalScope&) noexcept;

        int numBlocks = 0;
        int idleTicks = 0;
    };

    Meters& meters;
    Activity input, output;
};

} // namespace halcyne
