// SPDX-License-Identifier: AGPL-3.0-or-later
#include "modulation/ui/ModulationSourceMenu.h"

#include <gtest/gtest.h>

using namespace halcyne;

namespace
{
/** The items in order, with "|" for separators, "#" for headings and "*" for the ticked ones. */
juce::StringArray list (const juce::PopupMenu& menu)
{
    juce::StringArray items;

    // This walks the top level of the menu, so items inside a submenu would not be listed. next()
    // has to come before the first getItem().
    for (juce::PopupMenu::MenuItemIterator i (menu); i.next();)
    {
        const auto& item = i.getItem();
        items.add (item.isSeparator ? "|" : (item.isSectionHeader ? "#" : "") + item.text + (item.isTicked ? "*" : ""));
    }

    return items;
}
} // namespace

TEST (ModulationSourceMenu, offersEachSourceOnce)
{
    // Each total is one leading entry plus the sources, because getNumItems() skips headings and
    // separators. Taking voice sources adds 23 to the instrument's 18, which makes 42.
    const struct
    {
        Edition edition;
        bool takesVoiceSources;
        int numItems;
        const char* first;
    } cases[] { { Edition::instrument, false, 1 + 18, "LFO 1" },
                { Edition::effect, false, 1 + 11, "LFO 1" },
                { Edition::instrument, true, 1 + 23 + 18, "Synth LFO 1" } };

    for (const auto& test : cases)
    {
        juce::ComboBox box;
        fillAddSourceBox (box, test.edition, test.takesVoiceSources, { { ModulationKind::macro, 1 } });
        EXPECT_EQ (box.getNumItems(), test.numItems);
        EXPECT_EQ (box.getItemText (1), test.first);
        // With nothing selected the box yields a default ID, so a caller can tell that no source
        // has been chosen.
        EXPECT_EQ (getChosenSource (box), ModulationSourceId());

        const auto items = list (*box.getRootMenu());
        // The excluded source has index 1 and its label counts from one, so "Macro 2" is the one
        // that must be gone.
        EXPECT_FALSE (items.contains ("Macro 2"));
        EXPECT_EQ (items.contains ("#GLOBAL"), test.takesVoiceSources);

        box.setSelectedId (104, juce::dontSendNotification);
        EXPECT_EQ (getChosenSource (box), (ModulationSourceId { ModulationKind::envelopeFollower, 3 }));
    }
}

TEST (ModulationSourceMenu, ticksTheRoutesVia)
{
    ModulationRoute route { .sourceKind = ModulationKind::voice, .viaKind = ModulationKind::slow };
    ModulationSourceId chosen;
    const auto menu = makeViaMenu (Edition::instrument, route, [&] (const auto& via) { chosen = via; });
    const auto items = list (menu);
    // Three choices and two separators come first, then the 23 voice sources. The last group has
    // 19 sources here against 18 in the add box, which left Macro 2 out.
    EXPECT_EQ (items.size(), 3 + 2 + 23 + 1 + 19);
    EXPECT_EQ (items.joinIntoString (", ", 0, 7),
               "None (no VIA), |, SMOOTH (slew this route), SLOW (fast up, slow release)*, |, Synth LFO 1, Synth LFO 2");

    // Running the item's action stands in for a click. If no item had this text, chosen would keep
    // its default and the next check would fail.
    for (juce::PopupMenu::MenuItemIterator i (menu); i.next();)
        if (i.getItem().text == "Poly AT")
            i.getItem().action();

    EXPECT_EQ (chosen, (ModulationSourceId { ModulationKind::voice, 18 }));
    // The ticked scale sits in the row of its own index, so nothing such as a heading may come
    // before it.
    EXPECT_EQ (list (makeScaleMenu (11, nullptr))[11], "Whole tone*");
}
