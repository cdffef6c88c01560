// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/Allpass.h"
#include "dsp/OnePoleLowPass.h"
#include "dsp/SharedValue.h"
#include "engines/dynamics/LinearFade.h"
#include "engines/dynamics/MeterInterval.h"

namespace halcyne
{

/** Widens by adding a late, smeared copy of the mid or the side to the left and taking it from the right.

    In mono the two cancel, so nothing of the effect is left there. The copy's lows and highs have a width each.
*/
class StereoWidenerCore
{
public:
    struct Settings
    {
        float lowWidth = 0.0f, highWidth = 0.0f; // 0..1
        float crossover = 800.0f;                // Hz
        bool widensSide = false;
    };

    /** Of the output. */
    struct Display
    {
        SharedValue<float> leftRms, rightRms, correlation { 1.0f };
    };

    void prepare (double newSampleRate);
    void reset() noexcept;
    void process (const Settings&, float* left, float* right, int numSamples) noexcept;

    const Display& getDisplay() const noexcept { return display; }

private:
    /** A delay, a chain of all-passes and a gain. */
    class Band
    {
    public:
        void prepare (double delaySeconds, double sampleRate);
        void reset() noexcept;
        float process (float input) noexcept;

        LinearFade width;

    private:
        LongDelayLine line;
        std::array<Allpass, 4> allpasses;
        std::array<int, 4> allpassDelays {};
    };

    void tuneCrossover (float frequency) noexcept;
    float decorrelate (float left, float right) noexcept;
    void meter (float left, float right) noexcept;

    double sampleRate = 48000.0;
    ControlClock clock;
    Glide crossover;
    float tunedCrossover = 0.0f;
    std::array<OnePoleLowPass<float>, 4> lowPasses;
    Band low, high;
    LinearFade rightSign; // 1 makes the mid, -1 the side

    MeterInterval meterInterval;
    float leftEnergy = 0.0f, rightEnergy = 0.0f, sharedEnergy = 0.0f;
    Display display;
};

} // namespace halcyne
