// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/SharedValue.h"
#include "dsp/SignalRing.h"
#include "dsp/SpectralFrame.h"
#include "engines/spectral/shared/BinValues.h"
#include "plugin/transformer/CatalogueTransformer.h"

namespace halcyne
{

/** An engine that makes one spectrum of two: that of the carrier, the layer's own signal, and that of the modifier.

    Both are folded to mono. The carrier's side signal goes through the same frames, so it stays in time with the result,
    and so does the gain that each frame gives it.
*/
class TwoInputTransformer : public CatalogueTransformer
{
public:
    void prepare (double sampleRate, int maxBlockSize) override;
    void process (const ProcessContext&, EngineOutput&) override;
    void reset() override;

    int getLatencySamples() const override { return frame.getSize(); }
    double getTailLengthSeconds() const override { return getLatencySamples() / getSampleRate(); }

    double getSampleRate() const noexcept { return sampleRate; }

    /** What goes in and comes out, as mono, while a visualiser is there. */
    SignalRing carrierTap, modifierTap, outputTap;

protected:
    static constexpr int usualOrder = 12;
    static constexpr float mostSmoothing = 0.999f; // with SMOOTH all the way up, spectra still move

    TwoInputTransformer (juce::StringRef typeId, std::vector<ParameterDescriptor>, int order = usualOrder);

    struct Spectra
    {
        std::span<Bin> carrier;  // becomes the output
        std::span<Bin> modifier; // silent without one
        bool hasModifier;
    };

    /** Makes the output's spectrum of one frame, and returns the gain of the side signal. */
    virtual float combine (const Spectra&) noexcept = 0;

    /** Clears what combine() keeps from frame to frame. */
    virtual void forget() noexcept = 0;

    virtual float getModifierGain() const noexcept { return 1.0f; }

    /** May change a piece of the mono modifier before it is analysed. */
    virtual void fadeModifier (float*, int /*startInBlock*/, int /*length*/) const noexcept {}

    /** What process() does, for a part of the block. */
    void processRange (const ProcessContext&, EngineOutput&, int start, int length) noexcept;

    float getBinWidth() const noexcept { return (float) getSampleRate() / (float) frame.getSize(); }
    float getFrameRate() const noexcept { return (float) getSampleRate() / (float) frame.getHop(); }

    SpectralFrame frame;

private:
    static constexpr int pieceLength = 256;

    void processPiece (const ProcessContext&, EngineOutput&, int start, int length) noexcept;
    void changeSpectra (bool hasModifier) noexcept;

    SharedValue<double> sampleRate { 44100.0 };
};

} // namespace halcyne
