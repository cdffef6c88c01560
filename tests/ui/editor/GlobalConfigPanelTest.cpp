// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/editor/GlobalConfigPanel.h"

#include "plugin/GlobalSettings.h"
#include "theme/DesignSystem.h"

#include <gtest/gtest.h>

using namespace halcyne;

namespace
{
// Picks each backdrop by name, checks what reaches the settings, then checks that the panel can
// show the name again from those settings alone. A fresh settings file must start as "Cosmos" with
// the modulation panel shown.
TEST (GlobalConfigPanel, showsAndStoresEachBackdrop)
{
    const juce::TemporaryFile file;
    GlobalSettings settings (file.getFile(), Edition::instrument);
    DesignSystem theme;
    GlobalConfigPanel panel (theme, settings);
    // Relies on the order in which the panel adds its children; a cast to a reference throws if
    // another kind of component comes first.
    auto& background = dynamic_cast<juce::ComboBox&> (*panel.getChildComponent (0));
    auto& modPanel = dynamic_cast<juce::ComboBox&> (*panel.getChildComponent (1));
    EXPECT_EQ (background.getText(), "Cosmos");
    EXPECT_EQ (modPanel.getText(), "Show");

    // clang-format off
    const struct
    {
        const char* name;
        bool nebula;
        int photoSet;
    } choices[] { { "Inspire", false, 1 }, { "Topology", false, 0 }, { "Space", false, 2 },
                  { "Dark", false, 3 },    { "Light", false, 4 },    { "Cosmos", true, 4 } };
    // clang-format on

    for (const auto& choice : choices)
    {
        // The synchronous notification stores the choice before setText returns. The settings
        // carry over between cases, so "Cosmos" is checked with the 4 that "Light" has just
        // stored.
        background.setText (choice.name, juce::sendNotificationSync);
        EXPECT_EQ (settings.getBgSpace(), choice.nebula) << choice.name;
        EXPECT_EQ (settings.getBgPhotoSet(), choice.photoSet) << choice.name;

        // Empties the box silently, leaving the settings untouched, so the name can come back only
        // through refreshFromSettings.
        background.setSelectedId (0, juce::dontSendNotification);
        panel.refreshFromSettings();
        EXPECT_EQ (background.getText(), choice.name);
    }

    modPanel.setText ("Hide", juce::sendNotificationSync);
    EXPECT_FALSE (settings.getModPanel());
}
} // namespace
