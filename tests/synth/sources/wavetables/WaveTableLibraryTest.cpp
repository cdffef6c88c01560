// SPDX-License-Identifier: AGPL-3.0-or-later
#include "synth/sources/wavetables/WaveTableLibrary.h"

#include "synth/sources/wavetables/MipCacheFile.h"
#include "tests/support/RealtimeGuard.h"
#include "tests/support/WaveTableFiles.h"

#include <gtest/gtest.h>

#include <thread>

using namespace halcyne;

namespace
{
// Wavetable files are written into a throwaway folder tree, and a library over that tree is then
// asked to list, build, share, cache and evict tables and to serve an audio thread. Building turns
// a source file into a set of samples, and a file in the cache folder can stand in for that work
// in a later library. A rescan drops what was built, so a table has to be built again before it
// can be read. The constant is the built size of a table with one frame, against which the tests
// measure memory, the cache file and the eviction budget.
constexpr size_t bytesPerFrame = 196608;

struct WaveTableLibraryTest : testing::Test
{
    // Locals of a test body are gone before the fixture is destroyed, so no library is still using
    // the folders here.
    ~WaveTableLibraryTest() override { root.deleteRecursively(); }

    // Writing to a path that exists replaces the table there, which is how the tests imitate a
    // file that changes under a running library.
    juce::File add (const juce::String& path, int numFrames = 1, int harmonic = 1) const
    {
        writeWaveTable (folders.user.getChildFile (path), makeSineFrames (numFrames, harmonic));
        return folders.user.getChildFile (path);
    }

    // Must stay above folders, because members are initialised in the order of their declaration
    // and folders is derived from root.
    const juce::File root = juce::File::createTempFile ("tables");
    const WaveTableFolders folders { root.getChildFile ("factory"), root.getChildFile ("user"), root.getChildFile ("cache") };
};
} // namespace

TEST (WaveTableEntry, isNamedAfterItsPath)
{
    struct Case
    {
        const char *path, *name, *categories;
    };

    // In the first case the folder's code "XY" is dropped from the file name, as are the "free" at
    // its end and the note on samples, and lower-case words get capitals. "Bright saw" already has
    // a capital and keeps its spelling. "XYZ-" and "Free" stay whole, since nothing useful would
    // be left of them.
    for (const auto& c : { Case { "XY Analog/Saws in 2048 samples-per-frame/XY - warm_saw free.wav", "Warm Saw", "XY Analog|Saws" },
                           Case { "Pads_in_2048_samples-per-frame/dark  pad_free.wav", "Dark Pad", "Pads" },
                           Case { "in 2048 Pads/Bright saw.wav", "Bright saw", "in 2048 Pads" },
                           Case { "XYZ/XYZ-.wav", "XYZ-", "XYZ" },
                           Case { "Xy Pack, old/Xy one.wav", "Xy one", "Xy Pack old" },
                           Case { "Free.wav", "Free", "" } })
    {
        const auto entry = WaveTableEntry::make (juce::File::getCurrentWorkingDirectory().getChildFile (c.path), c.path, true);
        EXPECT_EQ (entry.displayName, c.name);
        EXPECT_EQ (entry.categories.joinIntoString ("|"), c.categories);
    }
}

