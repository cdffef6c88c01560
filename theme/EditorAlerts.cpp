// SPDX-License-Identifier: AGPL-3.0-or-later
#include "theme/EditorAlerts.h"

namespace halcyne
{

// Keeps weak pointers to the alerts that show() has opened, so that those still open can be
// deleted along with the editor. A closed alert has deleted itself and left a null pointer, which
// is harmless to delete here and is swept out at the next show().
EditorAlerts::~EditorAlerts()
{
    for (auto& alert : shown)
        delete alert.getComponent();
}

std::unique_ptr<DismissableAlertWindow>
EditorAlerts::make (const juce::String& title, const juce::String& message, juce::MessageBoxIconType icon) const
{
    return std::make_unique<DismissableAlertWindow> (title, message, icon, &editor);
}

juce::Component::SafePointer<juce::Component> EditorAlerts::show (std::unique_ptr<DismissableAlertWindow> alert,
                                                                  std::function<void()> onAgreed)
{
    std::erase_if (shown, [] (const auto& other) { return other == nullptr; });

    // The answer may still be on its way when the editor goes.
    const juce::Component::SafePointer<juce::Component> safeEditor (&editor);
    // The callback holds only the action and a weak pointer to the editor, never this object, so
    // it may arrive after both are gone.
    shown.push_back (DismissableAlertWindow::show (std::move (alert),
                                                   editor,
                                                   theme,
                                                   [safeEditor, action = std::move (onAgreed)] (int result) {
                                                       // Results of 0, from a cancelling button or a click
                                                       // outside, lead to nothing.
                                                       if (result > 0 && safeEditor != nullptr)
                                                           juce::NullCheckedInvocation::invoke (action);
                                                   }));
    return shown.back().getComponent();
}

void EditorAlerts::warn (const juce::String& title, const juce::String& message)
{
    auto report = make (title, message, juce::MessageBoxIconType::WarningIcon);
    // The result 0 makes OK the same as a click outside: the report just closes.
    report->addButton ("OK", 0, juce::KeyPress (juce::KeyPress::returnKey));
    show (std::move (report));
}

} // namespace halcyne
