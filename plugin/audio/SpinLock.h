// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <atomic>
#include <thread>

namespace halcyne
{

/** The lock of small data that the audio thread shares with the message thread.

    The audio thread only tries; the message thread locks, and yields between its tries.
*/
class SpinLock
{
public:
    bool tryLock() noexcept { return ! held.exchange (true, std::memory_order_acquire); }

    bool tryLock (int attempts) noexcept
    {
        for (int i = 0; i < attempts; ++i)
            if (tryLock())
                return true;

        return false;
    }

    void lock() noexcept
    {
        constexpr int attemptsBeforeYielding = 20;

        if (tryLock (attemptsBeforeYielding))
            return;

        while (! tryLock())
            std::this_thread::yield();
    }

    void unlock() noexcept { held.store (false, std::memory_order_release); }

private:
    std::atomic<bool> held { false };
};

} // namespace halcyne
