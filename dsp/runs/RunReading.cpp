// SPDX-License-Identifier: AGPL-3.0-or-later
#include "dsp/runs/RunReading.h"

#include "dsp/Avx2.h"

#include <bit>
#include <cstring>

namespace halcyne
{

namespace
{
constexpr int numSteps = runLength;
constexpr int widestSweep = 20 * numSteps; // samples that a run passes over; faster heads are rare and read one by one
constexpr int margin = 3;                  // on either side: two neighbours, and one for rounding

/** How far a head is ahead of one that starts on a sample and moves at the speed of the recording. */
struct Lead
{
    forcedinline bool isNone() const noexcept { return juce::exactlyEqual (start, 0.0f) && juce::exactlyEqual (drift, 0.0f); }
    forcedinline float at (int step) const noexcept { return start + drift * (float) step; }

    /** Rounded down; a cast alone would round negative numbers up. */
    forcedinline int wholeAt (int step) const noexcept
    {
        const int whole = (int) at (step);
        return whole - (at (step) < (float) whole ? 1 : 0);
    }

    float start, drift;
};

/** For each place of a run, the four samples around the head from the oldest on. */
template <typename Run>
using Neighbours = std::array<Run, 4>;

template <typename Run>
constexpr int numChannelsOf = sizeof (Run) / sizeof (MonoRun);

template <typename Run>
forcedinline Run interpolate (const Neighbours<Run>& y, auto&& fractionAt) noexcept
{
    Run run;

    for (size_t i = 0; i < runLength * numChannelsOf<Run>; ++i)
    {
        const auto at = [&] (size_t k) { return y[k].data()[i]; };
        run.data()[i] = interpolateCubic (at (0), at (1), at (2), at (3), fractionAt ((int) i / numChannelsOf<Run>));
    }

    return run;
}

template <typename Run>
forcedinline Run readAlong (const auto* from, Lead lead) noexcept
{
    Neighbours<Run> neighbours;

    // As a rule the head keeps between the same two whole delays, and the neighbours lie side by side.
    if (const int whole = lead.wholeAt (0); whole == lead.wholeAt (numSteps - 1))
    {
        for (size_t k = 0; k < neighbours.size(); ++k)
            std::memcpy (neighbours[k].data(), from + whole + k, sizeof (Run));

        return interpolate (neighbours, [&] (int step) { return lead.at (step) - (float) whole; });
    }

    std::array<int, runLength> places;

    for (int i = 0; i < numSteps; ++i)
        places[(size_t) i] = i + lead.wholeAt (i);

    for (size_t i = 0; i < places.size(); ++i)
        for (size_t k = 0; k < neighbours.size(); ++k)
            std::memcpy (neighbours[k].data() + i * numChannelsOf<Run>, from + places[i] + k, sizeof (*from));

    return interpolate (neighbours, [&] (int step) { return lead.at (step) - (float) lead.wholeAt (step); });
}

HALCYNE_ALSO_FOR_AVX2 MonoRun readMono (const LongDelayLine::Stored* from, Lead lead) noexcept
{
    return readAlong<MonoRun> (from, lead);
}

HALCYNE_ALSO_FOR_AVX2 WideRun readPairs (const LongStereoDelayLine::Stored* from, Lead lead) noexcept
{
    return readAlong<WideRun> (from, lead);
}

template <typename Run, typename Line>
Run readOneByOne (const Line& line, double first, double last) noexcept
{
    const double step = (last - first) / (numSteps - 1);
    std::array<typename Line::Stored, runLength> samples;

    for (int i = 0; i < numSteps; ++i)
        samples[(size_t) i] = Line::pack (line.read (first + i * step));

    return std::bit_cast<Run> (samples);
}

template <typename Run, typename Line>
forcedinline Run readBetween (const Line& line, double first, double last, auto&& readStretch) noexcept
{
    const double nearest = std::min (first, last), farthest = std::max (first, last);

    if (nearest < margin || farthest + margin > line.getMaximumDelay() || farthest - nearest > widestSweep) [[unlikely]]
        return readOneByOne<Run> (line, first, last);

    const int oldest = (int) farthest + margin, count = oldest - (int) nearest + margin;
    const auto* stretch = line.findStretch (oldest, count);
    std::array<typename Line::Stored, widestSweep + 2 * margin + 1> copy;

    if (stretch == nullptr) // across the end of the ring, or back into silence
    {
        for (int i = 0; i < count; ++i)
            copy[(size_t) i] = Line::pack (line.at (oldest - i));

        stretch = copy.data();
    }

    const int origin = (int) first + (first > (int) first ? 1 : 0);
    const Lead lead { (float) (origin - first), (float) ((first - last - (numSteps - 1)) * (1.0 / (numSteps - 1))) };
    const auto* from = stretch + (oldest - origin);

    if (! lead.isNone())
        return readStretch (from - 1, lead);

    Run run;
    std::memcpy (run.data(), from, sizeof (run));
    return run;
}
} // namespace

MonoRun readRun (const LongDelayLine& line, double firstDelay, double lastDelay) noexcept
{
    return readBetween<MonoRun> (line, firstDelay, lastDelay, [] (auto* from, Lead lead) { return readMono (from, lead); });
}

WideRun readRun (const LongStereoDelayLine& line, double firstDelay, double lastDelay) noexcept
{
    return readBetween<WideRun> (line, firstDelay, lastDelay, [] (auto* from, Lead lead) { return readPairs (from, lead); });
}

} // namespace halcyne
