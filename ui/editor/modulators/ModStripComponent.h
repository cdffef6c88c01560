// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "ui/editor/modulators/EFBlockComponent.h"
#include "ui/editor/modulators/LFOBlockComponent.h"
#include "ui/editor/modulators/MacroBlockComponent.h"

namespace halcyne
{

/** The band of the editor that shows the patch's modulators: LFOs, macros and envelope followers side by side. */
class ModStripComponent final : public juce::Component
{
public:
    static constexpr int expandedHeight = 212, collapsedHeight = 24;

    ModStripComponent (DesignSystem&, ModulationEngine&, juce::AudioProcessorValueTreeState&);

    std::function<void (bool isCollapsed)> onCollapseChanged;

    void setCollapsed (bool);
    bool isCollapsed() const noexcept { return collapsed; }
    int getPreferredHeight() const noexcept { return collapsed ? collapsedHeight : expandedHeight; }

    /** The patch's layers or its sidechain may have changed. */
    void refreshSources() { envelopeFollowers.refreshSources(); }

    void paint (juce::Graphics&) override;
    void resized() override;

private:
    DesignSystem& theme;
    LFOBlockComponent lfos;
    MacroBlockComponent macros;
    EFBlockComponent envelopeFollowers;
    juce::TextButton collapseButton { "HIDE" };
    bool collapsed = false;

    JUCE_DECLARE_NON_COPYABLE_WITH_LEAK_DETECTOR (ModStripComponent)
};

} // namespace halcyne
