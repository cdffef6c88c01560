// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/panels/PanelControls.h"
#include "plugin/panels/TransformerPanel.h"

namespace halcyne
{

/** The controls of the octave filter: four knobs, the mode and a level for each band. */
class OctaveFilterPanel final : public TransformerPanel
{
public:
    OctaveFilterPanel (DesignSystem&, juce::AudioProcessorValueTreeState&, const ParameterBindings&, const AudioTransformer&);

    void paint (juce::Graphics&) override;
    void resized() override;

private:
    DesignSystem& theme;
    const Card card;
    PanelControls controls, bandControls;
    std::vector<PanelControls::Knob> knobs, bands;
    juce::TextButton& mode;
};

} // namespace halcyne
