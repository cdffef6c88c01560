// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <array>
#include <optional>

namespace halcyne
{

/** Listens to the finished output for how long it rings and how well new notes stand out of it, so that the notes that
    a synthesiser plays by itself can get shorter, softer and fewer where they would only make a wash. */
class ZidurazeEar
{
public:
    /** Each 0..1. */
    struct Advice
    {
        float shorten = 0.0f, soften = 0.0f, thinOut = 0.0f;
    };

    explicit ZidurazeEar (double sampleRate = 48000.0) noexcept
        : windowSeconds (windowLength / (sampleRate > 1000.0 ? sampleRate : 48000.0))
    {}

    void listen (const float* left, const float* right, int numSamples, bool aNoteHasBegun) noexcept;

    Advice getAdvice() const noexcept { return advice; }

    /** The time that the sound takes to fall by 40 dB. */
    double getDecaySeconds() const noexcept { return decayEstimate; }

private:
    static constexpr int windowLength = 256;
    static constexpr double floorLevel = -90.0, silentLevel = -70.0; // all levels are dB

    struct Onset
    {
        double startLevel, peakLevel = floorLevel;
        int numWindows = 0;
    };

    void endWindow (double level) noexcept;
    void followDecay (double level) noexcept;
    void followOnsets (double level) noexcept;
    void updateAdvice() noexcept;

    double windowSeconds;
    int numInWindow = 0;
    double sumOfSquares = 0.0;
    bool windowHasOnset = false;

    double previousLevel = floorLevel, smoothedLevel = floorLevel, peakHold = floorLevel;
    std::array<double, 4> levelHistory { floorLevel, floorLevel, floorLevel, floorLevel };
    size_t historyIndex = 0;

    int decayRun = 0; // windows
    double decayStartLevel = floorLevel, decayEstimate = 0.25;

    std::array<std::optional<Onset>, 4> onsets;
    double punch = 0.0;    // how much still sounds when a note begins
    double contrast = 1.0; // how many notes stand out by 6 dB
    Advice advice;
};

} // namespace halcyne
