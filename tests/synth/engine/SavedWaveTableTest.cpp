// SPDX-License-Identifier: AGPL-3.0-or-later
#include "synth/engine/material/SavedWaveTable.h"

#include "synth/sources/wavetables/WaveTableLibrary.h"
#include "tests/support/WaveTableFiles.h"

#include <gtest/gtest.h>

using namespace halcyne;

namespace
{
// Checks how a saved wavetable, a name with its audio, finds its file in the table folders or has
// one written for it. open() builds a new library over the same folders at each call, so what
// passes from one call to the next is the files on disk alone, which listFiles() reports with
// their contents. A negative index from settleIn() means that no file was found or made, and
// open() then returns an empty name. Each test works under a temporary root of its own, which is
// deleted after it.
struct SavedWaveTableTest : testing::Test
{
    ~SavedWaveTableTest() override { root.deleteRecursively(); }

    /** Opens a song with this table in a new instance. Says what the table is called then. */
    juce::String open (const juce::String& name, const juce::String& bytes) const
    {
        WaveTableLibrary library (folders);
        SavedWaveTable table { name, WaveTableAudio::of (juce::Base64::toBase64 (bytes)) };
        const int index = table.settleIn (library);
        EXPECT_EQ (table.audio->text(), juce::Base64::toBase64 (bytes));

        if (index < 0)
            return {};

        EXPECT_EQ (library.getEntry (index)->file.loadFileAsString(), bytes);
        return table.name;
    }

    juce::StringArray listFiles() const
    {
        juce::StringArray names;

        for (const auto& file : root.findChildFiles (juce::File::findFiles, true))
            names.add (file.getRelativePathFrom (root) + "=" + file.loadFileAsString());

        // The order in which a folder is searched is not fixed, so the names are sorted before
        // they are compared.
        names.sort (false);
        return names;
    }

    // Just an unused path: nothing exists on disk until a test creates something below it. It must
    // be declared before `folders`, which is built from it.
    const juce::File root = juce::File::createTempFile ("tables");
    const WaveTableFolders folders { root.getChildFile ("factory"), root.getChildFile ("user"), root.getChildFile ("cache") };
};
} // namespace

TEST_F (SavedWaveTableTest, findsItsFileOrGetsOneBesideOthersOfItsName)
{
    // An empty file, so its content differs from the "new" that is opened under this name below.
    folders.factory.getChildFile ("Pad.wav").create();
    folders.user.getChildFile ("Imported/Air.wav").create();
    folders.user.getChildFile ("Imported/Air.wav").replaceWithText ("mine");

    // The first round writes the files and the later ones must find them again. A copy made in
    // each round would show in the list at the end.
    for (int time = 0; time < 10; ++time)
    {
        EXPECT_EQ (open ("Imported/Air.wav", "his"), "Imported/Air(2).wav");
        // A name that already has a number is counted on, to Air(3), not to Air(2)(2).
        EXPECT_EQ (open ("Imported/Air(2).wav", "hers"), "Imported/Air(3).wav");
        // The content decides, not the number: "mine" is found in Air.wav although the song calls
        // it Air(2).
        EXPECT_EQ (open ("Imported/Air(2).wav", "mine"), "Imported/Air.wav");
        EXPECT_EQ (open ("Pad.wav", "new"), "Pad(2).wav");
        EXPECT_EQ (open ("New/Sub/Solo (4).WAV", "new"), "New/Sub/Solo (4).WAV");
    }

    EXPECT_EQ (listFiles().joinIntoString (" "),
               "factory/Pad.wav= user/Imported/Air(2).wav=his user/Imported/Air(3).wav=hers user/Imported/Air.wav=mine "
               "user/New/Sub/Solo (4).WAV=new user/Pad(2).wav=new");
}

TEST_F (SavedWaveTableTest, takesAnyNameThatAFileCanHave)
{
    const auto longest = juce::String::repeatedString (juce::CharPointer_UTF8 ("\xe9\x9f\xb3"), 83); // 249 bytes

    for (const auto& name : { juce::String ("~Pad"), "Imported/" + longest })
    {
        EXPECT_EQ (open (name + ".wav", "his"), name + ".wav");
        // With ".wav" the long name has 253 bytes. Adding "(2)" would make 256, one more than the
        // usual limit of 255 for a file name, so the test asks just for some name.
        EXPECT_NE (open (name + ".wav", "hers"), "");
    }

    // Two names with two contents each.
    EXPECT_EQ (listFiles().size(), 4);
}

