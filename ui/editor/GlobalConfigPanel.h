// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace halcyne
{

class DesignSystem;
class GlobalSettings;

/** The display settings. A choice is written at once; the editor sees it when it next looks at the settings. */
class GlobalConfigPanel final : public juce::Component
{
public:
    GlobalConfigPanel (DesignSystem&, GlobalSettings&);

    /** Shows what the settings hold now. */
    void refreshFromSettings();

    void paint (juce::Graphics&) override;
    void resized() override;

private:
    struct Layout
    {
        juce::Rectangle<int> frame, backgroundLabel, backgroundBox, modPanelLabel, modPanelBox;
    };

    Layout getLayout() const;
    void storeBackground();

    DesignSystem& theme;
    GlobalSettings& settings;
    juce::ComboBox background, modPanel;

    JUCE_DECLARE_NON_COPYABLE_WITH_LEAK_DETECTOR (GlobalConfigPanel)
};

} // namespace halcyne
