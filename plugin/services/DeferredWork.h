// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_events/juce_events.h>

#include <functional>
#include <vector>

namespace halcyne
{

/** Work that the audio thread finds and the message thread does.

    Posting a message from the audio thread would lock and allocate. So it only leaves a value in an atomic, and
    one timer calls the routines that look for such values.
*/
class DeferredWork : private juce::Timer
{
public:
    static constexpr int pollMilliseconds = 30;

    DeferredWork() { startTimer (pollMilliseconds); }
    ~DeferredWork() override { stopTimer(); }

    /** Message thread. The routine must stay callable as long as this object lives. */
    void add (std::function<void()> routine) { routines.push_back (std::move (routine)); }

    /** Looks now instead of at the next tick. */
    void poll()
    {
        for (size_t i = 0; i < routines.size(); ++i)
            routines[i]();
    }

private:
    void timerCallback() override { poll(); }

    std::vector<std::function<void()>> routines;
};

} // namespace halcyne