TEST_F (WaveTableLibraryTest, listsBothFoldersInOneOrder)
{
    // The files are empty, so listing cannot depend on their content. Five have a wave extension,
    // but same.wav exists in both folders under one relative path and counts once, which leaves
    // four.
    for (const auto* path :
         { "factory/Pads/beta.wav", "factory/same.wav", "user/same.wav", "user/pads/Alpha.WAV", "user/Pads/c.wav", "user/x.txt" })
        root.getChildFile (path).create();

    // The first link leads from inside the user folder back to its top, so a scan that followed it
    // would go round in circles. The second would list the tables of Pads twice.
    folders.user.createSymbolicLink (folders.user.getChildFile ("Pads/circle"), false);
    folders.user.getChildFile ("Pads").createSymbolicLink (folders.user.getChildFile ("Again"), false);

    WaveTableLibrary library (folders);
    ASSERT_EQ (library.getNumTables(), 4);
    EXPECT_EQ (library.indexOf ("pads/Alpha.WAV"), 0);
    EXPECT_EQ (library.indexOf ("Pads/c.wav"), 2);
    // The order ignores case, but a lookup does not: Pads/c.wav is found and pads/c.wav is not.
    EXPECT_EQ (library.indexOf ("pads/c.wav"), -1);
    // Where both folders have the same relative path, the user's file wins over the factory's.
    EXPECT_TRUE (library.getEntry (3)->file.isAChildOf (folders.user));
    EXPECT_FALSE (library.getEntry (4) || library.getEntry (-1) || library.buildTable (4) || library.getMipSet (4));

    const auto menu = library.buildMenuTree();
    ASSERT_EQ (menu.children.size(), 3u);
    // Folders that differ in case stay apart, so the second node is Pads, with beta.wav as its
    // first child and c.wav, entry 2, as its second.
    EXPECT_EQ (menu.children[1].children.at (1).entryIndex, 2);
    EXPECT_EQ (menu.children[2].name, "Same");
}

TEST_F (WaveTableLibraryTest, followsItsFilesAndSharesItsSets)
{
    const auto file = add ("a.wav");
    file.replaceWithText ("no audio");
    WaveTableLibrary library (folders), other (folders);
    // A table counts as failed after an attempt to build it, not before. An index outside the
    // list, such as 1 here, counts as failed too.
    EXPECT_FALSE (library.hasFailed (0));
    EXPECT_FALSE (library.buildTable (0));
    EXPECT_TRUE (library.hasFailed (0) && library.hasFailed (1));

    // A changed file gets another chance after a failure, without a rescan.
    add ("a.wav", 2);
    ASSERT_TRUE (library.buildTable (0) && other.buildTable (0));
    EXPECT_FALSE (library.hasFailed (0));
    const auto held = library.getMipSet (0);
    // Two libraries over the same folders hand out the very same set, so its memory is spent once.
    EXPECT_EQ (held.get(), other.getMipSet (0).get());
    // At phase 0.125 a second harmonic is at its peak, sin (2 * pi * 2 * 0.125) = 1, while the
    // fundamental would give 0.707. The value therefore shows that the last of the two frames was
    // read.
    EXPECT_NEAR (library.sampleTable (0, 1.0f, 0.125, {}), 1.0f, 0.001f);

    add ("a.wav", 1);
    ASSERT_TRUE (library.buildTable (0));
    // The two-frame set is still alive through held, but it no longer counts towards the library's
    // bytes.
    EXPECT_EQ (library.getBuiltBytes(), bytesPerFrame);

    const auto second = add ("b.wav", 1, 2), between = folders.user.getChildFile ("c");
    // With equal times, and a rename that keeps them, the swap below puts another sound under
    // a.wav without changing its modification time. The library has to notice this by something
    // else.
    second.setLastModificationTime (file.getLastModificationTime());

    for (const auto& [from, to] : { std::pair { file, between }, { second, file }, { between, second } })
        from.moveFileTo (to);

    ASSERT_TRUE (library.buildTable (0));
    EXPECT_NEAR (library.sampleTable (0, 0.0f, 0.125, {}), 1.0f, 0.001f) << "the second harmonic";

    library.rescan();
    library.serve();
    EXPECT_EQ (library.getBuiltBytes(), 0u);
    EXPECT_EQ (library.getMipSet (0), nullptr);
    // If the reader held the last reference, letting go of it would free the memory on the
    // reader's thread.
    EXPECT_GT (held.use_count(), 1) << "a reader must never be the last to hold a set";
}

