// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "synth/engine/filters/RumbleFilterBank.h"
#include "synth/engine/filters/SynthFilter.h"
#include "synth/engine/oscillators/OscillatorSignal.h"
#include "synth/engine/oscillators/OversampledSaturator.h"

namespace halcyne
{

/** A stereo bus of a voice with the filters behind it.

    It does no more than it must: nothing until a note first sends it something, and one channel's work until its two
    sides first differ.
*/
class FilterPath
{
public:
    void prepare (double sampleRate, size_t numFilters);

    /** For a new note. */
    void reset() noexcept;

    /** For a new note on a voice that still sounds. True where the sound jumps, as a gate had begun to close. */
    bool openGates() noexcept;

    /** From now to the end of the note. */
    void use() noexcept { isInUse = true; }
    bool isUsed() const noexcept { return isInUse; }

    void beginSpan() noexcept;
    void add (const OscillatorSignal&, const TickRamp& leftGain, const TickRamp& rightGain, TickSpan) noexcept;

    /** The mixer's overload, then the high-passes, whose work is left with the bank. */
    void condition (const TickRamp& overload, TickSpan, RumbleFilterBank&) noexcept;

    /** Left + right, on both sides, for the rest of this span. */
    void foldToMono (int numSamples) noexcept;

    void filter (size_t stage, const SynthFilterGlide&, TickSpan, LadderBank&) noexcept;

    const float* getChannel (size_t side) const noexcept { return samples[isStereo && ! isFolded ? side : 0].data(); }
    float takeDrivePeak (size_t stage) noexcept
    {
        return std::max (channels[0].filters[stage].takeDrivePeak(), channels[1].filters[stage].takeDrivePeak());
    }

private:
    struct Channel
    {
        OversampledSaturator overload;
        RumbleFilterBank::State lows {};
        std::array<SynthFilter, 2> filters;
    };

    void becomeStereo() noexcept;
    size_t getNumChannels() const noexcept { return ! isInUse ? 0 : (isStereo && ! isFolded ? 2 : 1); }

    std::array<TickSamples, 2> samples {};
    std::array<Channel, 2> channels;
    std::vector<float> combLines;
    bool isInUse = false, isStereo = false, isFolded = false;
    bool isHeard = false; // or in use only to close its gates
};

} // namespace halcyne
