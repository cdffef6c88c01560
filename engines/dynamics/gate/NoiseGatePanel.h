// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/panels/EnginePanel.h"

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
    void refreshSourceItems (int chosenSource);

    const NoiseGateTransformer& engine;
    const std::vector<Knob> knobs;
    juce::ComboBox source;
    juce::Label& sourceLabel;
};

} // namespace halcyne
