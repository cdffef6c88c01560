// SPDX-License-Identifier: AGPL-3.0-or-later
#include "synth/sources/wavetables/MipCacheFile.h"

#include "plugin/WholeFile.h"

#include <bit>

namespace halcyne
{

namespace
{
// Keeps a MipSet on disk as a header followed by the raw values, frame by frame. The name is a
// hash of the source's path and version, so a changed source leads to another file. The reader
// returns either a complete set or nullptr.
static_assert (std::endian::native == std::endian::little, "The files hold memory as it is.");

struct Header
{
    std::array<char, 4> magic { 'T', 'W', 'C', 'H' };
    // The defaults describe the present layout, so comparing whole headers turns away a file with
    // another version or table size.
    std::int32_t version = 2, numFrames = 0, numLevels = MipSet::numLevels, samplesPerLevel = waveFrameSize, numChannels = 0;

    bool operator== (const Header&) const = default;
};

constexpr size_t bytesPerFrame = MipSet::valuesPerFrame * sizeof (float);

/** No level of a frame within full scale comes near the limit, and most damage goes beyond it. */
bool isPlausible (std::span<const float> values)
{
    // The negated comparison counts NaN as damage too.
    return std::ranges::count_if (values, [] (float value) { return ! (std::abs (value) < 16.0f); }) == 0;
}
} // namespace

juce::String getMipCacheFileName (const juce::String& relativePath, FileVersion version)
{
    // Changing the suffix gives every file a new name.
    const auto key = relativePath + "|" + juce::String (version.size) + "|" + juce::String (version.modificationTime) + "|"
                     + juce::String (version.identifier) + "|heal3";
    return "wt_" + juce::String (key.hashCode64()) + ".hcmip";
}

bool writeMipCacheFile (const MipSet& set, const juce::File& file, const std::atomic<bool>& giveUp)
{
    const auto write = [&] (juce::OutputStream& out) {
        const Header header { .numFrames = set.numFrames, .numChannels = set.numChannels };
        bool isWritten = out.write (&header, sizeof (header));

        // giveUp is looked at before each frame, and stopping counts as failure.
        for (auto rest = set.getValues(); isWritten && ! rest.empty(); rest = rest.subspan (MipSet::valuesPerFrame))
            isWritten = ! giveUp && out.write (rest.data(), bytesPerFrame);

        return isWritten;
    };

    return file.getParentDirectory().createDirectory().wasOk() && writeWholeFile (file, write);
}

std::unique_ptr<MipSet> readMipCacheFile (const juce::File& file, int numFrames)
{
    juce::FileInputStream stream (file);
    Header header;

    // Only 1 and 2 channels can match: a stored 7 is compared with 1 and refused.
    if (! stream.openedOk() || stream.read (&header, sizeof (header)) != sizeof (header)
        || header != Header { .numFrames = numFrames, .numChannels = header.numChannels == 2 ? 2 : 1 })
        return nullptr;

    auto set = std::make_unique<MipSet> (numFrames, header.numChannels);

    // A short read or an implausible frame discards the whole set.
    for (auto rest = set->getValues(); ! rest.empty(); rest = rest.subspan (MipSet::valuesPerFrame))
        if (stream.read (rest.data(), (int) bytesPerFrame) != (int) bytesPerFrame || ! isPlausible (rest.first (MipSet::valuesPerFrame)))
            return nullptr;

    return set;
}

} // namespace halcyne
