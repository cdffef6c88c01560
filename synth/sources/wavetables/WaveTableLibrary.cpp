// SPDX-License-Identifier: AGPL-3.0-or-later
#include "synth/sources/wavetables/WaveTableLibrary.h"

#include "plugin/services/SavedPaths.h"
#include "synth/sources/wavetables/MipCacheFile.h"
#include "synth/sources/wavetables/SharedMipSets.h"

#include <thread>

namespace halcyne
{

namespace
{
// Lists the tables and lends out their built sets. useTable() pins a table and returns its set, or
// leaves a request; serve(), which has to be called regularly, counts the ticks, frees retired
// sets and starts a job for the requests. The job's buildTable() loads, publishes, and evicts what
// exceeds the budget. Whoever changes the list or a set holds libraryMutex. Readers take no lock
// and are only counted, so a change hides the old state first and then waits for them.
constexpr juce::int64 pinnedTicks = 64; // about two seconds
}

// Held by shared pointers, so that a build can go on with its table after a rescan has replaced
// the list.
struct WaveTableLibrary::Table
{
    explicit Table (WaveTableEntry e) : entry (std::move (e)) {}

    Set copySet() const noexcept { return isPublished ? set : nullptr; }

    WaveTableEntry entry;
    FileVersion triedVersion; // of the set, or of the attempt that failed
    // Set by buildTable() and not by playing. Playing counts through pinnedUntil.
    juce::uint64 lastUse = 0;
    // False once a rescan has replaced the table. A build that is still under way then doesn't
    // publish into it.
    bool isListed = true;

    Set set; // changes only while it is not published
    std::atomic<bool> isPublished { false }, hasFailed { false };
    std::atomic<juce::int64> pinnedUntil { 0 };
};

/** A reader counts itself in, looks, copies and counts itself out. Whoever takes something away hides it first, and then waits
    until the count is 0. */
class WaveTableLibrary::Reading
{
public:
    explicit Reading (const WaveTableLibrary& l) noexcept : library (l) { ++library.numReaders; }
    ~Reading() { --library.numReaders; }

