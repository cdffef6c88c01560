// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "engines/spectral/twoinput/TwoInputTransformer.h"

namespace halcyne
{

/** Live convolve: the carrier's spectrum times the modifier's magnitudes, frame by frame, brought back to the carrier's
    loudness. */
class LiveConvolveTransformer final : public TwoInputTransformer
{
public:
    static constexpr auto typeId = "liveconvolve";

    /** In the order of the descriptors. */
    enum class Parameter
    {
        depth,
        tilt,
        smooth,
        side
    };

    LiveConvolveTransformer();

    void process (const ProcessContext&, EngineOutput&) override;
    void writeDiagnostics (juce::StringArray&) const override;

private:
    float combine (const Spectra&) noexcept override;
    void forget() noexcept override;

    void convolve (const Spectra&, float depth) noexcept;
    float correctLevel (float carrierRms, float outputRms) noexcept;

    BinValues smoothedModifier {};
    std::optional<float> levelCorrection; // none before the first frame that needs one
    int framesToFill = 0;                 // by a modifier that has just come back

    struct
    {
        SharedValue<float> carrierPeak, modifierPeak, outputPeak, carrierRms, convolvedRms, gainCorrection { 1.0f };
        SharedValue<bool> hasModifier;
        SharedValue<juce::int64> framesProcessed, samplesProcessed;
    } diagnostics;
};

} // namespace halcyne
