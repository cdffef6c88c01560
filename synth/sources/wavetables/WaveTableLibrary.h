// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/services/WaveTableRequests.h"
#include "synth/sources/wavetables/FileVersion.h"
#include "synth/sources/wavetables/MipSet.h"
#include "synth/sources/wavetables/WaveTableFolders.h"

#include <mutex>
#include <optional>

namespace halcyne
{

/** A folder of the chooser's menu, or a table in it. */
struct WaveTableMenuNode
{
    juce::String name;
    int entryIndex = -1; // -1: a folder
    std::vector<WaveTableMenuNode> children {};
};

/** The wavetable files of this machine, and the sets that have been built of them.

    A table is known by its index until the next rescan, and by its relative path for good. The folders are read when somebody
    first needs the list, and tables are built on a thread of the library's own.

    The audio thread never waits here and never frees a set: the library holds on to each one until all copies of it have gone.
*/
class WaveTableLibrary
{
public:
    using Set = std::shared_ptr<const MipSet>;

    explicit WaveTableLibrary (WaveTableFolders = WaveTableFolders::standard(), size_t budgetInBytes = size_t (1) << 30);
    ~WaveTableLibrary();

    //==============================================================================
    /** The set to play or to show, or nullptr while there is none. Asks for a missing one to be built, and keeps the table from
        being evicted for the next seconds: call it in every block, also in silence. Any thread. */
    Set useTable (int index) noexcept;

    /** Only looks. Any thread. */
    Set getMipSet (int index) const noexcept;

    /** True when it is no use waiting for a set: there is no such table, or its file has made none. Any thread. */
    bool hasFailed (int index) const noexcept;

    /** One sample of the left channel, or 0. Any thread. */
    float sampleTable (int index, float position, double phase, const MipPick&) const noexcept;

    //==============================================================================
    // The rest is not for the audio thread.

    /** Reads the folders anew. Indices may change, and every set is dropped. */
    void rescan();

    /** Changes with every rescan and every set that comes or goes. */
    int getVersion() const noexcept { return version; }

    int getNumTables();

    /** -1 for none. A file of the user's that came after the last scan joins the list at its end. */
    int indexOf (const juce::String& relativePath);

    /** Where the user's table of this name lies or would lie. File() for a name, which may come from anywhere, that no table
        is to have. */
    juce::File getUserFile (const juce::String& relativePath) const;

    std::optional<WaveTableEntry> getEntry (int index);
    WaveTableMenuNode buildMenuTree();

    /** The version of its file that plays; that of no file while there is no set. */
    FileVersion getBuiltVersion (int index);

    /** Builds a table here and now, unless it is built and its file unchanged. True when it has a set afterwards. */
    bool buildTable (int index);

    /** Builds a table that has no set, so that useTable() finds one if the file allows. For an offline render. */
    void waitForTable (int index);

    /** Starts the builds that were asked for and frees the sets that nobody holds any more. Every 30 ms or so. */
    void serve();

    size_t getBuiltBytes() const noexcept { return builtBytes; }

private:
    struct Table;
    class Reading;
    using Tables = std::vector<std::shared_ptr<Table>>;

    const Tables& getTables();
    void readFolders();
    std::unique_ptr<Tables> showTables (std::unique_ptr<Tables>);
    std::shared_ptr<Table> findTable (int index);
    void publish (Table&, const Set&);
    void withdraw (Table&);
    void evictOverBudget (const Table& justBuilt);
    void waitForReaders() const noexcept;

    const WaveTableFolders folders;
    const size_t budget;

    std::mutex libraryMutex; // for all but the audio thread; never held while a table is built
    std::unique_ptr<Tables> tables;
    std::vector<Set> retiredSets;
    juce::uint64 useCounter = 0;

    std::atomic<const Tables*> readableTables { nullptr };
    mutable std::atomic<int> numReaders { 0 };
    std::atomic<size_t> builtBytes { 0 };
    std::atomic<int> version { 0 };
    std::atomic<juce::int64> now { 0 }; // in calls of serve()

    WaveTableRequests requests;
    std::atomic<bool> hasRequests { false }, isClosing { false };
    std::unique_ptr<juce::ThreadPool> builder;

    JUCE_DECLARE_NON_COPYABLE (WaveTableLibrary)
};

} // namespace halcyne
