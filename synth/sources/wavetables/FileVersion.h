// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_core/juce_core.h>

namespace halcyne
{

/** What tells one version of a file from the next. */
struct FileVersion
{
    juce::int64 size = -1, modificationTime = -1;

    static FileVersion of (const juce::File& file) { return { file.getSize(), file.getLastModificationTime().toMilliseconds() }; }
    bool operator== (const FileVersion&) const = default;
};

} // namespace halcyne
