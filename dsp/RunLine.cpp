// SPDX-License-Identifier: AGPL-3.0-or-later
#include "dsp/RunLine.h"

#include <cstring>

namespace halcyne
{

namespace
{
/** Left and right of one sample, then of the next. */
using TwoSamples = juce::dsp::SIMDRegister<float>;
using Stored = LongStereoDelayLine::Stored;

forcedinline TwoSamples load (const Stored* from) noexcept
{
    TwoSamples samples;
    // A stretch may begin at any sample, so the address need not be aligned for a vector; memcpy
    // allows that.
    std::memcpy (&samples.value, from, sizeof (samples.value));
    return samples;
}

forcedinline void store (Stored* to, TwoSamples samples) noexcept
{
    std::memcpy (to, &samples.value, sizeof (samples.value));
}

forcedinline TwoSamples twice (float left, float right) noexcept
{
    return TwoSamples::vSIMDType { left, right, left, right };
}

/** How many steps have been taken at the first two samples of a run. */
forcedinline TwoSamples firstSteps() noexcept
{
    return TwoSamples::vSIMDType { 1.0f, 1.0f, 2.0f, 2.0f };
}
} // namespace

// The delay must be at least runLength, or the last samples would be newer than anything the line
// holds.
void RunLine::startRun (int delay) noexcept
{
    // The ages below count from the newest sample in the line, so the previous run has to be in it
    // first.
    putAway();

    if (const auto* from = line.findStretch (delay - 1, runLength))
        std::copy_n (from, runLength, fetched.begin());
    else
        for (int i = 0; i < runLength; ++i)
            fetched[(size_t) i] = Line::pack (line.at (delay - 1 - i));
}

// The line stands still during the run, so sample i (from 1) lies at an age of delay + i * step -
// i.
void RunLine::startCubicRun (double delay, double step) noexcept
{
    putAway();
    const int whole = (int) (delay + step);

    // As a rule the delay stays between the same two whole numbers, and the samples lie side by side.
    if (const auto* from = line.findStretch (whole + 1, runLength + 3); from != nullptr && (int) (delay + runLength * step) == whole)
    {
        // With delay 100.25 and step 0.01, whole is 100 and from points at age 101. The first
        // sample has age 99.26: 0.26 of the way from age 99 (from + 2) to age 100 (from + 1).
        const auto start = (float) (delay - whole);
        auto numSteps = firstSteps();

        for (size_t i = 0; i < runLength; i += 2, numSteps += 2.0f)
            store (&fetched[i],
                   interpolateCubic (load (from + i + 3),
                                     load (from + i + 2),
                                     load (from + i + 1),
                                     load (from + i),
                                     numSteps * (float) step + start));
    }
    else
    {
        for (int i = 1; i <= runLength; ++i)
            fetched[(size_t) i - 1] = Line::pack (line.read (delay + i * step - i));
    }
}

// Both sides must keep their whole part and have an unbroken stretch, or the entire run takes the
// slower way.
void RunLine::startLinearRun (StereoSample delays, StereoSample steps) noexcept
{
    putAway();
    const auto first = delays + steps, last = delays + steps * (float) runLength;
    const int left = (int) leftOf (first), right = (int) rightOf (first);
    const auto *fromLeft = line.findStretch (left, runLength + 1), *fromRight = line.findStretch (right, runLength + 1);

    if (fromLeft != nullptr && fromRight != nullptr && (int) leftOf (last) == left && (int) rightOf (last) == right)
    {
        const auto starts = twice (leftOf (delays) - (float) left, rightOf (delays) - (float) right);
        // All bits are set in the left places and none in the right. What is masked out becomes
        // zero, so the sum in loadSides merges the two sides.
        const auto isLeft = TwoSamples::equal (twice (1.0f, 0.0f), TwoSamples (1.0f));
        const auto loadSides = [&] (size_t i) { return (load (fromLeft + i) & isLeft) + (load (fromRight + i) & ~isLeft); };
        auto numSteps = firstSteps();

        for (size_t i = 0; i < runLength; i += 2, numSteps += 2.0f)
        {
            const auto newer = loadSides (i + 1);
            // At a steady delay of 50.25, from points at age 50 and the next sample at 49, so the
            // result lies a quarter of the way from the newer to the older.
            store (&fetched[i], newer + (loadSides (i) - newer) * (numSteps * twice (leftOf (steps), rightOf (steps)) + starts));
        }
    }
    else
    {
        for (size_t i = 0; i < runLength; ++i)
        {
            const auto ages = delays + steps * (float) (i + 1) - (float) (i + 1);
            fetched[i] = { leftOf (line.readLinear (leftOf (ages))), rightOf (line.readLinear (rightOf (ages))) };
        }
    }
}

} // namespace halcyne
