// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "state/PresetSummary.h"

#include <filesystem>
#include <mutex>

namespace halcyne
{

/** What the preset files said when they were last read, for all instances in the host.

    Reading thousands of presets takes seconds, so none is read again while it stays as it is, and what would keep the
    user waiting is read in the background. Hold it by a juce::SharedResourcePointer. Any thread but the audio thread.
*/
class PresetIndex
{
public:
    struct Folder
    {
        PresetSummaries summaries {};
        bool isComplete = true; // else some are missing or old: ask again when isReading() is over
    };

    /** The presets that lie in a folder. Of the new and the changed ones, so many are read at once. */
    Folder list (const juce::File& folder, int maxReadAtOnce);

    /** Reads one file at once unless it is known as it is. */
    std::shared_ptr<const PresetSummary> read (const juce::File&);

    bool isReading() const;

private:
    /** What changes when a file is written. */
    struct Stamp
    {
        explicit Stamp (const juce::File&);
        bool operator== (const Stamp&) const = default;

        /** A file system's clock moves in steps: a file that was written just now may change and keep its stamp. */
        bool isRecent() const;

        std::filesystem::file_time_type written;
        std::uintmax_t size;
    };

    struct KnownFile
    {
        std::optional<Stamp> stamp {}; // nothing when it can't be trusted
        std::shared_ptr<const PresetSummary> summary {};
    };

    KnownFile find (const juce::File&) const;
    void forgetOthers (const juce::File& folder, const juce::Array<juce::File>& files);
    void readLater (juce::Array<juce::File>);

    mutable std::mutex mutex;
    std::map<juce::String, KnownFile> known;  // by path
    std::unique_ptr<juce::ThreadPool> reader; // made when first needed; the last member, so that it ends first
};

} // namespace halcyne
