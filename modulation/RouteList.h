// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "modulation/ModulationRoute.h"

#include <mutex>
#include <span>
#include <vector>

namespace halcyne
{

/** The patch's routes, which the audio thread walks in every block while other threads edit and show them.

    Whoever changes the routes holds both locks. Displays, which read them all the time, hold only the first, so that
    the audio thread, which only tries the second, finds it taken by nothing but an edit.
*/
class RouteList
{
public:
    RouteList();

    /** The index of the new route; -1 when the list is full. */
    int add (const ModulationRoute&);
    void clear();
    void remove (int index);
    void removeTargets (int firstSlot, int count);

    /** Calls the function with the route; false when the index has none. */
    template <typename Edit>
    bool edit (int index, Edit&& function)
    {
        return change (
            [&] {
                if (! juce::isPositiveAndBelow (index, (int) routes.size()))
                    return false;

                function (routes[(size_t) index]);
                return true;
            });
    }

    std::vector<ModulationRoute> copy() const;

    /** Changes with every edit. */
    juce::uint32 getChangeCounter() const noexcept { return changeCounter.load (std::memory_order_acquire); }

    /** Calls the function with all routes. For the audio thread: while someone edits them it does nothing, and returns
        false. */
    template <typename Function>
    bool useIfFree (Function&& function) noexcept
    {
        const juce::SpinLock::ScopedTryLockType audio (audioLock);

        if (audio.isLocked())
            function (std::span (routes));

        return audio.isLocked();
    }

private:
    template <typename Change>
    auto change (Change&& function)
    {
        const std::lock_guard others (editLock);
        const juce::SpinLock::ScopedLockType audio (audioLock);
        changeCounter.fetch_add (1, std::memory_order_acq_rel);
        return function();
    }

    mutable std::mutex editLock;
    juce::SpinLock audioLock;
    std::vector<ModulationRoute> routes;
    std::atomic<juce::uint32> changeCounter { 0 };
};

} // namespace halcyne
