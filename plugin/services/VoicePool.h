// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/services/RealtimeWorkerPool.h"

namespace halcyne
{

/** The workers that render a source's voices side by side.

    Workers serve one caller at a time, and the layers' jobs run at once: two synthesisers that used the workers there
    would take each other's tasks. So they only serve during a Turn, in which the audio thread starts one source after
    the other. At any other time the tasks run on the thread that asks.
*/
class VoicePool
{
public:
    explicit VoicePool (RealtimeWorkerPool& workersToUse) : workers (workersToUse) {}

    /** Calls the function once for each index from 0 to count - 1 and returns when all are done. */
    template <typename Function>
    void parallelFor (int count, Function& function) noexcept
    {
        if (isTurn)
            return workers.parallelFor (count, function);

        for (int i = 0; i < count; ++i)
            function (i);
    }

    class Turn
    {
    public:
        explicit Turn (VoicePool& pool) : setter (pool.isTurn, true) {}

    private:
        const juce::ScopedValueSetter<bool> setter;
    };

private:
    RealtimeWorkerPool& workers;
    bool isTurn = false;
};

} // namespace halcyne
