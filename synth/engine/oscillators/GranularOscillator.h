// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/DCBlocker.h"
#include "synth/engine/material/GrainSample.h"
#include "synth/engine/SynthDisplay.h"

#include <optional>
#include <random>
#include <span>

namespace halcyne
{

struct GrainSettings
{
    enum class Direction
    {
        forward,
        reverse,
        random
    };

    static GrainSettings read (const ControlValues&, const SynthParameters::Grains&) noexcept;

    int count = 8; // that overlap, or that fire on each beat
    float sizeMs = 131.0f;
    float spread = 0.2f, jitter = 0.0f, pitchRandom = 0.0f, pano = 0.0f; // 0..1
    float attack = 0.0f, release = 0.0f;                                 // shares of a grain, 1 at most together
    bool octaves = false, fifths = false;
    unsigned scaleMask = 0; // pitch classes above the note
    Direction direction = Direction::forward;
    bool sync = false;
    double syncBeats = 1.0;
    bool pitchShift = false; // the grains keep the sample's pitch, for a shifter behind them
};

/** Granular mode: windowed grains of a sample, started by a clock that locks to the note's cycles, or in bursts on the beat. */
class GranularOscillator
{
public:
    void prepare (double sampleRate, juce::uint32 seed) noexcept;

    /** Drops every grain. */
    void reset() noexcept;

    /** The clock starts again with the next sample. A burst fires there only for a note that is on the grid. */
    void restartClock (bool isOnGrid, const GridPlace&) noexcept;

    /** The sample must live until it is replaced, or the engine is no longer rendered. Set the trim after it. */
    void setSource (const GrainSample*) noexcept;
    void setTrim (SampleTrim) noexcept;
    void setSettings (const GrainSettings&) noexcept;

    /** The position is a share of the trimmed sample, the frequency the note's. */
    void renderGrains (float* left, float* right, TickSpan, const TickRamp& position, double frequency, const GridPlace&) noexcept;

    /** What a shifter must do to bring the sample to this frequency. */
    float getShiftRatio (double frequency) const noexcept { return (float) std::clamp (frequency / getRoot(), 0.25, 4.0); }

    int getNumGrains() const noexcept { return numGrains; }

    /** Writes as many of the sounding grains as there is room for, and returns how many sound. */
    int collectDisplay (std::span<SynthGrainRecord>, double frequency) const noexcept;

private:
    static constexpr int maxGrains = 128, maxSegments = 16;

    struct Grain
    {
        double start, increment; // in frames of the whole sample
        int age, length, delay;
        float width, gain;
        int numSegments;
        std::array<float, maxSegments> segments; // gains along its way that even out its level
    };

    /** One output sample as the four terms of its interpolation: they are added up once, for all grains. */
    struct Neighbours
    {
        juce::dsp::SIMDRegister<float> left, right;
    };

    struct Window
    {
        void fill (float* gains, int age, int count, float level) const noexcept;

        float length, attack, release;
    };

    double getRoot() const noexcept
    {
        return source != nullptr && source->rootFrequency > 0.0 ? source->rootFrequency : synthMath::middleC;
    }
    double getRateRatio() const noexcept { return source->sampleRate / outputRate; }
    int getSizeSamples() const noexcept { return std::max (1, (int) std::lround (settings.sizeMs * 0.001 * outputRate)); }
    Window getWindow (const Grain&) const noexcept;
    double random (double low, double high) noexcept;

    /** Runs the clock up to the next sample at which grains start; the end or more if there is none before it. */
    int findDueSample (int from, int end, const GridPlace&) noexcept;
    void spawnFreeGrain (double centre, double rate, double frequency) noexcept;
    void spawnBurst (double centre, double rate) noexcept;
    Grain* spawnGrain (double centre, double rate, int length, bool avoidsQuietStart) noexcept;
    double drawStart (double centre) noexcept;
    double drawRate (double noteRate) noexcept;
    double skipQuietStart (double start, double speed, int length) const noexcept;
    double findZeroCrossing (double start) const noexcept;
    void shapeSegments (Grain&, double frequency) const noexcept;

    void play (float* left, float* right, int numSamples) noexcept;
    void play (Grain&, Neighbours* sums, int numSamples) const noexcept;

    double outputRate = 44100.0;
    const GrainSample* source = nullptr;
    GrainSettings settings;
    juce::Range<int> region;
    std::optional<SampleTrim> measuredTrim;
    float regionRms = 0.0f;

    std::array<Grain, maxGrains> grains {}; // of which the first numGrains sound
    int numGrains = 0;

    double countdown = 0.0;
    bool hasStarted = false, skipsNextLine = true;
    std::optional<double> lastLine;
    juce::uint32 gridVersion = 0;

    std::mt19937 generator;
    DCBlocker blocker;
};

} // namespace halcyne
