// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <cstddef>
#include <span>
#include <string_view>

/** The files compiled into the modules: typefaces, pictures and tables. */
namespace resources
{
struct Resource
{
    std::string_view name;
    const void* data = nullptr;
    std::size_t size = 0;

    explicit operator bool() const { return data != nullptr; }
    std::string_view text() const { return { static_cast<const char*> (data), size }; }
};

/** Finds a file by its name without folders, such as "Inter-Regular.otf".
    The result is false when there is no such file. */
Resource find (std::string_view name);

/** All embedded files. */
std::span<const Resource> all();
}
