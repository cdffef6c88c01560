// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "engines/dynamics/bitfold/BitfoldStages.h"
#include "engines/dynamics/ToneFilter.h"

namespace halcyne
{

/** The Bitfold up to its limiter: the stage of its mode, and the tone filter. */
class BitfoldShaper
{
public:
    enum class Mode
    {
        fold,
        crush,
        reduce
    };

    /** All 0..1. What the first three mean depends on the mode. */
    struct Settings
    {
        int getNumStages() const noexcept { return 1 + (int) std::lround ((BitfoldFolder::maxStages - 1) * shape); }
        int getShapingOrder() const noexcept { return (int) std::lround (2.0f * extra); }

        Mode mode = Mode::fold;
        float amount = 0.0f; // drive, fewer bits, rate
        float shape = 0.0f;  // stages, dither, smoothing
        float extra = 0.0f;  // symmetry, noise shaping, jitter
        float tone = 1.0f;
    };

    /** What can't glide; see SwitchFade. */
    struct Structure
    {
        static Structure of (const Settings&) noexcept;
        bool operator== (const Structure&) const = default;

        Mode mode = Mode::fold;
        int numStages = 1;
        bool keepsEverySample = false, hasJitter = false;
    };

    void prepare (double newSampleRate) noexcept;
    void reset() noexcept;

    const Structure& getStructure() const noexcept { return structure; }
    void setStructure (const Structure&) noexcept;
    void setSettings (const Settings&) noexcept;

    void process (float* left, float* right, int numSamples) noexcept;

private:
    struct Channel
    {
        BitfoldFolder folder;
        DCBlockerOf<float> foldOffsetBlocker;
        BitfoldCrusher crusher;
        BitfoldRateReducer reducer;
    };

    void startRun() noexcept;
    void settleFold() noexcept;
    StereoSample processSample (StereoSample) noexcept;

    float sampleRate = 48000.0f;
    Structure structure;
    Settings settings;
    int shapingOrder = 0;

    ControlClock clock;
    bool isStarting = true;
    RampedGlide amount, shape, extra;
    Ramp crushStep, clockSpeed;

    std::array<Channel, 2> channels;
    TwisterRandom ditherRandom, jitterRandom;
    ToneFilter<StereoSample> toneFilter;
};

} // namespace halcyne
