// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/Biquad.h"
#include "dsp/SharedHistory.h"
#include "engines/dynamics/neural/NeuralModelSlot.h"
#include "engines/dynamics/tape/JilesAthertonRK4.h"
#include "engines/dynamics/tape/TapeTransport.h"
#include "engines/dynamics/ToneFilter.h"

namespace halcyne
{

/** A tape machine: saturation, the loss of highs at its speed, the head's bump in the bass, wow and flutter, hiss.

    It saturates by a neural model where one is wanted and loaded, otherwise by hysteresis, and not at all while drive,
    saturation and bias are all down.
*/
class TapeSimCore
{
public:
    /** All 0..1. */
    struct Settings
    {
        float drive = 0.0f, saturation = 0.0f, bias = 0.0f, speed = 0.0f, wow = 0.0f, flutter = 0.0f, bump = 0.0f, noise = 0.0f;
        bool isNeural = false;
        bool isWatched = false;
    };

    /** Points of the saturation's curve: magnetisation over field, or output over input. */
    struct Display
    {
        SharedHistory<2048> x, y;
    };

    void prepare (double newSampleRate);
    void reset() noexcept;
    void process (const Settings&, float* left, float* right, int numSamples) noexcept;

    int getLatencySamples() const noexcept { return transport.getLatencySamples(); }
    const Display& getDisplay() const noexcept { return display; }

    NeuralModelSlot modelSlot;

private:
    void processChunk (const Settings&, float* left, float* right, int numSamples) noexcept;
    void runModel (const Settings&, const float* left, const float* right, int numSamples) noexcept;
    void startRun (const Settings&) noexcept;
    StereoSample saturate (StereoSample input, size_t place) noexcept;
    StereoSample magnetise (StereoSample input) noexcept;
    StereoSample addHiss (StereoSample) noexcept;
    void showPoint (StereoSample input, StereoSample output, size_t place) noexcept;

    double sampleRate = 48000.0;
    ControlClock clock;

    Glide modelGain;
    NeuralModelSlot::Chunk modelSound {}, modelShares {};

    JilesAthertonRK4 hysteresis;
    RampedGlide drive, saturation, bias;
    LinearFade hysteresisShare;
    StereoSample previousInput { 0.0f }, decimated { 0.0f };

    ToneFilter<StereoSample> speedLowPass;
    Biquad<PreciseStereoSample> headBump;
    Glide speed, bump;
    std::pair<float, float> bumpTuning; // the speed and the bump that it was made for
    TapeTransport transport;

    RampedGlide hissLevel;
    StereoSample hiss { 0.0f }, hissEnvelope { 0.0f };
    float envelopeShare = 0.0f;
    TwisterRandom hissRandom;

    Display display;
    unsigned int numSamplesShown = 0;
};

} // namespace halcyne
