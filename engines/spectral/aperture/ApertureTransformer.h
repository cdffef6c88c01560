// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/SharedValue.h"
#include "dsp/SignalRing.h"
#include "dsp/SpectralFrame.h"
#include "engines/spectral/aperture/ApertureBand.h"
#include "plugin/transformer/CatalogueTransformer.h"

namespace halcyne
{

/** Aperture: lets one band through and silences the rest, or the other way round. */
class ApertureTransformer final : public CatalogueTransformer
{
public:
    static constexpr auto typeId = "aperture";

    /** In the order of the descriptors. */
    enum class Parameter
    {
        low,
        high,
        slope,
        tilt,
        invert,
        sweep
    };

    ApertureTransformer();

    void prepare (double sampleRate, int maxBlockSize) override;
    void process (const ProcessContext&, EngineOutput&) override;
    void reset() override { frame.reset(); }

    int getLatencySamples() const override { return ApertureBand::frameSize; }
    double getTailLengthSeconds() const override { return 0.05; }

    /** As the parameters ask for it, with the sweep. For any thread. */
    ApertureBand getBand() const noexcept;

    /** The output, while a visualiser is there. */
    SignalRing displayRing;

private:
    float getSweptEdge (Parameter) const noexcept;
    void applyBand() noexcept;

    SpectralFrame frame { ApertureBand::order, 2, 2 };
    SharedValue<float> sampleRate { 44100.0f };
    std::optional<ApertureBand> bandOfGains;
    ApertureBand::Gains gains {};
};

} // namespace halcyne
