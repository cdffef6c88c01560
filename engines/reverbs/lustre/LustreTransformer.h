// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/SharedValue.h"
#include "dsp/SignalRing.h"
#include "engines/reverbs/lustre/LustreCore.h"
#include "engines/shared/CoreTransformer.h"

namespace halcyne
{

/** The plate reverb, shown as Dazevo. */
class LustreTransformer final : public CoreTransformer<LustreCore>
{
public:
    static constexpr auto typeId = "lustre";
    // Bounds both shimmer voices, two octaves down and two up; the descriptors take their range
    // from here.
    static constexpr int widestShift = 24; // semitones

    /** In the order of the descriptors. */
    enum class Parameter
    {
        preDelay,
        size,
        decay,
        damp,
        width,
        highPass,
        lowPass,
        density,
        modDepth,
        modRate,
        boost,
        shimmer,
        shimmerMode,
        shift1,
        shift2,
        sync,
        // Only consulted while sync is on and the host gives a tempo above zero; otherwise
        // preDelay counts.
        division,
        drift,
        bloom,
        wander,
        freeze
    };

    LustreTransformer();

    void prepare (double newSampleRate, int maxBlockSize) override;
    void process (const ProcessContext&, EngineOutput&) override;
    // A fixed length, whatever the decay is set to.
    double getTailLengthSeconds() const override { return 15.0; }

    /** For any thread. */
    const SignalRing& getScope() const noexcept { return scope; }
    double getSampleRate() const noexcept { return sampleRate; }

private:
    LustreCore::Settings getSettings (double hostTempo) const noexcept;

    // Filled by process while the engine is watched, and read by the display.
    SignalRing scope;
    // Starts at a plausible rate, because the display divides by it and may ask before prepare has
    // been called.
    SharedValue<double> sampleRate { 44100.0 };
};

} // namespace halcyne
