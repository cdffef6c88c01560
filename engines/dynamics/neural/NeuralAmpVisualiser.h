// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/panels/EngineVisualiser.h"

namespace halcyne
{

class NeuralAmpTransformer;

/** The name of the amp's model, and the level that it puts out. */
class NeuralAmpVisualiser final : public EngineVisualiser
{
public:
    NeuralAmpVisualiser (DesignSystem&, const NeuralAmpTransformer&);

    void paint (juce::Graphics&) override;

private:
    bool advanceFrame() override;

    const NeuralAmpTransformer& engine;
    juce::String modelName;
    float level = 0.0f;
    ShownValues shown;
};

} // namespace halcyne
