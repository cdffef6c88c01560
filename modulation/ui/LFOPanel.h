// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "modulation/ui/ModulatorPanel.h"
#include "plugin/panels/PanelControls.h"

namespace halcyne
{

/** The controls of an LFO. Its rate is a knob or, in time with the host, a note length. */
class LFOPanel final : public ModulatorPanel
{
public:
    LFOPanel (DesignSystem&, juce::AudioProcessorValueTreeState&, const ParameterBindings&, juce::Colour);

    void resized() override;

private:
    PanelControls controls;
    juce::ComboBox& shape;
    const PanelControls::Knob smooth, rate;
    juce::ComboBox& division;
    juce::TextButton& sync;
};

} // namespace halcyne
