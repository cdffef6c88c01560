// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_events/juce_events.h>

#include <functional>
#include <memory>
#include <vector>

namespace halcyne
{

/** Work that the audio thread finds and the message thread does.

    Posting a message from the audio thread would lock and allocate. So it only leaves a value in an atomic, and one
    timer calls the routines that look for such values.
*/
class DeferredWork : private juce::Timer
{
public:
    static constexpr int pollMilliseconds = 30;

    ~DeferredWork() override { stopTimer(); }

    /** A function that is called at every tick while this lives. Make it the last member of its owner: some hosts run
        timers on a thread of the framework's, so it may be called at once, and it waits for a call when it goes. */
    class Routine
    {
    public:
        Routine (DeferredWork&, std::function<void()>);
        ~Routine();

    private:
        friend class DeferredWork;

        struct Call
        {
            juce::CriticalSection lock; // held while the function runs
            std::function<void()> function;
        };

        const std::shared_ptr<Call> call = std::make_shared<Call>();

        JUCE_DECLARE_NON_COPYABLE (Routine)
    };

    /** Looks now instead of at the next tick. */
    void poll();

private:
    void timerCallback() override { poll(); }
    std::vector<std::weak_ptr<Routine::Call>> copyCalls();

    juce::CriticalSection listLock; // a host may restore a state, and so make sources, on a thread of its own
    std::vector<std::weak_ptr<Routine::Call>> calls;
};

} // namespace halcyne
