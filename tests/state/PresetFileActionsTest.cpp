// SPDX-License-Identifier: AGPL-3.0-or-later
#include "state/PresetFileActions.h"

#include "tests/state/PresetFixture.h"

#include <gtest/gtest.h>

using namespace halcyne;

namespace
{
// Marks, deletes and exports presets on real files in a temporary user and factory folder, then
// compares what is on disk with what the PresetManager shows. Marking and deleting work on the
// manager's list, so those tests write their files first and build the manager afterwards. Export
// finds files written after the manager was built, so its test does the reverse. The fixture
// removes its folders when a test ends.
juce::String textOf (const juce::File& file)
{
    return readPresetContainer (file).xml;
}

// Gives the row of the first entry with this name, or -1. Use it as an index only for a preset
// known to be listed, since -1 cast to size_t lies far beyond the list.
int findEntry (const PresetManager& presets, const juce::String& name)
{
    const auto& entries = presets.getEntries();
    const auto found = std::find_if (entries.begin(), entries.end(), [&] (const auto& entry) { return entry.name == name; });
    return found != entries.end() ? (int) std::distance (entries.begin(), found) : -1;
}

TEST (PresetFileActions, markOneFavouriteAndKeepTheRestOfItsFile)
{
    const PresetFixture fixture;
    const auto& [user, factory] = fixture.folders;
    // The escaped ampersand and line feed have to survive when the XML is parsed and written again
    // with the new attribute.
    const auto pad = fixture.write (user, "Pad.hcpreset", "name=\"Pad\" notes=\"Slow &amp; &#10; wide\"", "{\"source\": 2}");
    const auto other = fixture.write (user, "Other.hcpreset", "name=\"Other\"");
    const auto fixed = fixture.write (factory, "Fixed.hcpreset", "name=\"Fixed\"");
    // Writes the same XML once more with a chunk of six bytes beside it, so that marking has audio
    // to lose if it rewrites the XML alone.
    ASSERT_TRUE (writePresetContainer (pad, textOf (pad), { { "L0.sourceSampleAudio", juce::MemoryBlock ("sample", 6) } }));

    PresetManager presets (Edition::effect, fixture.folders);
    const auto before = textOf (pad), otherBefore = textOf (other), fixedBefore = textOf (fixed);
    const auto mark = [&] (const char* name, bool on) { return setPresetFavourite (presets, findEntry (presets, name), on); };

    ASSERT_TRUE (mark ("Pad", true));
    // Marking a factory preset succeeds and shows in the list, but its file stays as it was, so
    // the mark is gone after the next refresh.
    ASSERT_TRUE (mark ("Fixed", true));
    EXPECT_TRUE (presets.getEntries()[(size_t) findEntry (presets, "Fixed")].favourite);

    const auto written = readPresetContainer (pad);
    EXPECT_EQ (written.blobs.at ("L0.sourceSampleAudio").toString(), "sample");
    auto expected = juce::parseXML (before);
    expected->setAttribute ("favourite", "1");
    // The second argument ignores the order of attributes, so only a changed, lost or added value
    // makes this fail.
    EXPECT_TRUE (juce::parseXML (written.xml)->isEquivalentTo (expected.get(), true));
    EXPECT_EQ (textOf (other), otherBefore);
    EXPECT_EQ (textOf (fixed), fixedBefore);

    // Reads the marks from disk again: Pad's was stored in its file, the one on Fixed was held
    // only by the list.
    presets.refreshPresetList();
    EXPECT_TRUE (presets.getEntries()[(size_t) findEntry (presets, "Pad")].favourite);
    EXPECT_FALSE (presets.getEntries()[(size_t) findEntry (presets, "Fixed")].favourite);

    // The list is not refreshed after this, so Pad still has a row to mark while its file is gone.
    pad.deleteFile();
    EXPECT_FALSE (mark ("Pad", false));
    EXPECT_TRUE (presets.getEntries()[(size_t) findEntry (presets, "Pad")].favourite) << "what can't be stored is not shown";
}

TEST (PresetFileActions, markTheFileBehindALink)
{
    const PresetFixture fixture;
    const auto pad = fixture.write (fixture.base.getChildFile ("elsewhere"), "Pad.hcpreset", "name=\"Pad\"");
    const auto link = fixture.folders.user.getChildFile ("Link.hcpreset");
    // The fixture creates only the factory folder, and the link needs an existing folder to stand
    // in.
    fixture.folders.user.createDirectory();
    ASSERT_TRUE (pad.createSymbolicLink (link, false));

    PresetManager presets (Edition::effect, fixture.folders);
    // Row 0 is the link, as the real file lies outside both preset folders.
    ASSERT_TRUE (setPresetFavourite (presets, 0, true));
    // Saving by putting a new file in place of the link would break it and leave the real preset
    // unmarked.
    EXPECT_TRUE (link.isSymbolicLink());
    EXPECT_TRUE (juce::parseXML (textOf (pad))->getBoolAttribute ("favourite"));
}

TEST (PresetFileActions, deleteOneOfTheUsersPresets)
{
    const PresetFixture fixture;
    const auto& [user, factory] = fixture.folders;
    const auto pad = fixture.write (user, "Pad.hcpreset", "name=\"Pad\"");
    const auto bass = fixture.write (user, "Bass.hcpreset", "name=\"Bass\"");
    const auto fixed = fixture.write (factory, "Fixed.hcpreset", "name=\"Fixed\"");
    PresetManager presets (Edition::effect, fixture.folders);
    presets.selectPresetByName ("Pad");

    // A factory preset is refused, and so is a file that is already gone two lines below.
    EXPECT_FALSE (deletePresetFile (presets, fixed));
    EXPECT_TRUE (deletePresetFile (presets, bass));
    EXPECT_FALSE (deletePresetFile (presets, bass));
    EXPECT_EQ (presets.getCurrent().name, "Pad");
    EXPECT_EQ (presets.getEntries().size(), 2u);
    EXPECT_TRUE (pad.existsAsFile() && fixed.existsAsFile());

    // Deleting the current preset falls back to Init with no file, whereas deleting Bass left Pad
    // current.
    EXPECT_TRUE (deletePresetFile (presets, pad));
    EXPECT_EQ (presets.getCurrent().name, "Init");
    EXPECT_EQ (presets.getCurrent().file, juce::File());
}

TEST (PresetFileActions, exportCopiesOfTheUsersPresets)
{
    const PresetFixture fixture;
    const auto& [user, factory] = fixture.folders;
    const auto target = fixture.base.getChildFile ("new/folder");
    const PresetManager presets (Edition::effect, fixture.folders);
    const auto exportTo = [&] (const juce::File& folder) {
        const auto result = exportPresetFiles (presets, folder);
        return std::pair (result.numExported, result.numFailed);
    };

    EXPECT_EQ (exportTo (target), std::pair (0, 0));

    const auto pad = fixture.write (user, "Pad.hcpreset", "name=\"Pad\"");
    // JUCE takes a path that starts with a tilde as absolute outside Windows; the leading dot and
    // slash keep this file in the user folder. Its mode differs from the manager's edition, and it
    // is exported all the same.
    fixture.write (user, "./~Bass.hcpreset", "name=\"~Bass\" mode=\"instrument\"");
    fixture.write (factory, "Fixed.hcpreset", "name=\"Fixed\"");
    target.getChildFile ("Pad.hcpreset").replaceWithText ("older");

    // Both user presets count, the factory one does not, and the older Pad is overwritten.
    EXPECT_EQ (exportTo (target), std::pair (2, 0));
    EXPECT_EQ (target.getNumberOfChildFiles (juce::File::findFilesAndDirectories), 2);
    EXPECT_TRUE (target.getChildFile ("Pad.hcpreset").hasIdenticalContentTo (pad));

    EXPECT_EQ (exportTo (user), std::pair (2, 0));
    // Compares with the earlier copy, because the file in the user folder was source and target at
    // once and could have been emptied.
    EXPECT_TRUE (target.getChildFile ("Pad.hcpreset").hasIdenticalContentTo (pad)) << "exporting a folder into itself harms nothing";

    EXPECT_EQ (exportTo (pad), std::pair (0, 2)) << "there is a file where the folder should be";
    EXPECT_TRUE (target.getChildFile ("Pad.hcpreset").hasIdenticalContentTo (pad));
}
} // namespace
