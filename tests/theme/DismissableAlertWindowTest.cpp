// SPDX-License-Identifier: AGPL-3.0-or-later
#include "theme/DismissableAlertWindow.h"

#include "tests/support/Display.h"
#include "tests/support/MessageLoop.h"
#include "tests/support/Pictures.h"
#include "theme/ControlStyles.h"
#include "theme/DesignSystem.h"

#include <gtest/gtest.h>

using namespace halcyne;

namespace
{
// An alert gets its buttons first and its style afterwards, since styling colours, renames and
// places the buttons it finds. Once shown, the alert belongs to the modal machinery, reports one
// result through a callback and is then deleted.
TEST (DismissableAlertWindow, stylesButtonsByWhatTheyDoAndAlignsThem)
{
    HALCYNE_REQUIRE_DISPLAY()

    const juce::Colour destructive (0xffff8c2e), cancel (0xff32b8ff), primary (0xff13ad9a);
    // The whole caption decides, not its first word: "Delete" is destructive, while "Delete all"
    // gets the primary accent.
    const struct
    {
        const char* caption;
        int result;
        juce::Colour accent;
    } buttons[] { { "Discard and continue", 1, destructive },
                  { "Delete", 2, destructive },
                  { "Delete all", 3, primary },
                  { "Cancel", 0, cancel } };

    DesignSystem theme;
    DismissableAlertWindow alert ("Title", "Message", juce::MessageBoxIconType::WarningIcon);

    for (const auto& button : buttons)
        alert.addButton (button.caption, button.result);

    theme.styleAlertWindow (alert);

    for (auto i = 0; i < alert.getNumButtons(); ++i)
    {
        auto* button = alert.getButton (i);
        // Styling turns the captions into capitals, so the accent has to be chosen from the
        // caption without regard to that.
        EXPECT_EQ (button->getButtonText(), juce::String (buttons[i].caption).toUpperCase());
        EXPECT_EQ (getColourProperty (*button, "ds_buttonAccent", {}), buttons[i].accent) << buttons[i].caption;

        // The row is aligned to the right: the last button ends 16 pixels before the window's
        // edge, and each other one ends 8 pixels before its neighbour.
        const auto next = i + 1 < alert.getNumButtons() ? alert.getButton (i + 1)->getX() - 8 : alert.getWidth() - 16;
        EXPECT_EQ (button->getRight(), next) << buttons[i].caption;
    }

    // A row that grows to the left could run out of the window, so its first button is checked
    // too.
    EXPECT_GE (alert.getButton (0)->getX(), 0);
    PictureSheet ("alert").add (alert, alert.getWidth(), alert.getHeight());
}

TEST (DismissableAlertWindow, isCancelledByAClickOutside)
{
    bool isOver = false;
    HALCYNE_REQUIRE_DISPLAY()

    DesignSystem theme;
    juce::Component owner;
    // Starts at a value that no button returns, so that a 0 proves the callback has run.
    auto result = -1;
    // The window is handed over with its ownership. The safe pointer turns null when it is
    // deleted, which makes the deletion visible at the end.
    const juce::Component::SafePointer alert (
        DismissableAlertWindow::show (std::make_unique<DismissableAlertWindow> ("Title", "", juce::MessageBoxIconType::NoIcon),
                                      owner,
                                      theme,
                                      [&] (int r) {
                                          result = r;
                                          // The flag is set by a later message, so the callback
                                          // has returned before the test goes on to check that the
                                          // window is gone.
                                          juce::MessageManager::callAsync ([&] { isOver = true; });
                                      }));

    // The framework calls this when a click lands outside a modal component.
    alert->inputAttemptWhenModal();
    runMessagesUntil (isOver);
    EXPECT_EQ (result, 0);
    EXPECT_EQ (alert, nullptr);
}
} // namespace
