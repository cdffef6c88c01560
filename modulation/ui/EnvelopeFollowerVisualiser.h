// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "modulation/EnvelopeFollower.h"
#include "modulation/ui/ModulatorVisualiserPanel.h"
#include "modulation/ui/ValueHistory.h"

namespace halcyne
{

/** Shows the envelope that a follower makes over the level that it hears, and the level at which its gate opens. */
class EnvelopeFollowerVisualiser final : public ModulatorVisualiserPanel
{
public:
    EnvelopeFollowerVisualiser (DesignSystem&, const EnvelopeFollower&);

private:
    using History = ValueHistory<512>;

    bool advanceFrame() override;
    void paintContent (juce::Graphics&, juce::Rectangle<float>) override;
    void paintGate (juce::Graphics&, juce::Rectangle<float> plot) const;

    static juce::Path makeCurve (const History&, juce::Rectangle<float> plot);

    const EnvelopeFollower& follower;
    History envelope, peak;
    float gateLevel = 0.0f;
};

} // namespace halcyne
