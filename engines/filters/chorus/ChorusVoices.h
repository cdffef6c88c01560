// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/LfoRestart.h"
#include "dsp/runs/RunReading.h"
#include "dsp/StateVariableFilter.h"

#include <array>
#include <span>

namespace halcyne
{

/** Two to four voices that read one stereo delay line at moving places.

    Each is darkened and softly saturated, as by a bucket-brigade chip, and has its place between left and right. The
    wide amount, 0..1, squares the movement and lets each side hear the other's mirrored.
*/
class ChorusVoices
{
public:
    static constexpr int maxVoices = 4;

    struct Settings
    {
        float rate, depth, width, tone, wide; // Hz, and 0..1 each
        int numVoices;
    };

    void prepare (double newSampleRate);
    void reset() noexcept;
    void restartLfo() noexcept { restart.begin (phase, sampleRate); }

    /** Call at the start of each run of the control clock. Another number of voices comes at the silent middle of a
        short fade. */
    void startRun (const Settings&) noexcept;

    /** Replaces a part of a run by what the voices make of it. */
    void process (std::span<StereoSample>) noexcept;

    int getNumVoices() const noexcept { return numVoices; }

    /** Where in its cycle a voice's LFO is, 0..1. */
    float getPhase (int voice, float wide) const noexcept;

private:
    struct Voice
    {
        Ramp delay;
        float lastDelay = 0.0f;     // of this run
        RampOf<StereoSample> gains; // of the place between left and right
    };

    void changeNumVoices (int wanted) noexcept;
    void placeVoices (float width) noexcept;
    void aimTone (float tone) noexcept;
    void sumVoices (float wide) noexcept;

    float sampleRate = 48000.0f;
    LongStereoDelayLine line;
    std::array<Voice, maxVoices> voices;
    float phase = 0.0f;
    LfoRestart restart;

    int numVoices = 3, nextNumVoices = 3;
    float change = 1.0f; // how far the fade to another number of voices is

    float lastTone = -1.0f;
    StateVariableCoefficients toneCoefficients;
    StateVariableFilter<StereoSample> toneFilter; // before the line, it serves all voices

    float lastWidth = -1.0f;
    std::array<StereoSample, maxVoices> places; // with the level of one voice in all

    Ramp crossed; // how much of each side comes from the other

    WideRun sum {}; // of the voices in this run: no delay is so short that it reaches into it
    size_t numDone = 0;
};

} // namespace halcyne
