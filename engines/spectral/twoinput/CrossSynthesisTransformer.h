// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/CeilingLimiter.h"
#include "engines/spectral/shared/FrameSizeFade.h"
#include "engines/spectral/shared/FreezeLatch.h"
#include "engines/spectral/twoinput/TwoInputTransformer.h"

namespace halcyne
{

/** Cross-synthesis: four ways to take magnitudes and phases from two spectra, in frames of a size to choose. */
class CrossSynthesisTransformer final : public TwoInputTransformer
{
public:
    static constexpr auto typeId = "crosssynthesis";

    /** In the order of the descriptors. */
    enum class Parameter
    {
        mode,
        morph,
        tilt,
        formant,
        freeze,
        density,
        modifierGain,
        fftSize
    };

    enum class Mode
    {
        morph,
        swap,
        inverseSwap,
        multiply
    };

    CrossSynthesisTransformer();

    void prepare (double sampleRate, int maxBlockSize) override;
    void process (const ProcessContext&, EngineOutput&) override;
    void reset() override;

    int getLatencySamples() const override { return (1 << getWantedOrder()) + limiter.getDelay(); }

private:
    float combine (const Spectra&) noexcept override;
    void forget() noexcept override;
    float getModifierGain() const noexcept override { return parameters.getShare (Parameter::modifierGain); }
    void fadeModifier (float* samples, int start, int length) const noexcept override { sizeFade.fadeWithInput (samples, start, length); }

    int getWantedOrder() const noexcept;
    std::span<float> binsOf (BinValues& values) const noexcept { return { values.data(), (size_t) frame.getNumBins() }; }

    // Each of these leaves the output's magnitudes in result; the last two also turn the carrier's phases.
    void morphEnvelopes (const Spectra&) noexcept;
    void swapMagnitudes (const Spectra&) noexcept;
    void swapPhases (const Spectra&) noexcept;
    void multiply (const Spectra&) noexcept;

    void extractEnvelope (BinValues& magnitudes, BinValues& envelope) noexcept;
    void follow (BinValues& held, BinValues& live) noexcept;
    void shiftFormants (BinValues& held, BinValues& shifted) const noexcept;
    void holdAndShiftModifier (bool hasModifier, BinValues& shifted) noexcept;
    void blendPhases (const Spectra&, const BinValues& modifierShares) noexcept;
    void applyTilt() noexcept;

    BinValues carrier {}, modifier {}, result {}; // magnitudes of this frame
    BinValues heldEnvelope {}, heldModifier {}, heldCarrier {}, smoothed {};
    FreezeLatch latch;
    float productGain = 1.0f;

    FrameSizeFade sizeFade;
    CeilingLimiter limiter;
};

} // namespace halcyne
