// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "synth/sources/wavetables/FileVersion.h"
#include "synth/sources/wavetables/MipSet.h"

namespace halcyne
{

/** Built sets are kept on disk, one file for each version of a table. */
juce::String getMipCacheFileName (const juce::String& relativePath, FileVersion);

/** Others see the whole file or none. False when it couldn't be written, or when it was given up. */
bool writeMipCacheFile (const MipSet&, const juce::File&, const std::atomic<bool>& giveUp);

/** nullptr unless the file is whole, sound and has so many frames. */
std::unique_ptr<MipSet> readMipCacheFile (const juce::File&, int numFrames);

} // namespace halcyne
