// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/SharedHistory.h"
#include "dsp/SharedValue.h"
#include "engines/dynamics/exciter/ExciterSections.h"
#include "engines/dynamics/exciter/LoudnessMatch.h"

namespace halcyne
{

/** What the exciter's sections are doing at the moment: frequencies in Hz, levels in dB, the rest as factors. */
struct ExciterMeterValues
{
    using Number = SharedValue<float>;

    Number highTune { 3000.0f }, airFrequency { 9000.0f }, highLevel {}, harmonicMix {}, adaptiveHighGain {}, airGain {};
    Number sibilanceFactor { 1.0f };
    Number lowTune { 80.0f }, lowGain {}, lowShape { 0.5f };
    Number clarityDecibels {}, demudDecibels {}, autoGainDecibels {};
};

/** Adds three sections to the dry signal, takes mud away from it, and can keep the sum as loud as it was. */
class ExciterCore
{
public:
    static constexpr float mudFrequency = 400.0f;

    struct Display
    {
        using Channels = std::array<SharedHistory<8192>, 2>;

        ExciterMeterValues meters;
        Channels dry, wet; // wet is dry and added, before any gain
        SharedValue<float> sampleRate { 44100.0f };
    };

    void prepare (double sampleRate);
    void reset() noexcept;
    void process (const ExciterSettings&, float* left, float* right, int numSamples) noexcept;

    int getLatencySamples() const noexcept { return latency; }
    const Display& getDisplay() const noexcept { return display; }

private:
    void startRun (const ExciterSettings&) noexcept;
    void render (const ExciterSettings&, float* left, float* right, size_t length) noexcept;
    void publishMeters() noexcept;

    int latency = 0;
    ControlClock clock;
    RunHistory dryLine;
    ExciterHighSection high;
    ExciterLowSection low;
    ExciterClaritySection clarity;
    RunFilter mudBand;
    LoudnessMatch loudness;
    RampedGlide mudCut, dryShare;
    Glide outputDecibels;
    Ramp outputGain;
    Display display;
};

} // namespace halcyne
