// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_core/juce_core.h>

#include <filesystem>

namespace halcyne
{

std::filesystem::path pathOf (const juce::File&);

/** False for a pipe or a device too, whose opening may never return. Links are followed. */
bool isRegularFile (const juce::File&);

/** As much of a file's name as file systems take in front of this ending. */
juce::String shortenFileName (juce::String name, const juce::String& ending);

/** Has the function write a file, which is the old one or the new one at any time, whoever else writes it and whenever
    the host ends. A link stays, and the file behind it is replaced. False, and no change, when anything fails. */
bool writeWholeFile (const juce::File&, const std::function<bool (juce::OutputStream&)>& write);

} // namespace halcyne
