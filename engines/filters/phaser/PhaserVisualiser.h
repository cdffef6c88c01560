// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "engines/filters/phaser/PhaserCore.h"
#include "plugin/panels/EngineVisualiser.h"

namespace halcyne
{

class PhaserTransformer;

/** The phaser's notches on their way along the frequencies, with the trails that they leave. */
class PhaserVisualiser final : public EngineVisualiser
{
public:
    PhaserVisualiser (DesignSystem&, const PhaserTransformer&);

    void paint (juce::Graphics&) override;

private:
    using Notches = std::array<float, PhaserCore::maxSections>; // Hz; 0 where there is none

    bool advanceFrame() override;
    float getFeedback() const;

    void paintTrails (juce::Graphics&, juce::Rectangle<float> area) const;
    void paintNotches (juce::Graphics&, juce::Rectangle<float> area) const;
    void paintLfo (juce::Graphics&, juce::Rectangle<float> area) const;

    const PhaserTransformer& engine;
    std::array<Notches, 10> trail {}; // the newest first
    ShownValues shownPhase;
};

} // namespace halcyne
