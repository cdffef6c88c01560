// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <algorithm>
#include <array>
#include <cstdint>

namespace halcyne
{

/** One column of a lane. */
struct SequencerStep
{
    static constexpr int maxOctave = 3, maxChance = 100, maxRepeats = 6;

    float value = 0.5f; // 0..1
    bool on = true;
    bool tie = false; // GATE: the last repeat lasts until the next note starts
    int octave = 0;   // PITCH
    int chance = 1;   // it takes effect one time in so many
    int repeats = 1;  // GATE

    bool operator== (const SequencerStep&) const = default;
};

/** All lanes follow one step counter, each round its own length. */
struct SequencerLane
{
    static constexpr int numSteps = 16, maxQuantise = 16;

    std::array<SequencerStep, numSteps> steps {};
    int length = numSteps;
    int quantise = 0; // levels of the value, for PITCH divisions of the octave; 0 is continuous
    bool muted = false;

    bool operator== (const SequencerLane&) const = default;
};

enum SequencerLaneIndex : size_t
{
    gateLane,
    pitchLane,
    velocityLane,
    firstModulationLane, // of four, which only the first sequencer plays
    numSequencerLanes = 7
};

enum class SequencerDirection : std::uint8_t
{
    forward,
    reverse,
    pingPong1, // plays the steps at the ends once
    pingPong2, // twice
    random
};

enum class ArpStyle
{
    off,
    up,
    down,
    upDown,
    played,
    random
};

/** All that is set of one step sequencer. */
struct SequencerState
{
    static constexpr int maxArpOctaves = 4;
    static constexpr float minStepBeats = 1.0f / 64.0f, maxStepBeats = 32.0f, maxSwingPercent = 95.0f, maxGatePercent = 200.0f;

    std::array<SequencerLane, numSequencerLanes> lanes {};
    float stepBeats = 0.25f;
    float swingPercent = 0.0f; // where in their pair the odd steps lie; up to 50 is straight
    float gatePercent = 100.0f;
    SequencerDirection direction = SequencerDirection::forward;
    bool linkLanes = true;
    bool retrigger = true; // steps count from the start of the chord, not from the song's
    bool enabled = false;
    std::uint32_t randomSeed = 0x9e3779b9; // of the random direction
    ArpStyle arpStyle = ArpStyle::off;
    int arpOctaves = 1;
    std::array<bool, 3> oscRoute { true, true, true };
    bool latch = false;
    bool quantiseIn = true; // keys wait for the grid

    bool operator== (const SequencerState&) const = default;
};

/** Gives every lane the length of the GATE lane, if they are linked. */
inline void linkLaneLengths (SequencerState& state) noexcept
{
    if (state.linkLanes)
        for (auto& lane : state.lanes)
            lane.length = std::clamp (state.lanes[gateLane].length, 1, SequencerLane::numSteps);
}

} // namespace halcyne
