// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace halcyne
{

class DesignSystem;

/** An alert that a click outside closes, as if it had been cancelled. */
class DismissableAlertWindow final : public juce::AlertWindow
{
public:
    using AlertWindow::AlertWindow;

    void inputAttemptWhenModal() override { exitModalState (0); }
    float getDesktopScaleFactor() const override { return hostScale * AlertWindow::getDesktopScaleFactor(); }

    /** Shows an alert, with all its buttons and fields, over the middle of the owner's window.

        The callback gets the result of the button that closed it, or 0, while the alert still exists; afterwards it is
        deleted. An owner that may go first keeps a SafePointer to the returned alert and deletes it.
    */
    static DismissableAlertWindow* show (std::unique_ptr<DismissableAlertWindow>,
                                         const juce::Component& owner,
                                         DesignSystem&,
                                         std::function<void (int result)>);

private:
    float hostScale = 1.0f; // a host may enlarge the owner's window, and knows of no other
};

} // namespace halcyne
