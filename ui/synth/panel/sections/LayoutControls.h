// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "ui/synth/panel/binding/SynthControlSet.h"
#include "ui/synth/panel/layout/SynthPanelLayout.h"

namespace halcyne
{

/** The controls that the layout lists, built and placed as it says, and the keys that swap the banks of LFOs and envelopes.

    The sections of the panel find their controls here by their parameters. A user's layout may have none for a
    parameter, or several.
*/
class LayoutControls
{
public:
    struct Item
    {
        const SynthPanelLayout::Control& control;
        juce::Component& widget;
    };

    LayoutControls (SynthPanelContext&, const SynthPanelLayout&, SynthControlSet&);

    const std::vector<Item>& getItems() const noexcept { return items; }

    /** The widgets of a parameter. */
    std::vector<juce::Component*> findAll (const juce::String& id) const;

    /** The first of them, or nullptr. */
    juce::Component* find (const juce::String& id) const;

    void place (synthPanel::Scale);

private:
    juce::Component* build (const SynthPanelLayout::Control&);
    juce::Component& buildButton (const SynthPanelLayout::Control&);
    juce::Component& buildSoloPair (const juce::String& id);
    juce::TextButton& addSwapKey (bool& isSwapped);
    void followView (const Item&);

    SynthPanelContext& context;
    SynthControlSet& set;
    std::vector<Item> items;
    juce::TextButton &lfoBankSwapTab, &envBankSwapTab;
};

/** False for what belongs to the bank that its area doesn't show. */
bool isInShownBank (const SynthPanelContext&, SynthPanelLayout::Swap) noexcept;

} // namespace halcyne
