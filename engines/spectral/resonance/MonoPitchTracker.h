// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/RealFft.h"

#include <array>

namespace halcyne
{

/** Finds the one pitch of a signal, from 30 Hz to 1200 Hz, by de Cheveigné and Kawahara's YIN at half the sample rate. */
class MonoPitchTracker
{
public:
    void prepare (double newSampleRate) noexcept { halfRate = 0.5f * (float) newSampleRate; }
    void reset() noexcept;

    void push (const float* left, const float* right, int numSamples) noexcept;

    /** In Hz: 0 in silence, and the last pitch while none is certain. Looks anew at most once in 512 samples. */
    float detectPitch() noexcept;

    /** 1 for a signal that repeats exactly, 0 while its pitch changes. */
    float getConfidence() const noexcept { return confidence; }

private:
    static constexpr int order = 11;
    static constexpr size_t length = 1 << order, historyLength = 2 * length, longestLag = length / 2 - 1;
    using Signal = std::array<float, length>;

    bool readHistory (Signal&) const noexcept;
    void findDifferences (const Signal&, size_t maxLag) noexcept;
    size_t chooseLag (size_t minLag, size_t maxLag) const noexcept;
    void accept (float pitch) noexcept;

    float halfRate = 22050.0f;
    std::array<float, historyLength> history {};
    size_t position = 0;
    int samplesUntilDue = 0;

    RealFft fft { order };
    std::array<float, longestLag + 1> differences {}; // over their own mean up to each lag

    std::array<float, 3> lastPitches {};
    size_t numPitches = 0;
    float heldPitch = 0.0f, confidence = 0.0f;
};

} // namespace halcyne
