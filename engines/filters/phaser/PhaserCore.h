// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/DCBlocker.h"
#include "dsp/Glide.h"
#include "dsp/LfoRestart.h"
#include "dsp/SharedValue.h"

#include <juce_core/juce_core.h>

#include <array>

namespace halcyne
{

/** A stereo phaser: two banks of all-pass sections, swept by an LFO with the inertia of a light-dependent resistor and
    fed back through a soft clip. */
class PhaserCore
{
public:
    static constexpr int maxSections = 6;

    struct Settings
    {
        float rate = 0.5f;     // Hz
        float depth = 0.5f;    // 0..1
        float feedback = 0.3f; // -1..1
        float spread = 0.5f;   // 0..1, of the notches within a bank
        float stereo = 0.5f;   // 0..1, of the notches between the channels
    };

    void prepare (double newSampleRate) noexcept;
    void reset() noexcept;
    void restartLfo() noexcept { restart.begin (phase, sampleRate); }

    struct Structure
    {
        int numSections = 4; // an even number; each does the work of two stages

        bool operator== (const Structure&) const = default;
    };

    Structure getStructure() const noexcept { return { numSections }; }

    /** This clicks; see SwitchFade. Set the other settings afterwards. */
    void setStructure (const Structure& structure) noexcept { numSections = structure.numSections; }

    /** Values outside the phaser's range count as the nearest one inside. */
    void setSettings (const Settings&) noexcept;

    /** Processes both channels in place. Until the phaser is prepared it leaves them alone. */
    void process (float* left, float* right, int numSamples) noexcept;

    /** Where the notches of the left channel are, in Hz; 0 for a section not in use. For any thread, like the phase. */
    float getNotch (int section) const noexcept { return notches[(size_t) section]; }

    /** Where the LFO is in its cycle, 0..1. */
    float getPhase() const noexcept { return phase; }

private:
    /** Two equal first-order all-passes in one. */
    class Section
    {
    public:
        /** The frequencies are shares of the sample rate. */
        void aim (float left, float right, float glideShare) noexcept;
        StereoSample process (StereoSample input) noexcept;

    private:
        StereoSample coefficient; // of each of the two
        RampOf<StereoSample> a1, a2;
        StereoSample x1, x2, y1, y2;
    };

    void moveLfo() noexcept;
    void aimSections() noexcept;
    StereoSample processSample (StereoSample input) noexcept;

    float sampleRate = 48000.0f;
    bool isPrepared = false;
    ControlClock clock;
    Settings settings;
    float riseShare = 0.0f, fallShare = 0.0f, glideShare = 0.0f; // of the way in one run

    juce::Random jitter;
    SharedValue<float> phase;
    LfoRestart restart;
    std::array<float, 2> light { 0.5f, 0.5f }; // on each bank's resistor, 0..1

    std::array<Section, maxSections> sections;
    std::array<float, maxSections> places {}; // of the notches beside the middle of their bank, as a ratio
    int numSections = 4;
    std::array<SharedValue<float>, maxSections> notches;

    StereoSample fedBack;
    RampedGlide loopGain;
    DCBlocker dcBlocker;
};

} // namespace halcyne
