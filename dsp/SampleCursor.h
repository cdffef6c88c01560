// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/SmoothStep.h"

#include <algorithm>
#include <cmath>
#include <span>

namespace halcyne
{

/** The part of a recording that repeats, in frames. */
struct SampleLoop
{
    enum class Kind
    {
        none,
        forwards,
        backwards,
        pendulum
    };

    /** How the audio behind an edge gives way to the loop's own. */
    enum class Fade
    {
        equalPower,
        gentle, // equal power too, but it sets in slowly, for edges that are on no zero crossing
        seam    // as slowly, and too short for equal power: it only hides the jump
    };

    Kind kind = Kind::none;
    double start = 0.0, end = 1.0; // at least a frame apart
    double crossfade = 0.0;
    Fade fade = Fade::equalPower;
};

/** The value between two frames, on a straight line, at a position from 0 to before the last frame. */
inline float readInside (const float* audio, double position) noexcept
{
    const auto whole = (std::ptrdiff_t) position;
    return audio[whole] + (audio[whole + 1] - audio[whole]) * (float) (position - (double) whole);
}

/** The same anywhere. Outside the recording its first or last frame holds. */
inline float readLinear (std::span<const float> audio, double position) noexcept
{
    if (position <= 0.0)
        return audio.front();

    if (position >= (double) (std::ssize (audio) - 1))
        return audio.back();

    return readInside (audio.data(), position);
}

/** What is heard of any channel at one moment: one place, and during a crossfade another that fades out. */
struct SampleTap
{
    double position = 0.0, fadingPosition = 0.0;
    float gain = 1.0f, fadingGain = 0.0f;

    float read (std::span<const float> audio) const noexcept
    {
        const float value = readLinear (audio, position) * gain;
        return fadingGain > 0.0f ? value + readLinear (audio, fadingPosition) * fadingGain : value;
    }
};

/** A place in a recording that moves through it and round its loop. */
struct SampleCursor
{
    double position = 0.0;
    int direction = 1;
    bool wrapped = false; // it has met an edge of the loop

    /** Moves on by so many frames, which are not negative. */
    void advance (double frames, const SampleLoop& loop) noexcept
    {
        direction = directionIn (loop);
        position += frames * direction;

        if (const double beyond = distanceBeyond (loop); beyond >= 0.0) [[unlikely]]
            wrap (beyond, loop);
    }

    /** How far it is past the edge that it moves towards; negative before it, and without a loop. */
    double distanceBeyond (const SampleLoop& loop) const noexcept
    {
        if (loop.kind == SampleLoop::Kind::none)
            return -1.0;

        return direction > 0 ? position - loop.end : loop.start - position;
    }

    /** After an edge, the audio that would have followed there fades out against the loop's own. */
    SampleTap findTap (const SampleLoop& loop) const noexcept
    {
        const double inside = distanceInside (loop);

        if (! mayFade (loop) || inside < 0.0)
            return { position };

        const bool leftByTheEnd = (direction > 0) != (loop.kind == SampleLoop::Kind::pendulum);
        const double fading = leftByTheEnd ? loop.end + inside : loop.start - inside;
        const auto share = (float) (inside / loop.crossfade);

        if (loop.fade == SampleLoop::Fade::equalPower)
            return { position, fading, std::sqrt (share), std::sqrt (1.0f - share) };

        // Those gains set in steeply, which clicks where the sound isn't at 0.
        const float gain = smoothStep (share), fadingGain = 1.0f - gain;
        const float level = loop.fade == SampleLoop::Fade::gentle ? std::hypot (gain, fadingGain) : 1.0f;
        return { position, fading, gain / level, fadingGain / level };
    }

    /** How many steps from here on surely meet no edge and no crossfade, so that readInside() will do, and an addition
        for each step. The recording counts as ending at numFrames. */
    int countPlainSteps (double step, double numFrames, const SampleLoop& loop, int limit) const noexcept
    {
        if (mayFade (loop) || direction != directionIn (loop) || position < 0.0 || position >= numFrames - 1.0)
            return 0;

        constexpr double spareFrame = 1.0; // for rounding
        const double inRecording = direction > 0 ? numFrames - 1.0 - position : position;
        const double room = std::min (inRecording, loop.kind == SampleLoop::Kind::none ? HUGE_VAL : -distanceBeyond (loop)) - spareFrame;
        return room <= 0.0            ? 0
               : room >= step * limit ? limit
                                      : (int) (room / step);
    }

private:
    int directionIn (const SampleLoop& loop) const noexcept
    {
        return loop.kind == SampleLoop::Kind::pendulum    ? direction
               : loop.kind == SampleLoop::Kind::backwards ? -1
                                                          : 1;
    }

    /** How far it has come from the edge behind it. */
    double distanceInside (const SampleLoop& loop) const noexcept { return direction > 0 ? position - loop.start : loop.end - position; }

    bool mayFade (const SampleLoop& loop) const noexcept
    {
        return wrapped && loop.kind != SampleLoop::Kind::none && loop.crossfade > 1.0 && distanceInside (loop) < loop.crossfade;
    }

    void wrap (double beyond, const SampleLoop& loop) noexcept
    {
        const double length = loop.end - loop.start;

        if (loop.kind == SampleLoop::Kind::pendulum && std::fmod (beyond, 2.0 * length) < length)
            direction = -direction;

        const double inside = std::fmod (beyond, length);
        position = direction > 0 ? loop.start + inside : loop.end - inside;
        wrapped = true;
    }
};

} // namespace halcyne
