// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/RealFft.h"
#include "engines/spectral/aperture/ApertureBand.h"
#include "plugin/panels/EngineVisualiser.h"

namespace halcyne
{

class ApertureTransformer;

/** The spectrum of Aperture's output, coloured by the band's gain, under the curve of that gain and the band's edges. */
class ApertureVisualiser final : public EngineVisualiser
{
public:
    ApertureVisualiser (DesignSystem&, const ApertureTransformer&);

    void paint (juce::Graphics&) override;

private:
    static constexpr int order = 10, size = 1 << order, numBins = size / 2;

    bool advanceFrame() override;
    float gainAt (float place) const noexcept;
    void paintBars (juce::Graphics&, juce::Rectangle<float> area, float base) const;

    const ApertureTransformer& engine;
    RealFft analyser { order };
    std::array<float, numBins> levels; // dB
    bool showsBars = false;

    ApertureBand band; // as it is being painted
    ApertureBand::Gains gains {};
};

} // namespace halcyne
