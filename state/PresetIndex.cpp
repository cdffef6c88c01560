// SPDX-License-Identifier: AGPL-3.0-or-later
#include "state/PresetIndex.h"

#include "plugin/WholeFile.h"

#include <set>

namespace halcyne
{

// Keeps one summary for each file path and reuses it while the file's time and size stay the same.
// A listing drops files that have gone, reads up to its limit at once and passes the rest to a
// single background thread, which stores its results through read; a later listing picks them up.
// The mutex guards the map and the pool but isn't held while a file is read, so a slow file
// doesn't hold up other callers.
PresetIndex::Stamp::Stamp (const juce::File& file)
{
    std::error_code ignored; // a file that has gone gets values that none has
    const auto path = pathOf (file);
    written = std::filesystem::last_write_time (path, ignored);
    size = std::filesystem::file_size (path, ignored);
}

bool PresetIndex::Stamp::isRecent() const
{
    // Written 15 ms ago is recent, 25 ms ago is not. The upper bound keeps a file dated far in the
    // future from being read again at each listing.
    constexpr std::chrono::milliseconds clockStep (20);
    const auto now = std::filesystem::file_time_type::clock::now();
    return written > now - clockStep && written < now + clockStep;
}

//==============================================================================
PresetIndex::Folder PresetIndex::list (const juce::File& folder, int maxReadAtOnce)
{
    const auto files = findPresetFiles (folder);
    forgetOthers (folder, files);

    Folder result;
    juce::Array<juce::File> unread;

    for (const auto& file : files)
    {
        auto [stamp, summary] = find (file);

        // Also true without a stamp, when the file is new or was recent as it was read. A
        // postponed file still shows its old summary, if it has one.
        if (stamp != Stamp (file))
        {
            if (maxReadAtOnce-- > 0)
                summary = read (file);
            else
                unread.add (file);
        }

        if (summary != nullptr)
            result.summaries.push_back (std::move (summary));
    }

    result.isComplete = unread.isEmpty();

    if (! result.isComplete)
        readLater (std::move (unread));

    return result;
}

std::shared_ptr<const PresetSummary> PresetIndex::read (const juce::File& file)
{
    // Taken before the reading: if the file is written meanwhile, this stamp is out of date and
    // the next listing reads it again.
    const Stamp stamp (file);

    if (const auto before = find (file); before.stamp == stamp)
        return before.summary;

    const KnownFile now { stamp.isRecent() ? std::nullopt : std::optional (stamp), std::make_shared<PresetSummary> (file) };
    const std::scoped_lock lock (mutex);
    known[file.getFullPathName()] = now;
    return now.summary;
}

bool PresetIndex::isReading() const
{
    const std::scoped_lock lock (mutex);
    return reader != nullptr && reader->getNumJobs() > 0;
}

//==============================================================================
PresetIndex::KnownFile PresetIndex::find (const juce::File& file) const
{
    const std::scoped_lock lock (mutex);
    const auto found = known.find (file.getFullPathName());
    return found != known.end() ? found->second : KnownFile();
}

void PresetIndex::forgetOthers (const juce::File& folder, const juce::Array<juce::File>& files)
{
    const std::set<juce::File> there (files.begin(), files.end());
    const std::scoped_lock lock (mutex);

    // Only this folder's files are dropped; those of other folders are not in the given list and
    // must stay.
    std::erase_if (known,
                   [&] (const auto& item) {
                       const auto& file = item.second.summary->file;
                       return ! there.contains (file) && file.getParentDirectory() == folder;
                   });
}

void PresetIndex::readLater (juce::Array<juce::File> files)
{
    const std::scoped_lock lock (mutex);

    if (reader == nullptr)
        reader = std::make_unique<juce::ThreadPool> (juce::ThreadPoolOptions().withThreadName ("HC-Presets").withNumberOfThreads (1));

    reader->addJob (
        [this, files = std::move (files)] {
            // When the pool shuts down, the remaining files are passed over, so that it ends soon.
            for (const auto& file : files)
                if (! juce::ThreadPoolJob::getCurrentThreadPoolJob()->shouldExit())
                    read (file);
        });
}

} // namespace halcyne
