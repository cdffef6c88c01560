// SPDX-License-Identifier: AGPL-3.0-or-later
#include "resources/Pictures.h"

#include "plugin/Framework.h"
#include "plugin/transformer/TransformerCatalogue.h"

#include <gtest/gtest.h>

using namespace halcyne;
using namespace resources::pictures;

// Decodes the built-in pictures and compares them with the sizes that the panels and backdrops are
// laid out for. Names and sizes come partly from the catalogues, so a new entry there is tested
// without a change here. A picture that is missing or cannot be decoded gives an invalid image
// with empty bounds and so fails the comparisons.
static juce::Image decode (const resources::Resource& file)
{
    return juce::ImageFileFormat::loadFrom (file.data, file.size);
}

TEST (Pictures, fillTheBackdropSets)
{
    for (const auto& set : backdropSets)
        for (int i = 0; i < set.count; ++i)
            EXPECT_EQ (decode (set.picture (i)).getBounds(), juce::Rectangle<int> (backdropWidth, backdropHeight))
                << set.fileName (i);
}

TEST (Pictures, coverTheEnginePanels)
{
    for (const auto& type : transformerCatalogue)
    {
        const auto name = "engine_" + std::string (type.id);
        const auto opaque = resources::find (name + ".jpg"), soft = resources::find (name + ".png");

        // The one engine that must have neither picture; its panel is among the sizes tested
        // below.
        if (juce::String (type.id) == "exciter")
        {
            EXPECT_FALSE (opaque || soft);
            continue;
        }

        const auto image = decode (opaque ? opaque : soft);
        const auto& backdrop = type.backdrop;
        // The scaled picture, moved by its offset, has to reach the far edge: 1000 pixels at a
        // scale of 0.5 and an offset of 20 cover a panel up to 520 wide.
        EXPECT_GE ((int) ((float) image.getWidth() * backdrop.scale) + (int) backdrop.offsetX, type.panelWidth) << type.id;
        EXPECT_GE ((int) ((float) image.getHeight() * backdrop.scale) + (int) backdrop.offsetY, 226) << type.id;
    }
}

TEST (Pictures, haveTheSizesOfTheirPanels)
{
    const std::vector<std::pair<std::string_view, juce::Rectangle<int>>> cases {
        { synthPanel, { 1574, 591 } },
        { particlePanel, { 1574, 591 } },
        { alertFrame, { 1574, 591 } },
        { exciterPanel, { 1944, 904 } },
        { footerLogo, { 190, 36 } },
        { keyboardIcon, { 347, 185 } },
        { supermassiveVisualiser, { 2000, 333 } },
    };

    for (const auto& [name, size] : cases)
        EXPECT_EQ (decode (resources::find (name)).getBounds(), size) << name;

    for (const auto name : presetCategories)
        EXPECT_TRUE (decode (resources::find (name)).isValid()) << name;
}
