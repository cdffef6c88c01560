// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/transformer/TransformerRegistry.h"
#include "ui/editor/layers/EnginePickerMenuLook.h"
#include "ui/editor/layers/EnginePickerPanel.h"

namespace halcyne
{

/** Groups engine types by what they take in and how they work, each group by name. The menu ids count up from the
    given one in the order of the types. */
std::vector<EnginePickerSection> makeEnginePickerSections (const std::vector<TransformerInfo>&,
                                                           int firstMenuId,
                                                           const std::function<bool (const juce::String& engineId)>& fits);

/** The two menus in which an engine is chosen.

    They only ask; what follows is up to the functions they are given. Those are not called when a menu is dismissed.
*/
class EnginePickerMenu
{
public:
    using EngineChosen = std::function<void (const juce::String& engineId)>;

    explicit EnginePickerMenu (DesignSystem& design) : theme (design) {}

    /** Asks for one more engine of a layer. Types that do not fit cannot be chosen. */
    void showToAdd (juce::Component& anchor, const std::function<bool (const juce::String& engineId)>& fits, EngineChosen);

    /** Asks what to put in an engine's place, or whether to remove it. */
    void showToReplace (juce::Component& anchor, bool canDelete, EngineChosen, std::function<void()> deleteChosen);

private:
    struct Request
    {
        std::vector<EnginePickerSection> sections;
        juce::String hint;
        int deleteId = 0;
        bool canDelete = false;
    };

    void show (juce::Component& anchor, Request, std::function<void (int choice)> onChosen);

    DesignSystem& theme;
    EnginePickerMenuLook look;

    JUCE_DECLARE_NON_COPYABLE (EnginePickerMenu)
};

} // namespace halcyne
