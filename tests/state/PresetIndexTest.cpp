// SPDX-License-Identifier: AGPL-3.0-or-later
#include "plugin/WholeFile.h"
#include "state/PresetIndex.h"

#include "state/PresetFiles.h"
#include "tests/state/PresetFixture.h"

#include <gtest/gtest.h>

#if ! JUCE_WINDOWS
    #include <sys/stat.h>
#endif

using namespace halcyne;

namespace
{
// Follows the index of preset files that all PresetManagers of the process share, by changing
// files on disk and watching what the managers list. The fixture supplies the folders, and holding
// the shared pointer keeps one index alive through a test. A manager can list at once or only when
// asked; in the second case the index reads in the background, and update() takes over the result
// once isReading() is false.
struct PresetIndexTest : testing::Test, PresetFixture
{
    // create() also makes the user folder if it is missing. The time is set last, as appending
    // text would renew it; month 0 is January.
    juce::File addOld (const juce::String& name, const juce::String& notes = {})
    {
        const auto file = folders.user.getChildFile (name + ".hcpreset");
        file.create();
        file.appendText ("<HalcynePreset notes='" + notes + "'/>");
        file.setLastModificationTime (juce::Time (2020, 0, 1, 0, 0));
        return file;
    }

    juce::SharedResourcePointer<PresetIndex> index;
};
} // namespace

TEST_F (PresetIndexTest, readsAFileOnceForAllInstancesAndAgainWhenItChanges)
{
    addOld ("Bass");
    addOld ("Pad");
    PresetManager first (Edition::effect, folders);
    const PresetManager second (Edition::instrument, folders);
    const auto before = first.getPresetsOfBothEditions();
    EXPECT_EQ (second.getPresetsOfBothEditions(), before);

    for (const auto* notes : { "one", "two" }) // of one size, and maybe at one tick of the clock
    {
        write (folders.user, "Pad.hcpreset", "notes=\"" + juce::String (notes) + "\"");
        first.refreshPresetList();
        EXPECT_EQ (first.getEntries()[1].notes, notes);
        // Only Pad was rewritten, so the entry for Bass has to equal the one from before.
        EXPECT_EQ (first.getPresetsOfBothEditions()[0], before[0]);
    }
}

TEST_F (PresetIndexTest, readsManyFilesInTheBackgroundAndNoneBeforeItIsAsked)
{
    for (int i = 100; i < 200; ++i)
        addOld (juce::String (i), "Slow");

    PresetManager manager (Edition::effect, folders, PresetManager::Listing::whenAsked);
    // Chosen by name before anything is listed; its row can be filled in only after the files are
    // read.
    manager.selectPresetByName ("150");
    EXPECT_TRUE (manager.getEntries().empty());

    const auto saved = write (folders.user, "Saved.hcpreset", {});
    manager.presetWasWritten (saved);
    // Fewer than all 101 presets shows that the list came back without waiting for the reading to
    // end, yet the preset just saved is already in it.
    EXPECT_LT (manager.getEntries().size(), 101u);
    EXPECT_EQ (manager.getEntries().back().file, saved);

    while (index->isReading())
        juce::Thread::sleep (1);

    manager.update();
    EXPECT_EQ (manager.getEntries().size(), 101u);
    // The names run from 100 to 199, so 150 stands in row 50.
    EXPECT_EQ (manager.getCurrent().index, 50);
    EXPECT_EQ (manager.getCurrent().notes, "Slow");
}

#if ! JUCE_WINDOWS
TEST_F (PresetIndexTest, opensNoPipeAndReadsNoHugeFile)
{
    const auto pad = addOld ("Pad");
    // Sets the length to 1500 MiB without writing any data.
    std::filesystem::resize_file (pathOf (addOld ("Huge")), 1500 << 20);
    // Opening a pipe that nobody writes to would block, so a mistake here shows as a test that
    // hangs.
    ASSERT_EQ (mkfifo (pathOf (folders.user.getChildFile ("Pipe.hcpreset")).c_str(), 0600), 0);

    PresetManager manager (Edition::effect, folders);
    ASSERT_EQ (manager.getEntries().size(), 1u);

    juce::ValueTree state;
    // The pipe takes the place of Pad after Pad was listed, so loading has to check the file
    // itself and cannot rely on the list.
    std::filesystem::rename (pathOf (folders.user.getChildFile ("Pipe.hcpreset")), pathOf (pad));
    EXPECT_TRUE (loadPresetFile (manager, 0, state).failed());
}
#endif
