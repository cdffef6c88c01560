// SPDX-License-Identifier: AGPL-3.0-or-later
#include "plugin/patch/RetiredObjects.h"

namespace halcyne
{

// Keeps removed objects alive in a locked list, each with a version, and lets go of them once a
// caller names that version or a later one.
void RetiredObjects::add (std::shared_ptr<void> object, int topologyVersion)
{
    const juce::ScopedLock scopedLock (lock);
    entries.push_back ({ std::move (object), topologyVersion });
}

void RetiredObjects::freeUpTo (int topologyVersion)
{
    std::vector<Entry> freed; // destroyed after the lock is released

    const juce::ScopedLock scopedLock (lock);
    // Entries still needed move to the front, so that one cut takes the rest: with versions 3, 5,
    // 4 and an argument of 4, only 5 stays.
    const auto firstFreed = std::stable_partition (entries.begin(),
                                                   entries.end(),
                                                   [=] (const Entry& entry) { return entry.version > topologyVersion; });
    freed.assign (std::make_move_iterator (firstFreed), std::make_move_iterator (entries.end()));
    entries.erase (firstFreed, entries.end());
}

} // namespace halcyne
