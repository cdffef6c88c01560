// SPDX-License-Identifier: AGPL-3.0-or-later
#include "theme/DismissableAlertWindow.h"

#include "theme/DesignSystem.h"

namespace halcyne
{

// Takes over a finished alert, styles it, matches its scale to the owner's window, centres it
// there and starts its modal state, which deletes it after the callback.
DismissableAlertWindow* DismissableAlertWindow::show (std::unique_ptr<DismissableAlertWindow> alert,
                                                      const juce::Component& owner,
                                                      DesignSystem& theme,
                                                      std::function<void (int result)> callback)
{
    auto* window = alert.release(); // the modal state owns it from here on

    theme.styleAlertWindow (*window);
    window->setAlwaysOnTop (true);

    // With 1.5 for the owner's window and 1.0 for the alert's, the alert is enlarged by 1.5. It
    // stays at 1 while the owner is in no window.
    if (const auto* ownersWindow = owner.getPeer())
        window->hostScale = (float) (ownersWindow->getPlatformScaleFactor() / window->getPeer()->getPlatformScaleFactor());

    const auto& editor = *owner.getTopLevelComponent();
    const auto middle = editor.localPointToGlobal (editor.getLocalBounds().getCentre());
    // Uses the scale just set, because a desktop window's position is counted in its own scaled
    // units.
    window->setCentrePosition ((middle.toFloat() / window->getDesktopScaleFactor()).roundToInt());
    window->enterModalState (true, juce::ModalCallbackFunction::create (std::move (callback)), true);
    window->toFront (true);
    return window;
}

} // namespace halcyne
