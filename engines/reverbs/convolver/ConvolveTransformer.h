// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "engines/reverbs/convolver/ConvolveCore.h"
#include "engines/reverbs/convolver/KeptResponse.h"
#include "plugin/services/DeferredWork.h"
#include "plugin/transformer/BounceFollower.h"
#include "plugin/transformer/CatalogueTransformer.h"

namespace halcyne
{

/** The reverb that plays an impulse response from a file, as its knobs reshape it.

    Whoever loads, restores or prepares builds the convolver before returning, so that an offline render never starts
    without it. After a knob has moved, a timer does, once all have been at rest for a moment; in a bounce that
    moment is counted in samples.
*/
class ConvolveTransformer final : public CatalogueTransformer, public BounceFollower
{
public:
    static constexpr auto typeId = "convolve";

    /** In the order of the descriptors. */
    enum class Parameter
    {
        size,
        stretch,
        decay,
        offset,
        pre,
        tilt,
        warp,
        feedback,
        reverse,
        seed,
        depth
    };

    ConvolveTransformer();

    void prepare (double sampleRate, int maxBlockSize) override;
    void process (const ProcessContext&, EngineOutput&) override;
    void reset() override;
    void catchUp (int numSamples) override;

    int getLatencySamples() const override { return core.getLatency(); }
    double getTailLengthSeconds() const override;

    juce::var getCustomState() const override;
    void setCustomState (const juce::var&) override;
    void writeDiagnostics (juce::StringArray&) const override;

    /** Plays the file unshaped. False, and no change, when it can't be loaded. */
    bool loadImpulseResponse (const juce::File&);

    /** Writes the response as the knobs shape it. */
    bool saveImpulseResponse (const juce::File&);

    /** Never nullptr. Not on the audio thread. */
    std::shared_ptr<const KeptResponse> getResponse() const;

    const ConvolveCore& getCore() const noexcept { return core; }

private:
    static constexpr size_t numShapingSlots = (size_t) Parameter::reverse + 1;
    using ShapingValues = std::array<float, numShapingSlots>;

    void parameterChanged (int index) noexcept override;
    void doDeferredWork();
    void rebuildIfReshaped();
    ShapingValues readValues() const noexcept;
    static Shaping shapingOf (const ShapingValues&) noexcept;

    /** Shapes the response, offers it to the audio thread and keeps it. False, and no change, when memory is short. */
    bool build (KeptResponse, const ShapingValues&);
    void keep (KeptResponse);

    const ShapingValues neutralValues = readValues();
    ConvolveCore core;

    juce::CriticalSection buildLock; // hosts prepare and restore on threads of their own
    double dawSampleRate = 44100.0;
    int dawBlockSize = 512;
    ShapingValues builtValues {};

    juce::SpinLock keptLock;
    std::shared_ptr<const KeptResponse> kept = std::make_shared<KeptResponse>();

    std::array<SharedValue<float>, numShapingSlots> noticedValues;
    std::atomic<bool> knobHasMoved { false };
    SharedValue<int> ticksToRebuild;
    SharedValue<juce::int64> samplesAtRest; // counted only in a bounce
    bool isAtStart = true;                  // no run of a bounce has come since the reset

    DeferredWork timer;
    DeferredWork::Routine routine { timer, [this] { doDeferredWork(); } };
};

} // namespace halcyne
