// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/Glide.h"
#include "dsp/runs/WideFloats.h"
#include "dsp/SoftClip.h"

namespace halcyne
{

inline constexpr size_t runLength = ControlClock::interval;

/** Both channels of one run of a ControlClock. What has no memory, or a longer one than that, is done to all of it at once. */
using WideRun = WideFloats<runLength>;

/** One channel of such a run, for what keeps its channels apart. */
using MonoRun = std::array<float, runLength>;

/** Of function (0), function (1) and so on: for what has to go sample by sample, as filters do. */
forcedinline WideRun makeRun (auto&& function) noexcept
{
    WideRun run;

    for (size_t i = 0; i < runLength; ++i)
        run.set (i, function (i));

    return run;
}

/** What a function makes of each StereoSample in turn. */
forcedinline WideRun transformed (const WideRun& run, auto&& function) noexcept
{
    return makeRun ([&] (size_t i) { return function (run.at (i)); });
}

forcedinline WideRun interleaved (const MonoRun& left, const MonoRun& right) noexcept
{
    WideRun run;

    for (size_t i = 0; i < runLength; ++i)
    {
        run.data()[2 * i] = left[i];
        run.data()[2 * i + 1] = right[i];
    }

    return run;
}

/** 0 is the left one. */
forcedinline MonoRun sideOf (const WideRun& run, size_t side) noexcept
{
    MonoRun samples;

    for (size_t i = 0; i < runLength; ++i)
        samples[i] = run.data()[2 * i + side];

    return samples;
}

/** 1 at the first sample, 2 at the second. */
forcedinline WideRun countedSamples() noexcept
{
    static constexpr std::array<float, 2 * runLength> counts {
        1, 1, 2, 2, 3, 3, 4, 4, 5, 5, 6, 6, 7, 7, 8, 8, 9, 9, 10, 10, 11, 11, 12, 12, 13, 13, 14, 14, 15, 15, 16, 16
    };
    return WideRun::load (counts.data());
}

/** The left side of one and the right side of the other. */
forcedinline WideRun joinSides (const WideRun& forLeft, const WideRun& forRight) noexcept
{
    return WideRun::choose (makeStereo (0.0f, 1.0f), 1.0f, forLeft, forRight);
}

forcedinline WideRun clampSides (const WideRun& run, float ceiling) noexcept
{
    return WideRun::min (ceiling, WideRun::max (-ceiling, run));
}

forcedinline WideRun softClipSides (const WideRun& run) noexcept
{
    if ((run * run).largest() <= softClipCleanUpTo * softClipCleanUpTo) [[likely]]
        return run;

    constexpr float rest = 1.0f - softClipCleanUpTo;
    const auto clean = clampSides (run, softClipCleanUpTo);
    const auto [dividend, divisor] = TanhFraction::at (clampSides ((run - clean) / rest, TanhFraction::flatFrom));
    return clean + dividend / divisor * rest;
}

/** A RampedGlide that has its values for a whole run, and costs next to nothing while it rests. */
class RunGlide
{
public:
    void prepare (double seconds, double sampleRate) noexcept
    {
        glide.prepare (seconds, sampleRate, ControlClock::interval);
        reset();
    }

    void reset() noexcept
    {
        glide.reset();
        isAimed = isLevel = false;
    }

    /** Call once at the start of each run. */
    forcedinline void aim (StereoSample target) noexcept
    {
        if (! isLevel || target != last)
            move (target);
    }

    forcedinline const WideRun& get() const noexcept { return values; }
    forcedinline StereoSample at (size_t sample) const noexcept { return values.at (sample); }

    // Of a glide whose sides are alike.
    forcedinline float valueAt (size_t sample) const noexcept { return values.data()[2 * sample]; }
    float getLast() const noexcept { return leftOf (last); }
    bool restsAt (float value) const noexcept { return isLevel && juce::exactlyEqual (leftOf (last), value); }

private:
    void move (StereoSample target) noexcept
    {
        const auto now = glide.next (target), before = std::exchange (isAimed, true) ? last : now;
        values = WideRun (before) + countedSamples() * ((now - before) * (1.0f / (float) runLength));
        isLevel = before == target && now == target;
        last = now;
    }

    WideRun values {};
    GlideOf<StereoSample> glide;
    StereoSample last {};
    bool isAimed = false, isLevel = false;
};

} // namespace halcyne
