// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/Biquad.h"
#include "synth/engine/material/PartialTable.h"

namespace halcyne
{

/** The 16 bands of noise of one oscillator in Partials mode, left and right, each at the power of the white noise it is
    made of. All voices share them and only set their levels. */
class PartialAir
{
public:
    static constexpr size_t numBands = PartialTable::numAirBands;

    /** Forgets its design, and starts the noise of this oscillator from its beginning. */
    void reset (size_t oscillator) noexcept;

    /** The generation says whether the table is still the one that the bands were designed for. */
    void render (const PartialTable&, juce::uint32 generation, double sampleRate, int numSamples) noexcept;

    std::array<std::array<TickSamples, numBands>, 2> bands {};

private:
    void designBands (const PartialTable&, double sampleRate) noexcept;

    std::array<Biquad<StereoSample>, numBands> filters;
    std::array<float, numBands> gains {};
    std::array<Xorshift, 2> noise;
    std::optional<juce::uint32> designedFor;
};

} // namespace halcyne