    Table* find (int index) const noexcept
    {
        // Loaded after the count has gone up. The other way round, the list could be freed between
        // the two.
        const auto* list = library.readableTables.load();
        return list != nullptr && juce::isPositiveAndBelow (index, list->size()) ? (*list)[(size_t) index].get() : nullptr;
    }

private:
    const WaveTableLibrary& library;
};

// Spins, which suits readers that only look and copy. A caller that is itself counted as a reader
// would wait for ever.
void WaveTableLibrary::waitForReaders() const noexcept
{
    while (numReaders != 0)
        std::this_thread::yield();
}

//==============================================================================
WaveTableLibrary::WaveTableLibrary (WaveTableFolders foldersToUse, size_t budgetInBytes)
    : folders (std::move (foldersToUse)), budget (budgetInBytes)
{
}

WaveTableLibrary::~WaveTableLibrary()
{
    // Comes before the wait: a running job then skips the requests it has left, and writing a
    // cache file is given up. The wait has no time limit, because the job uses this object.
    isClosing = true;

    if (builder != nullptr)
        builder->removeAllJobs (true, -1);
}

WaveTableLibrary::Set WaveTableLibrary::useTable (int index) noexcept
{
    if (index < 0)
        return nullptr;

    const Reading reading (*this);

    if (auto* table = reading.find (index))
    {
        // Pinned even when there is no set yet, so that the finished one isn't evicted before it
        // is heard.
        table->pinnedUntil.store (now + pinnedTicks, std::memory_order_relaxed);

        if (auto set = table->copySet())
            return set;
    }

    // Also reached before the folders have been read; the build then reads them. The flag is set
    // after the request, so that whoever sees the flag finds the request too.
    requests.requestBuild (index);
    hasRequests = true;
    return nullptr;
}

WaveTableLibrary::Set WaveTableLibrary::getMipSet (int index) const noexcept
{
    const Reading reading (*this);
    const auto* table = reading.find (index);
    return table != nullptr ? table->copySet() : nullptr;
}

bool WaveTableLibrary::hasFailed (int index) const noexcept
{
    const Reading reading (*this);
    // Until there is a list, an unknown index may still turn out to exist and hasn't failed. This
    // is read before the search: a list shown in between would otherwise make a good index look
    // failed.
    const bool areFoldersRead = readableTables != nullptr;
    const auto* table = reading.find (index);
    return table != nullptr ? table->hasFailed.load() : areFoldersRead;
}

float WaveTableLibrary::sampleTable (int index, float position, double phase, const MipPick& pick) const noexcept
{
    const auto set = getMipSet (index);
    return set != nullptr ? sampleWaveTable (set->left(), set->numFrames, position, phase, pick) : 0.0f;
}

//==============================================================================
void WaveTableLibrary::rescan()
{
    const std::lock_guard lock (libraryMutex);
    readFolders();
}

const WaveTableLibrary::Tables& WaveTableLibrary::getTables()
{
    // Reads the folders at the first need. The caller holds libraryMutex.
    if (tables == nullptr)
        readFolders();

    return *tables;
}

void WaveTableLibrary::readFolders()
{
    auto found = std::make_unique<Tables>();

    for (auto& entry : scanWaveTableFolders (folders))
        found->push_back (std::make_shared<Table> (std::move (entry)));

    // The new list is shown before the old tables are withdrawn. No set is carried over, so tables
    // in use have to be requested again.
    const auto old = showTables (std::move (found));

    for (size_t i = 0; old != nullptr && i < old->size(); ++i)
    {
        withdraw (*(*old)[i]);
        (*old)[i]->isListed = false;
    }
}

std::unique_ptr<WaveTableLibrary::Tables> WaveTableLibrary::showTables (std::unique_ptr<Tables> list)
{
    auto old = std::exchange (tables, std::move (list));
    readableTables = tables.get();
    // After this no reader is left in the old list, and the caller may destroy it.
    waitForReaders();
    ++version;
    return old;
}

std::shared_ptr<WaveTableLibrary::Table> WaveTableLibrary::findTable (int index)
{
    return index >= 0 && (size_t) index < getTables().size() ? getTables()[(size_t) index] : nullptr;
}

int WaveTableLibrary::getNumTables()
{
    const std::lock_guard lock (libraryMutex);
    return (int) getTables().size();
}

int WaveTableLibrary::indexOf (const juce::String& relativePath)
{
    if (relativePath.isEmpty())
        return -1;

    const std::lock_guard lock (libraryMutex);
    const auto& list = getTables();
    const auto find = [&list] (auto member, const auto& value) {
        const auto found = std::ranges::find (list, value, [=] (const auto& table) { return table->entry.*member; });
        return found != list.end() ? (int) (found - list.begin()) : -1;
    };

    if (const int index = find (&WaveTableEntry::relativePath, relativePath); index >= 0)
        return index;

    // A file that was added since the last scan is still found in the user's folder.
    const auto file = getUserFile (relativePath);

    if (! file.existsAsFile())
        return -1;

    if (const int index = find (&WaveTableEntry::file, file); index >= 0)
        return index; // where letter case makes no difference

    // Readers may be going through the present list, so a longer copy replaces it. The new table
    // goes to the end, out of order, which leaves the other indices as they were.
    auto longer = std::make_unique<Tables> (list);
    longer->push_back (std::make_shared<Table> (WaveTableEntry::make (file, relativePath, true)));
    showTables (std::move (longer));
    return (int) tables->size() - 1;
}

juce::File WaveTableLibrary::getUserFile (const juce::String& relativePath) const
{
    constexpr int mostFolders = 16; // every scan goes through all of them
    const auto file = savedPaths::within (folders.user, relativePath);
    // Counts the separators: "Bass/Fat.wav" lies in 1 folder. A refused path gives an empty file,
    // which doesn't exist for indexOf().
    const int numFolders = file.getRelativePathFrom (folders.user).retainCharacters ("/\\").length();
    return file.hasFileExtension ("wav") && numFolders <= mostFolders ? file : juce::File();
}

std::optional<WaveTableEntry> WaveTableLibrary::getEntry (int index)
{
    const std::lock_guard lock (libraryMutex);
    const auto table = findTable (index);
    return table != nullptr ? std::optional (table->entry) : std::nullopt;
}

WaveTableMenuNode WaveTableLibrary::buildMenuTree()
{
    const std::lock_guard lock (libraryMutex);
    WaveTableMenuNode root;
    int index = 0;

    for (const auto& table : getTables())
    {
        auto* folder = &root;

        for (const auto& name : table->entry.categories)
        {
            auto& children = folder->children;
            // A negative index marks a folder, so a table with the same name isn't mistaken for
            // one.
            const auto found = std::ranges::find_if (children, [&] (const auto& node) { return node.entryIndex < 0 && node.name == name; });
            folder = found != children.end() ? &*found : &children.emplace_back (WaveTableMenuNode { name });
        }

        folder->children.push_back ({ table->entry.displayName, index++ });
    }

    return root;
}

//==============================================================================
FileVersion WaveTableLibrary::getBuiltVersion (int index)
{
    const std::lock_guard lock (libraryMutex);
    const auto table = findTable (index);
    return table != nullptr && table->isPublished ? table->triedVersion : FileVersion();
}

bool WaveTableLibrary::buildTable (int index)
{
    std::unique_lock lock (libraryMutex);
    const auto table = findTable (index);

    if (table == nullptr)
        return false;

    const auto fileVersion = FileVersion::of (table->entry.file);
    table->lastUse = ++useCounter;

    // This version has been tried already. A failure isn't repeated until the file changes, and a
    // published set is simply kept.
    if (fileVersion == table->triedVersion)
    {
        table->hasFailed = ! table->isPublished; // also a file that went before its first try
        return table->isPublished;
    }

    // Loading can take seconds, and serve() and the other callers shouldn't be shut out for so
    // long. Everything that may have changed meanwhile is checked again below.
    lock.unlock();
    const auto cacheFile = folders.cache.getChildFile (getMipCacheFileName (table->entry.relativePath, fileVersion));
    const auto loaded = loadSharedMipSet (table->entry.file, cacheFile);
    lock.lock();

    if (fileVersion == table->triedVersion) // another thread was quicker
        return table->isPublished;

    // Has to come before the version is stored, because withdraw() resets it.
    withdraw (*table);
    table->triedVersion = fileVersion;
    table->hasFailed = loaded.set == nullptr;

    if (loaded.set == nullptr || ! table->isListed)
        return false;

    publish (*table, loaded.set);
    evictOverBudget (*table);
    lock.unlock();

    // The table can be played already and the lock is free, so a slow disk holds up neither.
    if (loaded.isMissingFromCache)
        writeMipCacheFile (*loaded.set, cacheFile, isClosing);

    return true;
}

void WaveTableLibrary::waitForTable (int index)
{
    // Asking through useTable() also pins the table. The request it leaves does no harm: a later
    // build finds the version tried and returns at once.
    if (index >= 0 && useTable (index) == nullptr)
        buildTable (index);
}

void WaveTableLibrary::publish (Table& table, const Set& shared)
{
    // A count of its own, which tells when this library's readers have let go, whatever other instances do with the set.
    table.set = Set (std::make_shared<Set> (shared), shared.get());
    table.entry.hasAirModel = shared->isStereo();
    // Comes after the set is in place, since readers copy it as soon as they see this.
    table.isPublished = true;
    builtBytes += shared->getNumBytes();
    ++version;
}

void WaveTableLibrary::withdraw (Table& table)
{
    if (! table.isPublished.exchange (false))
        return;

    waitForReaders();
    builtBytes -= table.set->getNumBytes();
    // A copy may still be in use, so the set isn't freed here but kept until serve() finds no
    // other holder.
    retiredSets.push_back (std::move (table.set));
    // Forgets the version, or buildTable() would take the evicted table for one that failed and
    // never load it again.
    table.triedVersion = {};
    ++version;
}

void WaveTableLibrary::evictOverBudget (const Table& justBuilt)
{
    // Far over budget, it clears more than it must: with a budget of 100 MB, 150 MB shrink to 100,
    // but 230 MB shrink to 50.
    const size_t limit = builtBytes > 2 * budget ? budget / 2 : budget;

    while (builtBytes > limit)
    {
        Table* oldest = nullptr;

        for (const auto& table : *tables)
            if (table->isPublished && table.get() != &justBuilt && table->pinnedUntil <= now)
                if (oldest == nullptr || table->lastUse < oldest->lastUse)
                    oldest = table.get();

        // All that is left is pinned or just built, so the budget stays exceeded for now.
        if (oldest == nullptr)
            return;

        withdraw (*oldest);
    }
}

void WaveTableLibrary::serve()
{
    // Counts even when the lock is taken, since pins expire by this clock.
    ++now;

    const std::unique_lock lock (libraryMutex, std::try_to_lock); // the builder may be reading the folders

    if (! lock.owns_lock())
        return;

    // A count of 1 means that this list is the last holder, so the memory is freed here and not in
    // a reader's thread.
    std::erase_if (retiredSets, [] (const Set& set) { return set.use_count() == 1; });

    // While a job runs, the flag isn't touched, so new requests wait for a later call instead of
    // being lost.
    if ((builder != nullptr && builder->getNumJobs() > 0) || ! hasRequests.exchange (false))
        return;

    if (builder == nullptr)
        builder = std::make_unique<juce::ThreadPool> (juce::ThreadPoolOptions().withThreadName ("HC-WaveTables").withNumberOfThreads (1));

    // One job goes through the requests. When closing, it passes on -1, for which buildTable()
    // returns without loading.
    builder->addJob ([this] { requests.serve ([this] (int index) { buildTable (isClosing ? -1 : index); }); });
}

} // namespace halcyne
