// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "modulation/EnvelopeFollower.h"
#include "modulation/ui/ModulatorPanel.h"
#include "plugin/panels/PanelControls.h"
#include "theme/DynamicModSourceCombo.h"

namespace halcyne
{

/** The controls of an envelope follower. It can listen only to what the patch holds at the moment. */
class EnvelopeFollowerPanel final : public ModulatorPanel
{
public:
    EnvelopeFollowerPanel (DesignSystem&,
                           const EnvelopeFollower&,
                           juce::AudioProcessorValueTreeState&,
                           const ParameterBindings&);

    /** A follower whose source has gone returns to the input. */
    void refreshSources() override;

    void resized() override;

private:
    void chooseSource (int source);

    const EnvelopeFollower& follower;
    juce::AudioProcessorValueTreeState& tree;
    const ParameterBindings bindings;
    DynamicModSourceCombo sourceBox;
    PanelControls controls;
    std::array<PanelControls::Knob, 4> knobs;
};

} // namespace halcyne
