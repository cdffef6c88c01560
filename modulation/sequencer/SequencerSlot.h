// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "modulation/sequencer/SequencerState.h"

#include <juce_core/juce_core.h>

namespace halcyne
{

/** One sequencer's settings on their way from the editor to the audio thread.

    The editor changes them, a host may save them on a thread of its own, and the audio thread may wait for neither. So
    the pending ones are only ever copied whole, under a lock that the audio thread merely tries.
*/
class SequencerSlot
{
public:
    /** These three are not for the audio thread. */
    SequencerState getPending() const
    {
        const juce::SpinLock::ScopedLockType held (lock);
        return pending;
    }

    template <typename Change>
    void editPending (Change&& change)
    {
        const juce::SpinLock::ScopedLockType held (lock);
        change (pending);
        ++pendingVersion;
    }

    void setPending (const SequencerState& state)
    {
        editPending ([&] (SequencerState& edited) { edited = state; });
    }

    /** Goes up with every edit. */
    std::uint32_t getPendingVersion() const noexcept { return pendingVersion; }

    /** Audio thread. True when the live settings are new; an edit that is under way is taken the next time. */
    bool applyPendingSequencerState() noexcept
    {
        if (pendingVersion == appliedVersion)
            return false;

        const juce::SpinLock::ScopedTryLockType held (lock);

        if (! held.isLocked())
            return false;

        live = pending;
        appliedVersion = pendingVersion;
        return true;
    }

    /** Audio thread. */
    const SequencerState& getLive() const noexcept { return live; }

private:
    juce::SpinLock lock;
    SequencerState live, pending;
    std::atomic<std::uint32_t> pendingVersion { 0 };
    std::uint32_t appliedVersion = 0;
};

} // namespace halcyne
