// SPDX-License-Identifier: AGPL-3.0-or-later
#include "plugin/transformer/TransformerCatalogue.h"
#include "tests/support/Children.h"
#include "tests/support/Display.h"
#include "tests/support/MessageLoop.h"
#include "tests/support/Mouse.h"
#include "tests/support/Pictures.h"
#include "theme/DesignSystem.h"
#include "ui/editor/layers/EnginePickerMenu.h"

#include <gtest/gtest.h>

using namespace halcyne;

namespace
{
// Follows the engine picker from its data to its callback. The catalogue is first grouped into
// sections, which a panel lays out; the panel then turns clicks into a result number, and the menu
// hands the chosen id to whoever opened it. Menu ids tie these stages together: an entry's id is a
// base number plus its index in the list of types.
TEST (EnginePicker, groupsTheCatalogueByKindAndName)
{
    std::vector<TransformerInfo> types;

    for (const auto& type : transformerCatalogue)
        types.push_back (describeTransformerType (type.id));

    // The base 100 makes menuId 103 stand for types[3], which the loop below undoes by subtracting
    // 100. The predicate turns off one engine, which must stay listed but disabled.
    const auto sections = makeEnginePickerSections (types, 100, [] (const auto& id) { return id != "vocoder"; });

    ASSERT_EQ (sections.size(), 3u);
    EXPECT_EQ (sections[0].title, "SINGLE SOURCE - DSP");
    EXPECT_EQ (sections[1].title, "SINGLE SOURCE - ML");
    EXPECT_EQ (sections[2].title, "DUAL SOURCE - DSP");
    EXPECT_EQ (sections[0].entries.size(), 30u);
    EXPECT_EQ (sections[2].entries.size(), 7u);

    for (const auto& section : sections)
    {
        for (size_t i = 0; i < section.entries.size(); ++i)
        {
            const auto& entry = section.entries[i];
            const auto& type = types[(size_t) (entry.menuId - 100)];
            EXPECT_EQ (entry.name, type.name);
            EXPECT_EQ (entry.enabled, type.id != "vocoder");
            EXPECT_FALSE (entry.description.contains ("  ")) << entry.description;

            // Strictly less, ignoring case, so a name that occurs twice in a section fails as well
            // as a wrong order.
            if (i > 0)
                EXPECT_LT (section.entries[i - 1].name.compareIgnoreCase (entry.name), 0);
        }
    }

    DesignSystem theme;
    EnginePickerPanel panel (theme, sections, "Click an engine to replace this one with it", 1, true, nullptr);
    int width = 0, height = 0;
    panel.getIdealSize (width, height);
    EXPECT_EQ (juce::Point (width, height), juce::Point (630, 422));
    PictureSheet ("engine-picker").add (panel, width, height);
}

TEST (EnginePicker, reportsOnlyWhatCanBeChosen)
{
    std::vector<EnginePickerEntry> nine;

    // Ids 1 to 9 in one section, with 2 disabled. The results below show the split into columns:
    // the first row of the second column is 6, so the first column holds 1 to 5.
    for (int id = 1; id <= 9; ++id)
        nine.push_back ({ id, "Engine", "What it does", juce::Colours::red, id != 2 });

    const struct
    {
        const char* what;
        float right, down; // from the panel's corner
        bool pressed, canDelete;
        int result;
    } cases[] { { "first row", 100, 40, true, true, 1 },
                { "second column", 300, 40, true, true, 6 },
                { "no room", 100, 60, true, true, 0 },
                { "header", 100, 20, true, true, 0 },
                { "pressed elsewhere", 100, 40, false, true, 0 },
                { "delete", 380, 170, true, true, 50 },
                { "delete while it is off", 380, 170, true, false, 0 } };

    DesignSystem theme;

    for (const auto& test : cases)
    {
        // Starts at 0 for each case, which then stands for "nothing chosen". The panel writes the
        // chosen id here, or 50, the number it was given for deleting.
        const auto result = std::make_shared<int> (0);
        EnginePickerPanel panel (theme, { { "SECTION", juce::Colours::blue, nine } }, "Hint", 50, test.canDelete, result);

        int width = 0, height = 0;
        panel.getIdealSize (width, height);
        EXPECT_EQ (juce::Point (width, height), juce::Point (424, 202));
        panel.setSize (width, height);

        Mouse mouse (panel);
        // The table counts right and down from the corner, while move counts from a point 20
        // pixels inside it with up as positive: (100, 40) becomes (80, -20).
        mouse.move (test.right - 20.0f, 20.0f - test.down);

        if (test.pressed)
            mouse.press();

        // Without a press before it, a release over a valid row must choose nothing.
        mouse.release();
        EXPECT_EQ (*result, test.result) << test.what;
    }
}

TEST (EnginePicker, forgetsAChoiceWhenWhoeverAskedIsGone)
{
    HALCYNE_REQUIRE_DISPLAY()

    DesignSystem theme;

    // The run with a living anchor proves that the same click does choose an engine, so the empty
    // result of the other run means something.
    for (const bool isGone : { false, true })
    {
        auto anchor = std::make_unique<juce::Component>();
        anchor->setBounds (100, 100, 200, 100);
        anchor->addToDesktop (0);
        anchor->setVisible (true);

        juce::String chosen;
        EnginePickerMenu menu (theme);
        menu.showToAdd (
            *anchor, [] (auto&) { return true; }, [&] (const juce::String& id) { chosen = id; });

        // The menu has just opened, so its window is the last one on the desktop.
        auto* window = juce::Desktop::getInstance().getComponent (juce::Desktop::getInstance().getNumComponents() - 1);
        const auto panels = findChildren<EnginePickerPanel> (*window);
        ASSERT_EQ (panels.size(), 1u);
        Mouse mouse (*panels.front());
        mouse.move (80.0f, -20.0f);
        mouse.press();
        mouse.release();

        // The anchor goes after the click but before the message loop runs, which is when the
        // choice is delivered.
        if (isGone)
            anchor.reset();

        runMessagesFor (100);
        EXPECT_EQ (chosen.isEmpty(), isGone);
    }
}
} // namespace
