// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/panels/PanelControls.h"
#include "plugin/panels/TransformerPanel.h"

namespace halcyne
{

/** The controls of the LP/HP filter. */
class LPFPanel final : public TransformerPanel
{
public:
    LPFPanel (DesignSystem&, juce::AudioProcessorValueTreeState&, const ParameterBindings&, const AudioTransformer&);

    void paint (juce::Graphics&) override;
    void resized() override;

private:
    DesignSystem& theme;
    const Card card;
    // Must stay above the knobs and buttons: members are built in the order of declaration, and
    // those below come from this one.
    PanelControls controls;
    const PanelControls::Knob cutoff, resonance;
    // Plain pointers, which this class doesn't delete.
    const std::vector<juce::TextButton*> modes, slopes;
};

} // namespace halcyne
