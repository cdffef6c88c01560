// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_core/juce_core.h>

namespace halcyne
{

/** Orders files by their names without the extension, capitals or not: negative, zero or positive. */
inline int compareFileTitles (const juce::File& a, const juce::File& b)
{
    return a.getFileNameWithoutExtension().compareIgnoreCase (b.getFileNameWithoutExtension());
}

/** Puts files into the order in which menus list them. */
inline void sortPathsByFileName (juce::Array<juce::File>& files)
{
    std::sort (files.begin(), files.end(), [] (const auto& a, const auto& b) { return compareFileTitles (a, b) < 0; });
}

} // namespace halcyne
