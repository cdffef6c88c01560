// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/panels/EngineVisualiser.h"

namespace halcyne
{

class AutoPanTransformer;

/** The auto-panner's next cycle, from the left edge on, and the gains of both channels at this moment. */
class AutoPanVisualiser final : public EngineVisualiser
{
public:
    AutoPanVisualiser (DesignSystem&, const AutoPanTransformer&);

    void paint (juce::Graphics&) override;

private:
    bool advanceFrame() override;

    const AutoPanTransformer& engine;
    ShownValues shown;
};

} // namespace halcyne
