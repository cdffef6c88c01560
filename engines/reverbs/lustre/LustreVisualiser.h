// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/RealFft.h"
#include "engines/reverbs/lustre/LustreLandscape.h"
#include "engines/reverbs/lustre/LustreTransformer.h"
#include "plugin/panels/EngineVisualiser.h"

namespace halcyne
{

/** The spectrum of the plate's tail as a landscape that recedes with time, over its three main settings. */
class LustreVisualiser final : public EngineVisualiser
{
public:
    LustreVisualiser (DesignSystem&, const LustreTransformer&);

    void paint (juce::Graphics&) override;

private:
    static constexpr int fftOrder = 11, fftSize = 1 << fftOrder;

    bool advanceFrame() override;
    void analyse();
    void paintReadout (juce::Graphics&) const;

    const LustreTransformer& engine;
    RealFft fft { fftOrder };
    LustreLandscape::Levels levels {};
    LustreLandscape landscape;
};

} // namespace halcyne
