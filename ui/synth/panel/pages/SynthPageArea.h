// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "ui/synth/panel/pages/SynthPage.h"
#include "ui/synth/panel/sections/LayoutControls.h"

namespace halcyne
{

/** The row of keys under the wave display, and the pages that they choose.

    Which pages there are depends on the mode of the selected oscillator, and each oscillator remembers the one it showed last.
*/
class SynthPageArea
{
public:
    SynthPageArea (SynthPanelContext&, SynthControlSet&, const LayoutControls&, juce::Component& panel);

    void showTab (SynthPageId);
    void selectOscillator (int oscillator);

    /** Falls back to the mixer when the oscillator's mode has no such page as the one in front. */
    void refresh();
    void place (synthPanel::Scale) const;

private:
    struct Description;

    struct Tab
    {
        const Description& description;
        juce::Button& key;
        std::unique_ptr<SynthPage> page;
    };

    static const Description descriptions[];

    juce::Button& addTab (SynthControlSet&, const Description&);
    bool exists (SynthPageId) const;

    SynthPanelContext& context;
    std::vector<Tab> tabs; // by their ids
    std::array<std::vector<juce::Component*>, 2> displaySwitches;
    PerOscillator<SynthPageId> rememberedPages {};

    JUCE_DECLARE_NON_COPYABLE (SynthPageArea)
};

} // namespace halcyne
