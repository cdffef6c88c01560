// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/editor/modulators/ModStripComponent.h"

#include "theme/ControlStyles.h"

namespace halcyne
{

// Places the LFOs, macros and envelope followers side by side and folds them away with one button.
// Collapsing only hides the blocks and reports the change; the new height has to be applied by the
// owner, who can ask getPreferredHeight for it.
ModStripComponent::ModStripComponent (DesignSystem& t, ModulationEngine& engine, juce::AudioProcessorValueTreeState& tree)
    : theme (t), lfos ({ t, engine, tree }), macros ({ t, engine, tree }), envelopeFollowers ({ t, engine, tree })
{
    addAndMakeVisible (lfos);
    addAndMakeVisible (macros);
    addAndMakeVisible (envelopeFollowers);

    theme.setButtonStyle (collapseButton, ButtonStyle::flat);
    setDarkKeyStyle (
        collapseButton, theme.getPaletteColour (DesignSystem::outline), theme.getPaletteColour (DesignSystem::panelText));
    collapseButton.onClick = [this] { setCollapsed (! collapsed); };
    // Added last, so that it lies in front of the envelope followers, whose corner it covers.
    addAndMakeVisible (collapseButton);
    // Nothing behind an opaque component gets drawn, so paint has to fill the whole bounds.
    setOpaque (true);
}

void ModStripComponent::setCollapsed (bool shouldBeCollapsed)
{
    // Stores the new state and stops if it is the old one, so the callback reports real changes
    // only.
    if (shouldBeCollapsed == std::exchange (collapsed, shouldBeCollapsed))
        return;

    collapseButton.setButtonText (collapsed ? "SHOW" : "HIDE");

    for (auto* block : std::initializer_list<juce::Component*> { &lfos, &macros, &envelopeFollowers })
        block->setVisible (! collapsed);

    // Called last, when isCollapsed and getPreferredHeight already give the new state.
    juce::NullCheckedInvocation::invoke (onCollapseChanged, collapsed);
}

void ModStripComponent::paint (juce::Graphics& g)
{
    g.fillAll (theme.getPaletteColour (DesignSystem::darkSurface));
    g.setColour (theme.getPaletteColour (DesignSystem::outline));
    g.fillRect (getLocalBounds().removeFromTop (1));
}

void ModStripComponent::resized()
{
    constexpr int margin = 4, gap = 6;
    collapseButton.setBounds (getWidth() - 56, 2, 50, 17);

    // In a low window the displays at the top are cut off; the knobs stay whole.
    auto area = getLocalBounds().withTop (juce::jmin (0, getHeight() - expandedHeight)).reduced (margin).withTrimmedTop (margin);
    // The second share is taken from what the first leaves. At a width of 1000, 992 remain inside
    // the margins: the LFOs get 327, the macros 30% of the next 659, which is 197, and the
    // envelope followers the last 456.
    lfos.setBounds (area.removeFromLeft ((int) ((float) area.getWidth() * 0.33f)));
    area.removeFromLeft (gap);
    macros.setBounds (area.removeFromLeft ((int) ((float) area.getWidth() * 0.3f)));
    area.removeFromLeft (gap);
    envelopeFollowers.setBounds (area);
}

} // namespace halcyne
