// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_core/juce_core.h>

#include <atomic>
#include <memory>
#include <utility>

namespace halcyne
{

/** Brings an object that was prepared elsewhere (a sample, an impulse response, a model) to the audio thread.

    The audio thread may neither wait for the object nor be the one that frees it. So it takes the new one under a lock
    that it only tries, and leaves the old one behind, for the next set() or collect() to free.

    Make T const for what views and savers look at while it plays.
*/
template <typename T>
class HandOver
{
public:
    using Pointer = std::shared_ptr<T>;

    /** Offers an object, or nullptr for none. One that was never taken is dropped. Not on the audio thread. */
    void set (Pointer next)
    {
        Pointer leftBehind;
        const juce::SpinLock::ScopedLockType held (lock); // ends first: both old ones are freed outside it
        std::swap (latest, next);
        std::swap (leftBehind, retired);
        waiting = true;
    }

    /** What was offered last, taken or not. Not on the audio thread. */
    Pointer get() const
    {
        const juce::SpinLock::ScopedLockType held (lock);
        return latest;
    }

    /** Frees what the audio thread has left behind. Call it from a timer or a DeferredWork::Routine. */
    void collect()
    {
        Pointer leftBehind;
        const juce::SpinLock::ScopedLockType held (lock);
        std::swap (leftBehind, retired);
    }

    /** True while an offer has not been taken: time to fade the old sound out. Any thread. */
    bool isWaiting() const noexcept { return waiting; }

    /** Makes the offer current; true if that has happened now. Audio thread, or while no audio runs. */
    bool take() noexcept
    {
        if (! waiting)
            return false;

        const juce::SpinLock::ScopedTryLockType held (lock);

        if (! held.isLocked())
            return false;

        retired = std::exchange (inUse, latest); // empty before: each offer clears it, and is taken once
        waiting = false;
        return true;
    }

    /** What was taken last, or nullptr. It lives until the next take(). Audio thread. */
    T* current() const noexcept { return inUse.get(); }

private:
    juce::SpinLock lock;
    Pointer latest, retired;
    Pointer inUse;
    std::atomic<bool> waiting { false };
};

} // namespace halcyne