TEST_F (SavedWaveTableTest, unpacksNothingButTablesInItsFolder)
{
    // Sixteen folders deep is still taken, seventeen is not.
    const auto inFolders = [] (int number) { return juce::String::repeatedString ("a/", number) + "Deep.wav"; };
    EXPECT_EQ (open (inFolders (16), "new"), inFolders (16));
    // Clears the file just unpacked, so that the count below must be zero.
    root.deleteRecursively();

    // In turn: no name, another file type, a path out of the folder, one from the home folder, an
    // absolute one, and two that are too deep.
    for (const auto& name : { juce::String(), juce::String ("run.sh"), juce::String ("../Out.wav"), juce::String ("~/Out.wav"),
                              root.getChildFile ("Out.wav").getFullPathName(), inFolders (17), inFolders (500000) })
        EXPECT_EQ (open (name, "new"), "") << name.substring (0, 100);

    EXPECT_EQ (listFiles().size(), 0);

    folders.user.create(); // a file in the folder's way
    EXPECT_EQ (open ("Air.wav", "new"), "");
}

TEST_F (SavedWaveTableTest, takesTheFileOfItsNameWhereItsAudioIsDamaged)
{
    folders.user.getChildFile ("Air.wav").create();
    folders.user.getChildFile ("Air.wav").replaceWithText ("mine");

    // For each of these texts the audio of the existing file must take the place of the song's.
    // The file is the library's sole entry, hence index 0.
    for (const auto* damaged : { "!!!!aGlz", "aGl", "aA==aXM=", "====" })
    {
        WaveTableLibrary library (folders);
        SavedWaveTable table { "Air.wav", WaveTableAudio::of (damaged) };
        EXPECT_EQ (table.settleIn (library), 0);
        ASSERT_NE (table.audio, nullptr);
        EXPECT_EQ (table.audio->text(), juce::Base64::toBase64 ("mine"));
    }
}

TEST_F (SavedWaveTableTest, isSavedAsItPlaysWhenItsFileHasChangedSinceItWasLastChosen)
{
    const auto file = folders.user.getChildFile ("Air.wav");
    WaveTableLibrary library (folders);

    // Both rounds share one library. In the second the file has two frames where the library has
    // loaded one, so settleIn() must notice the change and have it read again.
    for (const int numFrames : { 1, 2 })
    {
        writeWaveTable (file, makeSineFrames (numFrames));
        SavedWaveTable table { "Air.wav" };
        // The mip set is read only after its table has loaded.
        library.waitForTable (table.settleIn (library));
        ASSERT_NE (library.getMipSet (0), nullptr);
        EXPECT_EQ (library.getMipSet (0)->numFrames, numFrames);
        EXPECT_TRUE (table.audio->isIn (file));
    }
}

TEST_F (SavedWaveTableTest, leavesAnotherTheOlderVersionOfAFileThatItPlays)
{
    const auto file = folders.user.getChildFile ("Air.wav");
    WaveTableLibrary library (folders);
    writeWaveTable (file, makeSineFrames (1));
    SavedWaveTable older { "Air.wav" };
    library.waitForTable (older.settleIn (library));

    // Overwrites the file while the library still holds its one-frame version for `older`.
    writeWaveTable (file, makeSineFrames (2));
    SavedWaveTable newer { "Air.wav", WaveTableAudio::read (file, {}) };
    const int index = newer.settleIn (library);
    library.waitForTable (index);

    // Entry 0 is still played in its old version, so the newer audio gets a file and an entry of
    // its own instead of replacing it.
    ASSERT_EQ (newer.name, "Air(2).wav");
    EXPECT_EQ (library.getMipSet (0)->numFrames, 1);
    EXPECT_EQ (library.getMipSet (index)->numFrames, 2);
}
