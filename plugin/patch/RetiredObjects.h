// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_core/juce_core.h>

#include <memory>
#include <vector>

namespace halcyne
{

/** Engines and sources that have left the patch but may still be on show.

    Panels, visualisers and timers hold plain pointers to them. So each waits here, stamped with the version of
    the patch that no longer has it, until the editor has rebuilt for that version.
*/
class RetiredObjects
{
public:
    template <typename Object>
    void add (std::unique_ptr<Object> object, int topologyVersion)
    {
        if (object != nullptr)
            add (std::shared_ptr<void> (std::move (object)), topologyVersion);
    }

    /** Frees what left the patch in this version or an earlier one. Message thread. */
    void freeUpTo (int topologyVersion);

private:
    struct Entry
    {
        std::shared_ptr<void> object;
        int version;
    };

    void add (std::shared_ptr<void>, int topologyVersion);

    juce::CriticalSection lock; // a host may restore a state on a thread of its own
    std::vector<Entry> entries;
};

} // namespace halcyne
