// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_core/juce_core.h>

namespace halcyne
{

/** What tells one version of a file from the next. The system's own identifier does it for files that swap their names. */
struct FileVersion
{
    juce::int64 size = -1, modificationTime = -1;
    juce::uint64 identifier = 0;

    static FileVersion of (const juce::File& file)
    {
        return { file.getSize(), file.getLastModificationTime().toMilliseconds(), file.getFileIdentifier() };
    }

    bool operator== (const FileVersion&) const = default;
};

} // namespace halcyne
