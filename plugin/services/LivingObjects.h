// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <cstddef>
#include <memory>
#include <mutex>
#include <utility>
#include <vector>

namespace halcyne
{

/** Finds an object again for as long as somebody holds it, in any instance of the plug-in. Each may come with a note of
    what it is known by. Not for the audio thread. */
template <typename Object, typename Note = std::nullptr_t>
class LivingObjects
{
public:
    using Pointer = std::shared_ptr<const Object>;

    void add (const Pointer& object, const Note& note = {})
    {
        const std::lock_guard held (mutex);
        std::erase_if (entries, [] (const auto& entry) { return entry.first.expired(); });
        entries.emplace_back (object, note);
    }

    /** The first for which the function returns true. That may take its time: nobody waits meanwhile. */
    template <typename Condition>
    Pointer find (Condition&& isWanted) const
    {
        for (const auto& [object, note] : copy())
            if (auto living = object.lock(); living != nullptr && isWanted (*living, note))
                return living;

        return nullptr;
    }

private:
    using Entries = std::vector<std::pair<std::weak_ptr<const Object>, Note>>;

    Entries copy() const
    {
        const std::lock_guard held (mutex);
        return entries;
    }

    mutable std::mutex mutex;
    Entries entries;
};

} // namespace halcyne
