// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/panels/PanelControls.h"
#include "plugin/panels/TransformerPanel.h"

namespace halcyne
{

/** The controls of the parametric EQ: a column for each band. */
class ParametricEQPanel final : public TransformerPanel
{
public:
    ParametricEQPanel (DesignSystem&, juce::AudioProcessorValueTreeState&, const ParameterBindings&, const AudioTransformer&);

    void paint (juce::Graphics&) override;
    void resized() override;

private:
    DesignSystem& theme;
    const Card card;
    PanelControls controls;
    std::vector<PanelControls::Knob> knobs; // row by row
};

} // namespace halcyne
