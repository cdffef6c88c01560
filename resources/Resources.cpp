// SPDX-License-Identifier: AGPL-3.0-or-later
#include "resources/Resources.h"

#include <algorithm>

namespace resources
{
namespace detail
{
// Defined by the source file that the build writes.
extern const Resource table[];
extern const std::size_t tableSize;
}

std::span<const Resource> all()
{
    return { detail::table, detail::tableSize };
}

Resource find (std::string_view name)
{
    const auto files = all();
    const auto found = std::find_if (files.begin(), files.end(), [name] (auto& file) { return file.name == name; });
    return found != files.end() ? *found : Resource {};
}
}
