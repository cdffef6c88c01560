// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/SharedValue.h"
#include "engines/spectral/flow/FlowPartials.h"
#include "engines/spectral/shared/FreezeLatch.h"
#include "engines/spectral/shared/PublishedSpectrum.h"
#include "engines/spectral/shared/WetDryFrame.h"
#include "plugin/transformer/CatalogueTransformer.h"

namespace halcyne
{

/** Flow: holds the magnitudes of what it hears, and plays them with new random phases in every frame. */
class FlowTransformer final : public CatalogueTransformer
{
public:
    static constexpr auto typeId = "flow";

    /** In the order of the descriptors. */
    enum class Parameter
    {
        melodic,
        freeze,
        decay,
        width,
        mix
    };

    FlowTransformer();

    void prepare (double sampleRate, int maxBlockSize) override;
    void process (const ProcessContext&, EngineOutput&) override;
    void reset() override;

    int getLatencySamples() const override { return flow::frameSize; }
    double getTailLengthSeconds() const override { return longestHoldSeconds; }

    float getSampleRate() const noexcept { return sampleRate; }

    /** What is held, as amplitudes, while a visualiser is there. */
    PublishedSpectrum heldSpectrum { flow::numBins };

private:
    static constexpr float shortestHoldSeconds = 0.02f, longestHoldSeconds = 30.0f;

    float decayCoefficient() const noexcept;
    void changeSpectra() noexcept;
    void holdPeaks (float decay) noexcept;
    void synthesise (bool withoutPartials) noexcept;

    SharedValue<float> sampleRate { 44100.0f };
    WetDryFrame frame { flow::order };
    FlowPartials partials;
    flow::PhaseDice dice;
    flow::StereoMagnitudes live {}, held {}, phases {};
    flow::Magnitudes work {};
    FreezeLatch latch;
};

} // namespace halcyne
