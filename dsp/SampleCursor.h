// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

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

    Kind kind = Kind::none;
    double start = 0.0, end = 1.0; // at least a frame apart
    double crossfade = 0.0;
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

    /** After an edge, the audio that would have followed there fades out against the loop's own, at equal power. */
    float read (std::span<const float> audio, const SampleLoop& loop) const noexcept
    {
        const float value = readLinear (audio, position);

        if (! wrapped || loop.crossfade <= 1.0 || loop.kind == SampleLoop::Kind::none)
            return value;

        const double inside = distanceInside (loop);

        if (inside < 0.0 || inside >= loop.crossfade)
            return value;

        const bool leftByTheEnd = (direction > 0) != (loop.kind == SampleLoop::Kind::pendulum);
        const float continued = readLinear (audio, leftByTheEnd ? loop.end + inside : loop.start - inside);
        const auto share = (float) (inside / loop.crossfade);
        return value * std::sqrt (share) + continued * std::sqrt (1.0f - share);
    }

    /** How many steps from here on surely meet no edge and no crossfade, so that readInside() will do, and an addition
        for each step. The recording counts as ending at numFrames. */
    int countPlainSteps (double step, double numFrames, const SampleLoop& loop, int limit) const noexcept
    {
        const bool loops = loop.kind != SampleLoop::Kind::none;
        const bool mayFade = loops && wrapped && loop.crossfade > 1.0 && distanceInside (loop) < loop.crossfade;

        if (mayFade || direction != directionIn (loop) || position < 0.0 || position >= numFrames - 1.0)
            return 0;

        const double inRecording = direction > 0 ? numFrames - 1.0 - position : position;
        const double room = std::min (inRecording, loops ? -distanceBeyond (loop) : HUGE_VAL) - 1.0; // a frame for rounding
        return room <= 0.0 ? 0 : room >= step * limit ? limit : (int) (room / step);
    }

private:
    int directionIn (const SampleLoop& loop) const noexcept
    {
        return loop.kind == SampleLoop::Kind::pendulum ? direction : loop.kind == SampleLoop::Kind::backwards ? -1 : 1;
    }

    /** How far it has come from the edge behind it. */
    double distanceInside (const SampleLoop& loop) const noexcept { return direction > 0 ? position - loop.start : loop.end - position; }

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
