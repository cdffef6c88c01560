// SPDX-License-Identifier: AGPL-3.0-or-later
#include "state/PresetCatalogue.h"
#include "tests/state/PresetFixture.h"

using namespace halcyne;

namespace
{
// Checks how a PresetManager lists, filters and sorts presets, follows the current one and turns
// names into files, and how the catalogue reads tags. Presets are written with chosen attributes,
// and the two helpers turn rows of the manager into names that can be compared. Rows refer to
// getEntries(), so they hold only until the list is refreshed. The sort mode is a static member
// that all managers share, and each test that depends on it has to set it.
juce::StringArray namesOf (const PresetManager& manager, const std::vector<int>& indices)
{
    juce::StringArray names;

    for (int index : indices)
        names.add (manager.getEntries()[(size_t) index].name);

    return names;
}

// Lists every category by ascending name. It changes the shared sort mode and does not put it
// back.
juce::StringArray namesOf (const PresetManager& manager)
{
    PresetManager::presetSortMode = PresetOrder::nameAscending;
    return namesOf (manager, manager.getSortedPresetIndices (PresetFilter::everyCategory));
}
} // namespace

TEST (PresetManager, listsThePresetsOfItsEdition)
{
    const PresetFixture presets;
    const auto& [user, factory] = presets.folders;
    // Differs from the factory's PAD.hcpreset only in case and still hides it, being a user preset
    // of the same edition.
    presets.write (user,
                   "pad.hcpreset",
                   "name=\"My Pad\" mode=\"instrument\" tags=\" Pad, ,warm\" favourite=\"1\"",
                   R"({"source": 5}, {"source": 7, "engines": [{"type": "lpf"}, {"type": "?"}]})");
    presets.write (factory, "PAD.hcpreset", "name=\"Pad\" mode=\"instrument\"");
    presets.write (factory, "Echo.hcpreset", "name=\"Echo\" mode=\"instrument\"");
    // This one belongs to the other edition, so the factory's Echo stays visible to the
    // instrument.
    presets.write (user, "echo.hcpreset", "name=\"My Echo\" mode=\"effect\"");
    // Without a mode it counts as an effect preset, and without a name it takes that of its file,
    // less the last extension only.
    presets.write (user, "No mode.x.hcpreset", "category=\"FX\" author=\"Somebody\"");
    // Folders below the user folder are not searched.
    presets.write (user.getChildFile ("below"), "Deep.hcpreset", "name=\"Deep\" mode=\"instrument\"");
    // The element is never closed, so neither edition lists this file.
    user.getChildFile ("Broken.hcpreset").replaceWithText ("<HalcynePreset name=\"Broken\">");
    // A bare patch has no attributes at all; it is listed for the effect edition under its file
    // name.
    user.getChildFile ("Old.hcpreset").replaceWithText ("<TRANSFORMER_STATE/>");

    const PresetManager instrument (Edition::instrument, presets.folders);
    EXPECT_EQ (namesOf (instrument), (juce::StringArray { "Echo", "My Pad" })) << "only the edition's own files hide others";

    const auto& pad = instrument.getEntries()[1];
    // Tags are trimmed and the blank one between the commas is dropped, but their case is kept
    // here.
    EXPECT_EQ (pad.tags, (juce::StringArray { "Pad", "warm" }));
    EXPECT_EQ (pad.author, "Brontex");
    // Neither author nor category was written, so both show their defaults.
    EXPECT_EQ (pad.category, "Utility");
    EXPECT_TRUE (pad.favourite && pad.hasSynthLayer && pad.hasParticleLayer && ! pad.hasSampleLayer && ! pad.isFactory);
    // Two engines give two bits, so the unknown type "?" has one as well. The shifts start from
    // 64-bit values because bit 39 does not fit into an int.
    EXPECT_EQ (pad.engineMask, juce::uint64 (1) << 18 | juce::uint64 (1) << 39);

    const PresetManager effect (Edition::effect, presets.folders);
    EXPECT_EQ (namesOf (effect), (juce::StringArray { "My Echo", "No mode.x", "Old" }));
    EXPECT_EQ (effect.getEntries()[2].file, user.getChildFile ("Old.hcpreset"));
}

