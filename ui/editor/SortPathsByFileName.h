// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_core/juce_core.h>

namespace halcyne
{

/** Puts files into the order in which menus list them: by name without extension, capitals or not. */
inline void sortPathsByFileName (juce::Array<juce::File>& files)
{
    std::sort (files.begin(), files.end(), [] (const auto& a, const auto& b)
    {
        return a.getFileNameWithoutExtension().compareIgnoreCase (b.getFileNameWithoutExtension()) < 0;
    });
}

} // namespace halcyne
