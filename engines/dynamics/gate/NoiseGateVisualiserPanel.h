// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/panels/EngineVisualiser.h"

namespace halcyne
{

class NoiseGateTransformer;

/** The last ten seconds of what the gate has heard, how much of it has passed, and whether it is open. */
class NoiseGateVisualiserPanel final : public EngineVisualiser
{
public:
    NoiseGateVisualiserPanel (DesignSystem&, const NoiseGateTransformer&);

    void paint (juce::Graphics&) override;

private:
    bool advanceFrame() override;
    void paintScale (juce::Graphics&, juce::Rectangle<float> area) const;
    void paintHistory (juce::Graphics&, juce::Rectangle<float> area) const;

    const NoiseGateTransformer& engine;
    std::array<float, 1024> levels {}, gains {};
    ShownValues shownLevels { 0.00001f }, shownGains;
};

} // namespace halcyne
