// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "engines/spectral/shared/FallingSpectrum.h"
#include "plugin/panels/EngineVisualiser.h"

namespace halcyne
{

class FlowTransformer;

/** The spectrum that Flow holds, in another colour while it is frozen. */
class FlowVisualiser final : public EngineVisualiser
{
public:
    FlowVisualiser (DesignSystem&, const FlowTransformer&);

    void paint (juce::Graphics&) override;

private:
    bool advanceFrame() override { return held.update(); }

    const FlowTransformer& engine;
    FallingSpectrum held;
};

} // namespace halcyne
