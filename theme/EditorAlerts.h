// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "theme/DismissableAlertWindow.h"

#include <vector>

namespace halcyne
{

/** The alerts of one editor. They close with it, and what they would have led to is then never done. */
class EditorAlerts
{
public:
    EditorAlerts (juce::Component& editorToServe, DesignSystem& themeToUse) : editor (editorToServe), theme (themeToUse) {}
    ~EditorAlerts();

    /** An alert without buttons yet; pass it to show(). */
    std::unique_ptr<DismissableAlertWindow>
    make (const juce::String& title, const juce::String& message, juce::MessageBoxIconType = juce::MessageBoxIconType::NoIcon) const;

    /** Calls back when a button with a positive result was clicked. */
    juce::Component::SafePointer<juce::Component> show (std::unique_ptr<DismissableAlertWindow>, std::function<void()> onAgreed = {});

    /** Tells of something that has gone wrong. */
    void warn (const juce::String& title, const juce::String& message);

private:
    juce::Component& editor;
    DesignSystem& theme;
    std::vector<juce::Component::SafePointer<DismissableAlertWindow>> shown;

    JUCE_DECLARE_NON_COPYABLE (EditorAlerts)
};

} // namespace halcyne
