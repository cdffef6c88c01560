// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/Xorshift.h"

#include <juce_core/juce_core.h>

#include <algorithm>
#include <array>
#include <cmath>

namespace halcyne
{

inline constexpr int numSynthVoices = 32;
inline constexpr int numSynthOscillators = 3;
inline constexpr unsigned allOscillators = 0b111; // one bit each
inline constexpr int numSynthFilters = 2;
inline constexpr int numSynthEnvelopes = 4;
inline constexpr int numSynthLfos = 4;
inline constexpr int numPartialBands = 8;
inline constexpr int filterEnvelope = 0, amplitudeEnvelope = 1; // then envelopes 3 and 4

template <typename Value>
using PerOscillator = std::array<Value, numSynthOscillators>;

constexpr bool isSynthOscillator (int index) noexcept { return index >= 0 && index < numSynthOscillators; }

enum class OscMode
{
    wavetable,
    granular,
    partials,
    modal
};

//==============================================================================
/** The voices look at their controls once in a tick. Ticks follow the synthesiser's own count of samples, whatever the
    host's blocks are; a note's start begins one early. */
struct SynthTick
{
    static constexpr int length = 64;

    int elapsed = 0;      // samples since the last one
    bool isFirst = false; // of a note: there is nothing to glide from
};

/** What is rendered in one go: a stretch that lies within one tick. */
struct TickSpan
{
    int start = 0, length = 0;
};

using TickSamples = std::array<float, SynthTick::length>;

/** A straight line across one tick. */
struct TickRamp
{
    void aim (float target, SynthTick tick, bool jumps = false) noexcept
    {
        from = tick.isFirst || jumps ? target : (tick.elapsed >= SynthTick::length ? to : at (tick.elapsed));
        to = target;
    }

    float step() const noexcept { return (to - from) * (1.0f / SynthTick::length); }
    float at (int sample) const noexcept { return from + step() * (float) sample; }
    bool isAboveZero() const noexcept { return from > 0.0f || to > 0.0f; }
    bool operator== (const TickRamp&) const = default;

    float from = 0.0f, to = 0.0f;
};

inline void addWithRamp (float* sum, const float* samples, const TickRamp& gain, TickSpan span) noexcept
{
    const float from = gain.from, step = gain.step();

    if (step == 0.0f)
    {
        for (int i = 0; i < span.length; ++i)
            sum[i] += samples[i] * from;

        return;
    }

    for (int i = 0; i < span.length; ++i)
        sum[i] += samples[i] * (from + step * (float) (span.start + i));
}

/** The beat line that synced things follow: the song's while it plays, else one that begins with the first key. */
struct GridPlace
{
    /** How many lines of a grid have been passed. Rounding never moves a line that lies on a sample. */
    double linesAt (int sample, double periodBeats) const noexcept { return (beat + sample * beatsPerSample + tolerance) / periodBeats; }
    double indexAt (int sample, double periodBeats) const noexcept { return std::floor (linesAt (sample, periodBeats)); }

    /** The first sample after this one that has passed another line, or the limit if that comes first. */
    int findNextLine (double periodBeats, int limit) const noexcept
    {
        const double distance = (indexAt (0, periodBeats) + 1.0) * periodBeats - tolerance - beat;
        return (int) std::min (std::max (std::ceil (distance / beatsPerSample), 1.0), (double) limit);
    }

    static constexpr double tolerance = 1.0e-9;

    double beat = 0.0, beatsPerSample = 0.0;
    juce::uint32 version = 0; // goes up when the line begins anew
};

//==============================================================================
/** The parts of a sample that are left out at its start and at its end. */
struct SampleTrim
{
    /** Leaves at least 2 % between them. */
    static SampleTrim limited (float offset, float inset) noexcept
    {
        offset = std::clamp (offset, 0.0f, 1.0f);
        inset = std::clamp (inset, 0.0f, 1.0f);
        const float excess = std::max (0.0f, 0.5f * (offset + inset - 0.98f));
        return { std::max (0.0f, offset - excess), std::max (0.0f, inset - excess) };
    }

    /** What remains of two or more frames: two at least. */
    juce::Range<int> framesOf (int numFrames) const noexcept
    {
        const double last = numFrames - 1;
        const int first = std::clamp ((int) std::lround (last * offset), 0, numFrames - 2);
        return { first, std::clamp ((int) std::lround (last * (1.0 - inset)), first + 1, numFrames - 1) + 1 };
    }

    bool operator== (const SampleTrim&) const = default;

    float offset = 0.0f, inset = 0.0f;
};

/** Small formulas that the synthesiser's units share. */
namespace synthMath
{
inline constexpr float pi = juce::MathConstants<float>::pi, twoPi = juce::MathConstants<float>::twoPi;
inline constexpr float middleC = 261.6256f;

inline float clamp01 (float x) noexcept { return std::min (std::max (x, 0.0f), 1.0f); }
inline float mix (float from, float to, float share) noexcept { return from + (to - from) * share; }

/** What std::floor leaves, without the call that it is on plain x86-64. For phases, which stay small. */
inline double fractionOf (double x) noexcept
{
    const double rest = x - (double) (int) x;
    return rest < 0.0 ? std::min (rest + 1.0, 1.0 - 0x1.0p-53) : rest;
}

/** sin (2 pi x) for -1/2 <= x <= 1/2, within 0.00002: a least-squares fit with its zeros in the right places. */
template <typename Value>
forcedinline Value sineOfCycles (Value x) noexcept
{
    const Value x2 = x * x;
    return x * (x2 - 0.25f) * (((x2 * 32.879438f - 66.319292f) * x2 + 64.799154f) * x2 - 25.132286f);
}

/** Half a cosine that rises from 0 to 1 while x does. */
forcedinline float raisedCosine (float x) noexcept
{
    const float sine = sineOfCycles (0.25f * x);
    return sine * sine;
}
} // namespace synthMath

} // namespace halcyne
