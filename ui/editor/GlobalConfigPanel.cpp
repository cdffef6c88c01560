// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/editor/GlobalConfigPanel.h"

#include "plugin/GlobalSettings.h"
#include "theme/DesignSystem.h"
#include "theme/HardwareDrawing.h"

namespace halcyne
{

namespace
{
// Lets the user pick the backdrop and whether the modulation strip shows, in two boxes. A change
// goes straight to the settings, and refreshFromSettings() brings them back into the boxes without
// setting off another change. One list gives the box its names and links item ids to photo sets,
// with noPhotos standing for the nebula. resized() and paint() share getLayout(), which keeps the
// labels beside their boxes.
constexpr int noPhotos = -1;
constexpr int show = 1, hide = 2;
constexpr int titleInset = 12;

struct Background
{
    const char* name;
    int photoSet; // or the animated nebula
};

/** In the box's order; the item ids start at 1. */
constexpr std::array<Background, 6> backgrounds {
    { { "Inspire", 1 }, { "Topology", 0 }, { "Cosmos", noPhotos }, { "Space", 2 }, { "Dark", 3 }, { "Light", 4 } }
};

// Photo set 2 is at index 3, so its id is 4.
int findBackgroundId (int photoSet)
{
    const auto found = std::find_if (backgrounds.begin(), backgrounds.end(), [=] (auto& b) { return b.photoSet == photoSet; });
    return (int) std::distance (backgrounds.begin(), found) + 1;
}
} // namespace

GlobalConfigPanel::GlobalConfigPanel (DesignSystem& design, GlobalSettings& globalSettings)
    : theme (design), settings (globalSettings)
{
    // The id is the position plus one, which findBackgroundId() relies on.
    for (const auto& choice : backgrounds)
        background.addItem (choice.name, background.getNumItems() + 1);

    background.setTooltip ("The backdrop behind the whole plugin. Applies everywhere unless a preset overrides it.");
    background.onChange = [this] { storeBackground(); };

    modPanel.addItem ("Show", show);
    modPanel.addItem ("Hide", hide);
    modPanel.setTooltip ("Whether the modulation strip is shown by default. A preset can override this.");
    modPanel.onChange = [this] { settings.setModPanel (modPanel.getSelectedId() == show); };

    for (auto* box : { &background, &modPanel })
    {
        theme.styleLcdComboBox (*box);
        addAndMakeVisible (box);
    }

    refreshFromSettings();
    // Comes last, as it calls resized(), which places the boxes.
    setSize (360, 136);
}

void GlobalConfigPanel::refreshFromSettings()
{
    // The nebula goes before any stored photo set. Without dontSendNotification, merely showing
    // the settings would write them again.
    background.setSelectedId (findBackgroundId (settings.getBgSpace() ? noPhotos : settings.getBgPhotoSet()),
                              juce::dontSendNotification);
    modPanel.setSelectedId (settings.getModPanel() ? show : hide, juce::dontSendNotification);
}

void GlobalConfigPanel::storeBackground()
{
    const auto photoSet = backgrounds[(size_t) background.getSelectedItemIndex()].photoSet;
    settings.setBgSpace (photoSet == noPhotos);

    // Choosing the nebula leaves the stored photo set alone, so it isn't lost.
    if (photoSet != noPhotos)
        settings.setBgPhotoSet (photoSet);
}

//==============================================================================
GlobalConfigPanel::Layout GlobalConfigPanel::getLayout() const
{
    constexpr int labelWidth = 100, boxWidth = 150;

    Layout layout;
    layout.frame = getLocalBounds().reduced (14);
    // At the panel's own height of 136 the frame is exactly 108 high; the limit keeps it so in a
    // taller panel.
    layout.frame.setHeight (juce::jmin (layout.frame.getHeight(), 108));

    // The insets leave 84, which the title's 22, two rows of 28 and the gap of 6 use up. Another
    // row needs a higher limit above and a taller panel.
    auto content = layout.frame.reduced (titleInset);
    content.removeFromTop (22); // the title

    auto row = content.removeFromTop (28);
    layout.backgroundLabel = row.removeFromLeft (labelWidth);
    layout.backgroundBox = row.removeFromLeft (boxWidth).reduced (0, 3);

    content.removeFromTop (6);

    row = content.removeFromTop (28);
    layout.modPanelLabel = row.removeFromLeft (labelWidth);
    layout.modPanelBox = row.removeFromLeft (boxWidth).reduced (0, 3);
    return layout;
}

void GlobalConfigPanel::resized()
{
    const auto layout = getLayout();
    background.setBounds (layout.backgroundBox);
    modPanel.setBounds (layout.modPanelBox);
}

void GlobalConfigPanel::paint (juce::Graphics& g)
{
    const auto layout = getLayout();
    drawInsetPanel (g, layout.frame.toFloat(), "DISPLAY", (float) titleInset);

    g.setColour (juce::Colour (0xffc4cad3));
    g.setFont (theme.getRegularFont13());
    g.drawText ("Background:", layout.backgroundLabel, juce::Justification::centredLeft);
    g.drawText ("Mod panel:", layout.modPanelLabel, juce::Justification::centredLeft);
}

} // namespace halcyne