TEST_F (WaveTableLibraryTest, usesACacheFileOnlyWhenItIsSound)
{
    const auto cache = folders.cache.getChildFile (getMipCacheFileName ("a.wav", FileVersion::of (add ("a.wav"))));
    // Each call makes a new library, so the value has to come from the files and not from a table
    // that the library already had. A sine starts at 0, which tells it apart from the mark of 0.5
    // set below.
    const auto readFirstSample = [this] {
        WaveTableLibrary library (folders);
        EXPECT_TRUE (library.buildTable (0));
        return library.sampleTable (0, 0.0f, 0.0, {});
    };

    readFirstSample();
    juce::MemoryBlock marked;
    ASSERT_TRUE (cache.loadFileAsData (marked));
    ASSERT_EQ (marked.getSize(), 24 + bytesPerFrame);
    EXPECT_EQ (std::memcmp (marked.getData(), "TWCH\2\0\0\0\1\0\0\0\30\0\0\0\0\10\0\0\1\0\0\0", 24), 0);
    // The first sample follows the header of 24 bytes. From here on 0.5 means that the cache file
    // was used, and 0 that the table was built from its source.
    marked.copyFrom (std::array { 0.5f }.data(), 24, 4);

    // -1 leaves the file intact, 0 to 20 overwrite the header four bytes at a time, and the full
    // size cuts off the last byte. 400 hits sample (400 - 24) / 4 = 94, where four bytes of set
    // bits make a float that is not a number.
    for (const int damaged : { -1, 0, 4, 8, 12, 16, 20, 400, (int) marked.getSize() })
    {
        auto data = marked;

        if (damaged == (int) data.getSize())
            data.setSize (data.getSize() - 1);
        else if (damaged >= 0)
            data.copyFrom (std::array { -1 }.data(), damaged, 4);

        cache.replaceWithData (data.getData(), data.getSize());
        EXPECT_NEAR (readFirstSample(), damaged < 0 ? 0.5f : 0.0f, 0.001f) << damaged;
        // A damaged file has been replaced by a sound one by the time the build returns.
        EXPECT_NE (readMipCacheFile (cache, 1), nullptr);
    }

    EXPECT_EQ (folders.cache.getNumberOfChildFiles (juce::File::findFiles), 1);
    // Pins the name for a fixed path and version, because a change in how it is derived would
    // orphan the cache files that users already have.
    EXPECT_EQ (getMipCacheFileName ("a.wav", { 1, 2 }), "wt_-3883817354904242867.hcmip");
}

TEST_F (WaveTableLibraryTest, evictsTheOldestTablesThatNobodyPlays)
{
    for (const auto* name : { "a.wav", "b.wav", "c.wav", "d.wav" })
        add (name);

    WaveTableLibrary library (folders, 3 * bytesPerFrame);

    for (const int index : { 0, 1, 2 })
        library.buildTable (index);

    // Table 0 was built first, but this use protects it, so building table 3 over the budget of
    // three costs table 1 its place.
    library.useTable (0);
    library.buildTable (3);
    EXPECT_TRUE (library.getMipSet (0) && ! library.getMipSet (1) && library.getMipSet (2));

    // Now 0, 2 and 3 have been used and may not be evicted. Building table 1 still succeeds, and
    // the total goes one table over the budget.
    library.useTable (2);
    library.useTable (3);
    EXPECT_TRUE (library.buildTable (1));
    EXPECT_EQ (library.getBuiltBytes(), 4 * bytesPerFrame);
}

TEST_F (WaveTableLibraryTest, theAudioThreadGetsItsTableThroughRescansWithoutAllocatingOrFreeing)
{
    add ("a.wav");
    WaveTableLibrary library (folders);
    std::atomic<int> numArrivals { 0 };
    std::atomic<bool> isOver { false };

    // The guard watches this thread for as long as it plays. Assigning to playing drops the
    // previous set, and so does leaving the loop, so a set whose last owner was this thread would
    // be freed under the guard and reported.
    const auto play = [&] {
        const RealtimeGuard guard;

        for (WaveTableLibrary::Set playing; ! isOver; std::this_thread::yield())
        {
            const auto set = library.useTable (0);
            // Counts the steps from having no table to having one, so a table that stays in place
            // is counted once.
            numArrivals += set != nullptr && playing == nullptr ? 1 : 0;
            playing = set;
        }

        EXPECT_EQ (guard.violations(), "");
    };

    std::thread audio (play);

    while (numArrivals < 10)
    {
        // Takes the table away again once it is there. The audio thread then asks for it through
        // useTable, and serve does the building on this thread.
        if (library.getMipSet (0) != nullptr)
            library.rescan();

        library.serve();
        juce::Thread::sleep (2);
    }

    // Has to come before the join, because the audio thread loops until it sees this.
    isOver = true;
    audio.join();
}
