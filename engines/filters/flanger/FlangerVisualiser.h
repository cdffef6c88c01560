// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/panels/EngineVisualiser.h"

namespace halcyne
{

class FlangerTransformer;

/** The combs that the flanger makes of the signal at this moment, one for each side, and where the sweep is. */
class FlangerVisualiser final : public EngineVisualiser
{
public:
    FlangerVisualiser (DesignSystem&, const FlangerTransformer&);

    void paint (juce::Graphics&) override;

private:
    bool advanceFrame() override;
    void paintComb (juce::Graphics&, juce::Rectangle<float> area, float milliseconds, juce::Colour) const;

    const FlangerTransformer& engine;
    ShownValues shown;
};

} // namespace halcyne
