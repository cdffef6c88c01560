// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/SignalRing.h"
#include "engines/delays/pitch/PitchShifterCore.h"
#include "engines/shared/CoreTransformer.h"

namespace halcyne
{

/** The pitch shifter. */
class PitchShifterTransformer final : public CoreTransformer<PitchShifterCore>
{
public:
    static constexpr auto typeId = "pitchshifter";

    /** In the order of the descriptors. */
    enum class Parameter
    {
        shift,
        fine,
        scale,
        chords,
        // Its descriptor has the id "fftsize"; position links the two, not the name.
        quality,
        formant
    };

    PitchShifterTransformer();

    void prepare (double newSampleRate, int maxBlockSize) override;
    void process (const ProcessContext&, EngineOutput&) override;
    int getLatencySamples() const override;
    // The latency in seconds: 2048 samples at 44100 Hz give about 0.046.
    double getTailLengthSeconds() const override { return getLatencySamples() / sampleRate; }

    /** For any thread. */
    PitchShifterCore::Settings getSettings() const noexcept;
    // Filled only while the engine is watched, so it can hold old sound.
    const SignalRing& getLatestOutput() const noexcept { return latestOutput; }

private:
    // Starts above zero so that the tail length can be asked for before prepare.
    SharedValue<double> sampleRate { 44100.0 };
    SignalRing latestOutput;
};

} // namespace halcyne
