// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "state/PresetLibrary.h"
#include "state/PresetManager.h"

namespace halcyne
{

/** All that lists and menus need of one preset file, from one reading of its text. */
struct PresetSummary
{
    explicit PresetSummary (const juce::File&);

    const juce::File file;
    std::optional<PresetEntry> entry;        // nothing when the file is no preset
    std::vector<PresetLibraryEntry> engines; // the first of each type
};

} // namespace halcyne
