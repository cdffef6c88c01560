// SPDX-License-Identifier: AGPL-3.0-or-later
#include "synth/sources/sampler/SampleMarkers.h"

#include <algorithm>
#include <cmath>

namespace halcyne
{

namespace
{
// Turns the marker shares and the offset into frames, then moves them to nearby zero crossings of
// the audio. snapRegion places a start and an end as a pair, start first, and snap uses it for the
// outer markers and, unless the loop keeps time, for the loop as well.
constexpr int searchFrames = 512;

/** From low up to, but without, high. The index itself where there is none. */
int findNearestZeroCrossing (std::span<const float> audio, int index, int low, int high) noexcept
{
    const int length = (int) audio.size();
    const auto crossesAfter = [&] (int i) { return i >= 0 && i + 1 < length && audio[(size_t) i] * audio[(size_t) i + 1] <= 0.0f; };

    // An index outside the audio, as an offset can cause, comes back unchanged. At equal distance
    // the later crossing wins.
    for (int distance = 0; distance <= searchFrames && index >= 0 && index < length; ++distance)
    {
        if (const int later = index + distance; later >= low && later + 1 < high && crossesAfter (later))
            return later;

        if (const int earlier = index - distance; distance > 0 && earlier >= low && earlier < high && crossesAfter (earlier - 1))
            return earlier;
    }

    return index;
}

int toFrame (std::span<const float> audio, float share, double offset) noexcept
{
    return (int) ((double) share * (double) (audio.size() - 1) + offset);
}

std::array<int, 2> snapRegion (std::span<const float> audio, float start, float end, double offset) noexcept
{
    const int first = toFrame (audio, std::min (start, end), offset);
    // Markers set the wrong way round, such as 0.8 to 0.5, give a region of one frame at the lower
    // share, so the end stays after the start.
    const int last = std::max (toFrame (audio, end, offset), first + 1);
    const int snappedFirst = findNearestZeroCrossing (audio, first, 0, last);
    // Searching from snappedFirst + 1 keeps both from landing on the same crossing.
    return { snappedFirst, findNearestZeroCrossing (audio, last, snappedFirst + 1, (int) audio.size()) };
}
} // namespace

SampleMarkers SampleMarkers::snap (std::span<const float> audio, const Wanted& wanted) noexcept
{
    const auto [start, end] = snapRegion (audio, wanted.start, wanted.end, wanted.offset);

    if (! wanted.keepsTime)
    {
        const auto [loopStart, loopEnd] = snapRegion (audio, wanted.loopStart, wanted.loopEnd, wanted.offset);
        return { start, end, loopStart, loopEnd };
    }

    const auto frameAt = [&] (float share) { return toFrame (audio, share, wanted.offset); };
    // The factor is the full size, whereas toFrame uses the last index: 0.25 to 0.75 of 48000
    // frames lasts 24000. A reversed loop is negative here and becomes one frame below.
    const double length = std::round ((double) (wanted.loopEnd - wanted.loopStart) * (double) audio.size());
    const int loopStart = frameAt (std::min (wanted.loopStart, wanted.loopEnd));

    return { .start = wanted.start <= 0.0f ? frameAt (0.0f) : start,
             .end = wanted.end >= 1.0f ? frameAt (1.0f) : end,
             .loopStart = loopStart,
             .loopEnd = loopStart + std::max (1, (int) length),
             .isLoopExact = true };
}

} // namespace halcyne
