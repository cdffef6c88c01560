// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

#include <memory>

namespace halcyne
{

class DesignSystem;
class EditorAlerts;
class GlobalConfigPanel;
class GlobalSettings;
class TransformerProcessor;

/** What lies behind the layers and whether the modulation strip is open: what the user has set for all instances, or
    what the first synthesiser of the patch asks for in its place.
*/
class DisplaySettings
{
public:
    struct Choice
    {
        bool showsNebula = true; // instead of pictures
        int photoSet = 0;
        bool showsModPanel = true;

        bool operator== (const Choice&) const = default;
    };

    DisplaySettings (TransformerProcessor&, GlobalSettings&);
    ~DisplaySettings();

    Choice find() const;

    /** Lets the user change the settings. The alerts must go before this object does. */
    void showDialog (EditorAlerts&, DesignSystem&);

private:
    TransformerProcessor& processor;
    GlobalSettings& settings;
    std::unique_ptr<GlobalConfigPanel> panel; // made when it is first wanted

    JUCE_DECLARE_NON_COPYABLE (DisplaySettings)
};

} // namespace halcyne
