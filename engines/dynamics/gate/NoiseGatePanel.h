// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/panels/EnginePanel.h"
#include "theme/DynamicModSourceCombo.h"

namespace halcyne
{

class NoiseGateTransformer;

/** The controls of the noise gate. Its menu offers only the sources that exist. */
class NoiseGatePanel final : public EnginePanel
{
public:
    NoiseGatePanel (const Context&, const NoiseGateTransformer&);

private:
    void placeControls() override;
    void refreshSourceItems();

    const NoiseGateTransformer& engine;
    const std::vector<Knob> knobs;
    DynamicModSourceCombo source;
    int chosenSource = 0;
    juce::Label& sourceLabel;
};

} // namespace halcyne
