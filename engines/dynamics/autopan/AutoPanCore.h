// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/Glide.h"
#include "dsp/LfoRestart.h"
#include "dsp/SharedValue.h"
#include "engines/dynamics/PanLaw.h"

namespace halcyne
{

/** Sways the balance with a sine. Without any depth it stands still and doesn't take the 3 dB of the centre either. */
class AutoPanCore
{
public:
    void prepare (double newSampleRate) noexcept;
    void reset() noexcept;
    void restartLfo() noexcept { restart.begin (phase, sampleRate); }

    /** The rate is in Hz and the depth 0..1. */
    void process (float rate, float newDepth, float* left, float* right, int numSamples) noexcept;

    /** For the visualiser, 0..1. */
    float getPhase() const noexcept { return shownPhase; }

    /** The pan, -1..1, at a phase. */
    static float panAt (float phase, float depth) noexcept { return depth * std::sin (juce::MathConstants<float>::twoPi * phase); }

private:
    void startRun (float rate, float newDepth) noexcept;

    double sampleRate = 48000.0;
    double phase = 0.0; // the steps of the slowest rates are too fine for a float
    LfoRestart restart;
    ControlClock clock;
    Glide depth, presence;
    RampOf<StereoSample> gains;
    SharedValue<float> shownPhase;
};

} // namespace halcyne
