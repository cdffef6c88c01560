// SPDX-License-Identifier: AGPL-3.0-or-later
#include "plugin/transformer/TransformerCatalogue.h"
#include "ui/editor/DesignSystem.h"
#include "ui/editor/EnginePickerMenu.h"

#include <gtest/gtest.h>

using namespace halcyne;

namespace
{
juce::MouseEvent makeMouseEvent (juce::Component& component, juce::Point<int> position)
{
    const auto point = position.toFloat();
    return { juce::Desktop::getInstance().getMainMouseSource(), point, {}, 0, 0, 0, 0, 0, &component, &component, {}, point, {}, 1, false };
}

TEST (EnginePickerTest, GroupsTheCatalogueByKindAndName)
{
    std::vector<TransformerInfo> types;

    for (const auto& type : transformerCatalogue)
        types.push_back (describeTransformerType (type.id));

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

            if (i > 0)
                EXPECT_LT (section.entries[i - 1].name.compareIgnoreCase (entry.name), 0);
        }
    }
}

TEST (EnginePickerTest, ReportsOnlyWhatCanBeChosen)
{
    std::vector<EnginePickerEntry> nine;

    for (int id = 1; id <= 9; ++id)
        nine.push_back ({ id, "Engine", "What it does", juce::Colours::red, id != 2 });

    const struct
    {
        const char* what;
        juce::Point<int> press, release;
        bool canDelete;
        int result;
    } cases[] { { "first row", { 100, 40 }, { 100, 40 }, true, 1 },
                { "second column", { 300, 40 }, { 300, 40 }, true, 6 },
                { "no room", { 100, 60 }, { 100, 60 }, true, 0 },
                { "header", { 100, 20 }, { 100, 20 }, true, 0 },
                { "pressed elsewhere", { -1, -1 }, { 100, 40 }, true, 0 },
                { "delete", { 380, 170 }, { 380, 170 }, true, 50 },
                { "delete while it is off", { 380, 170 }, { 380, 170 }, false, 0 } };

    DesignSystem theme;

    for (const auto& test : cases)
    {
        const auto result = std::make_shared<int> (0);
        EnginePickerPanel panel (theme, { { "SECTION", juce::Colours::blue, nine } }, "Hint", 50, test.canDelete, result);

        int width = 0, height = 0;
        panel.getIdealSize (width, height);
        EXPECT_EQ (juce::Point (width, height), juce::Point (424, 202));
        panel.setSize (width, height);

        if (panel.getLocalBounds().contains (test.press))
            panel.mouseDown (makeMouseEvent (panel, test.press));

        panel.mouseUp (makeMouseEvent (panel, test.release));
        EXPECT_EQ (*result, test.result) << test.what;
    }
}
} // namespace
