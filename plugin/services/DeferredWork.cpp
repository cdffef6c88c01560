// SPDX-License-Identifier: AGPL-3.0-or-later
#include "plugin/services/DeferredWork.h"

namespace halcyne
{

// Lists routines and calls those that still live at each tick of one timer, started with the first
// of them. The list holds weak pointers, so a routine that goes leaves it alone and the next poll
// drops its entry.
DeferredWork::Routine::Routine (DeferredWork& work, std::function<void()> function)
{
    call->function = std::move (function);

    const juce::ScopedLock lock (work.listLock);
    work.calls.push_back (call);

    if (! work.isTimerRunning())
        work.startTimer (pollMilliseconds);
}

DeferredWork::Routine::~Routine()
{
    const juce::ScopedLock lock (call->lock);
    // A poll may still hold the call after its routine has gone, and finds by this that nothing is
    // left to run.
    call->function = nullptr;
}

void DeferredWork::poll()
{
    for (const auto& listed : copyCalls()) // a routine may make and free others
    {
        if (const auto call = listed.lock())
        {
            const juce::ScopedLock lock (call->lock);

            if (call->function != nullptr)
                call->function();
        }
    }
}

std::vector<std::weak_ptr<DeferredWork::Routine::Call>> DeferredWork::copyCalls()
{
    const juce::ScopedLock lock (listLock);
    std::erase_if (calls, [] (const auto& call) { return call.expired(); });
    return calls;
}

} // namespace halcyne
