// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/panels/EngineVisualiser.h"

namespace halcyne
{

class BitfoldTransformer;

/** One picture for each of the Bitfold's modes: the folding curve, the grid of steps, or the slower waveform. */
class BitfoldVisualiserPanel final : public EngineVisualiser
{
public:
    BitfoldVisualiserPanel (DesignSystem&, const BitfoldTransformer&);

    void paint (juce::Graphics&) override;

private:
    bool advanceFrame() override;

    const BitfoldTransformer& engine;
    std::array<float, 2048> input {}, output {};
    float zoom = 1.0f; // of the reducer's picture, which fills itself
    ShownValues shownInput { 0.0001f }, shownOutput { 0.0001f }, shownZoom;
};

} // namespace halcyne
