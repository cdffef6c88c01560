// SPDX-License-Identifier: AGPL-3.0-or-later
#include "modulation/sequencer/StepTiming.h"

#include "dsp/Xorshift.h"
#include "plugin/parameters/TempoDivisions.h"

#include <cmath>

namespace halcyne
{

namespace
{
// Where the stored length matches a row of the tempo divisions, the row's own value replaces it;
// other lengths are clamped. Zero, negative and NaN lengths give 0, which the grid treats as
// having no steps.
double exactStepBeats (float stepBeats) noexcept
{
    if (! (stepBeats > 0.0f))
        return 0.0;

    const int division = divisionOfStepBeats (stepBeats);
    const bool isDivision = std::abs (stepBeatsOfDivision (division) - stepBeats) < 1.0e-6f;
    return isDivision ? tempoDivisionBeats (division) : std::clamp (stepBeats, SequencerState::minStepBeats, SequencerState::maxStepBeats);
}
} // namespace

// Swing becomes the second step's place within its pair: 0.5 is even, and more makes it late.
StepGrid::StepGrid (const SequencerState& state) noexcept
    : stepBeats (exactStepBeats (state.stepBeats)),
      swing (std::clamp (state.swingPercent, 50.0f, SequencerState::maxSwingPercent) / 100.0),
      gateScale (std::clamp (state.gatePercent, 0.0f, SequencerState::maxGatePercent) / 100.0)
{
}

// With steps of 0.25 and a swing of 0.6, step 3 starts at (1 + 0.6) * 0.5 = 0.8 instead of 0.75.
// Even steps don't move.
double StepGrid::stepStartBeat (int counter) const noexcept
{
    return ((counter >> 1) + ((counter & 1) != 0 ? swing : 0.0)) * 2.0 * stepBeats;
}

// Finds the pair by division and then asks whether its second step has begun. In the grid above,
// beat 0.78 lies in pair 1, whose second step starts at 0.8, so the result is 2. Beats up to 0,
// and NaN, give step 0.
int StepGrid::stepIndexAtBeat (double beat) const noexcept
{
    if (stepBeats <= 0.0 || ! (beat > 0.0))
        return 0;

    constexpr double lastPair = 1 << 29; // leaves a counter room to go on
    const int even = 2 * (int) std::min (beat / (2.0 * stepBeats), lastPair);
    return beat >= stepStartBeat (even + 1) ? even + 1 : even;
}

double StepGrid::nextStepBeat (double beat) const noexcept
{
    if (stepBeats <= 0.0)
        return beat;

    const int next = stepIndexAtBeat (beat) + 1;
    // The index comes from a division and the start from a multiplication, so rounding can put the
    // next start on the beat itself; then the step after it is taken.
    return stepStartBeat (beat < stepStartBeat (next) ? next : next + 1);
}

// A repeat equal to repeats gives the start of the next step, which playback relies on. The number
// of repeats must not be 0.
double StepGrid::repeatStartBeat (int counter, int repeat, int repeats) const noexcept
{
    return stepStartBeat (counter) + spanOf (counter) * repeat / repeats;
}

double StepGrid::stepGateBeats (int counter, float gateFraction, int repeats) const noexcept
{
    return spanOf (counter) / repeats * gateFraction * gateScale;
}

//==============================================================================
float stepBeatsOfDivision (int division) noexcept
{
    return 4.0f * tempoDivisions[(size_t) std::clamp (division, 0, numTempoDivisions - 1)].bars;
}

// Of two rows equally close, the earlier one wins.
int divisionOfStepBeats (float stepBeats) noexcept
{
    const auto distance = [=] (const TempoDivision& division) { return std::abs (4.0f * division.bars - stepBeats); };
    return (int) (std::ranges::min_element (tempoDivisions, {}, distance) - tempoDivisions.begin());
}

// The levels count the intervals: 4 of them allow five values, and 0.3 becomes 0.25.
float quantiseStepValue (float value, int levels) noexcept
{
    value = std::clamp (value, 0.0f, 1.0f);
    return levels < 1 ? value : std::round (value * (float) levels) / (float) levels;
}

// The middle value, 0.5, is no transposition. The divisions apply to each of the two octaves.
float stepValueToSemitones (float value, int divisions) noexcept
{
    const float octaves = 2.0f * std::clamp (value, 0.0f, 1.0f) - 1.0f;
    return divisions < 1 ? 12.0f * octaves : 12.0f * std::round (octaves * (float) divisions) / (float) divisions;
}

int stepPositionForDirection (SequencerDirection direction, int length, int counter, std::uint32_t seed) noexcept
{
    const int n = std::clamp (length, 1, SequencerLane::numSteps);
    counter = std::max (counter, 0);

    // A single step would make the divisor of pingPong1 zero.
    if (n == 1)
        return 0;

    switch (direction)
    {
        case SequencerDirection::forward:
            break;
        case SequencerDirection::reverse:
            return n - 1 - counter % n;
        // Four steps run 0 1 2 3 2 1, with the ends played once.
        case SequencerDirection::pingPong1:
            return n - 1 - std::abs (n - 1 - counter % (2 * n - 2));
        // Four steps run 0 1 2 3 3 2 1 0, with the ends played twice.
        case SequencerDirection::pingPong2:
            return std::min (counter % (2 * n), 2 * n - 1 - counter % (2 * n));
        // Computed from the counter and the seed alone, with no running state, so any step can be
        // asked for in any order.
        case SequencerDirection::random:
        {
            // Knuth's multiplicative hash, and one round of Marsaglia's xorshift.
            auto hash = ((std::uint32_t) counter * 2654435769u) ^ seed;
            return (int) (stepXorshift (hash) % (std::uint32_t) n);
        }
    }

    return counter % n;
}

const SequencerStep& findStep (const SequencerLane& lane, const SequencerState& state, int counter) noexcept
{
    return lane.steps[(size_t) stepPositionForDirection (state.direction, lane.length, counter, state.randomSeed)];
}

// Works on a copy, so the lane keeps its unquantised value. The clamped repeats are what lets the
// grid divide by them.
SequencerStep resolveStep (const SequencerLane& lane, const SequencerState& state, int counter) noexcept
{
    auto step = findStep (lane, state, counter);
    step.value = quantiseStepValue (step.value, lane.quantise);
    step.chance = std::clamp (step.chance, 1, SequencerStep::maxChance);
    step.repeats = std::clamp (step.repeats, 1, SequencerStep::maxRepeats);
    return step;
}

} // namespace halcyne