TEST (PresetManager, filtersAndSorts)
{
    const PresetFixture presets;
    const auto& user = presets.folders.user;
    const auto add = [&] (const juce::String& name, int age, const juce::String& attributes, const juce::String& layers = {}) {
        // The time has to be set after writing. Age 1 gives 29 January and age 3 gives 27 January,
        // so a higher age is an older file.
        presets.write (user, name + ".hcpreset", "mode=\"instrument\" name=\"" + name + "\" " + attributes, layers)
            .setLastModificationTime (juce::Time (2020, 0, 30 - age, 0, 0));
    };
    add ("beta", 3, "category=\"fx\" tags=\"PAD,WARM\"", "{\"source\": 2, \"engines\": [{\"type\": \"aperture\"}]}");
    add ("Alpha",
         1,
         "category=\"Ambient\" tags=\"pad\" favourite=\"true\"",
         "{\"engines\": [{\"type\": \"aperture\"}, {\"type\": \"autopan\"}]}");
    add ("gamma", 3, "", "{\"source\": 1}");

    PresetManager manager (Edition::instrument, presets.folders);
    auto& filter = manager.getFilter();
    const auto list = [&] (int category) { return namesOf (manager, manager.getSortedPresetIndices (category)).joinIntoString (" "); };

    // beta and gamma are equally old, and such ties go by ascending name whether the newest or the
    // oldest comes first. Case does not count, or "Alpha" and "beta" would not be in their right
    // places by chance alone.
    const std::pair<PresetOrder, const char*> orders[] { { PresetOrder::nameAscending, "Alpha beta gamma" },
                                                         { PresetOrder::nameDescending, "gamma beta Alpha" },
                                                         { PresetOrder::newestFirst, "Alpha beta gamma" },
                                                         { PresetOrder::oldestFirst, "beta gamma Alpha" } };
    for (const auto& [order, names] : orders)
    {
        PresetManager::presetSortMode = order;
        EXPECT_EQ (list (PresetFilter::everyCategory), names);
    }

    PresetManager::presetSortMode = PresetOrder::nameAscending;
    EXPECT_EQ (list (1), "Alpha");
    // The category was written as "fx" in lower case and is still recognised.
    EXPECT_EQ (list (5), "beta");
    // gamma has no category and falls under the default one.
    EXPECT_EQ (list (6), "gamma");
    EXPECT_EQ (list (PresetFilter::favourites), "Alpha");
    // A category number that matches no filter shows everything and not an empty list.
    EXPECT_EQ (list (9), "Alpha beta gamma");

    filter.engineMask = 1;
    EXPECT_EQ (list (0), "Alpha beta");
    // Bits 0 and 1 stand for aperture and autopan. A preset must have all the engines asked for,
    // so beta, with aperture alone, drops out.
    filter.engineMask = 3;
    EXPECT_EQ (list (0), "Alpha");
    // Assigning a whole new filter also clears the engine mask set before.
    filter = { .source = PresetFilter::sidechain };
    EXPECT_EQ (list (0), "gamma");
    // Every tag has to match, in whatever case: Alpha has only the first of the two.
    filter = { .tags = { "Pad", "warm" } };
    EXPECT_EQ (list (0), "beta");
}

TEST (PresetManager, keepsTrackOfTheCurrentPreset)
{
    const PresetFixture presets;
    const auto& user = presets.folders.user;
    const auto bass = presets.write (user, "Bass.hcpreset", "name=\"Bass\" notes=\"Low\"");
    PresetManager manager (Edition::effect, presets.folders);
    EXPECT_EQ (manager.getCurrent().name, "Init");
    EXPECT_EQ (manager.getCurrent().index, -1);

    manager.selectPresetByName ("Bass");
    EXPECT_EQ (manager.getCurrent().notes, "Low");
    EXPECT_EQ (manager.getCurrent().index, 0);

    // Arp sorts before Bass, so the refresh has to move the current row from 0 to 1.
    presets.write (user, "Arp.hcpreset", "name=\"Arp\"");
    manager.refreshPresetList();
    EXPECT_EQ (manager.getCurrent().index, 1);

    // A name that is not listed loses its row and notes, but the file chosen before stays.
    manager.selectPresetByName ("Nobody");
    EXPECT_EQ (manager.getCurrent().index, -1);
    EXPECT_EQ (manager.getCurrent().notes, "");
    EXPECT_EQ (manager.getCurrent().file, bass);

    // Outside Windows this is not an absolute path. The current file then becomes empty and is not
    // looked up relative to some other folder.
    manager.setCurrentPresetFile ("C:\\Presets\\Bass.hcpreset");
    EXPECT_EQ (manager.getCurrent().file, juce::File());
}

TEST (PresetManager, findsTheFileThatANameWouldOverwrite)
{
    const PresetFixture presets;
    const auto& user = presets.folders.user;
    const PresetManager manager (Edition::effect, presets.folders);
    // Written after the manager was built and for the other edition, so it is found only if the
    // disk is asked and the mode ignored.
    presets.write (user, "A_B.hcpreset", "mode=\"instrument\"");

    // Each of these characters becomes an underscore, so all ten names lead to A_B.hcpreset. A
    // space is kept, which is why "A B" is free.
    for (const auto* name : { "A:B", "A/B", "A\\B", "A\"B", "A'B", "A?B", "A*B", "A|B", "A<B", "A>B" })
        EXPECT_TRUE (manager.userPresetExists (name)) << name;

    EXPECT_FALSE (manager.userPresetExists ("A B"));

    // Names that read like paths must not lead out of the user folder.
    for (const auto* name : { "~root", "..", "../../x", "/etc/passwd" })
        EXPECT_EQ (manager.getFileForName (name).getParentDirectory(), user) << name;

    EXPECT_EQ (manager.getFileForName (juce::String::repeatedString ("x", 40)).getFileNameWithoutExtension().length(), 31);
}

TEST (PresetCatalogue, readsTagsThatItKnows)
{
    // Tags are trimmed, put in upper case and kept in the order given. The second Pad and the
    // unknown word are dropped, and so is DISTORT, which only the effect edition has.
    EXPECT_EQ (parsePresetTags (Edition::instrument, " pad , Lead,Pad,,nonsense,DISTORT"), (juce::StringArray { "PAD", "LEAD" }));
    EXPECT_EQ (parsePresetTags (Edition::effect, "distort"), juce::StringArray ("DISTORT"));
    // A tag added to or taken from the effect edition's catalogue changes this sum.
    EXPECT_EQ (allPresetTags (Edition::effect).size(), 17 + 11 + 11 + 6);
}
