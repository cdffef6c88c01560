// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/parameters/ParameterSet.h"
#include "synth/engine/control/SynthParameters.h"

namespace halcyne
{

using SynthParameterValues = std::array<float, numSynthParameters>;

/** The parameters as one voice hears them: the knobs, moved by the sums of its own routes. */
class ControlValues
{
public:
    explicit ControlValues (const SynthParameterValues& knobValues, const SynthParameterValues& modulationSums = none) noexcept
        : knobs (knobValues.data()), sums (modulationSums.data())
    {
    }

    float knob (const SynthParameter& p) const noexcept { return knobs[p.index]; }
    float modulation (const SynthParameter& p) const noexcept { return sums[p.index]; }

    float operator[] (const SynthParameter& p) const noexcept
    {
        return std::min (std::max (knob (p) + p.span * modulation (p), p.lowest), p.highest);
    }

    /** For times and rates, which modulation multiplies. */
    float factor (const SynthParameter& p, float octaves) const noexcept
    {
        return modulation (p) == 0.0f ? 1.0f : std::exp2 (std::clamp (octaves * modulation (p), -40.0f, 40.0f));
    }

    float share (const SynthParameter& p) const noexcept { return (*this)[p] * 0.01f; }
    int whole (const SynthParameter& p) const noexcept { return (int) ((*this)[p] + std::copysign (0.5f, (*this)[p])); }
    bool isOn (const SynthParameter& p) const noexcept { return (*this)[p] >= 0.5f; }

private:
    static constexpr SynthParameterValues none {};

    const float* knobs;
    const float* sums;
};

/** The audio thread's copy of the knobs.

    They move once in a run of the plug-in, which may be four ticks long. Those whose steps would be heard are spread
    over that time.
*/
class SynthControls
{
public:
    using Set = std::bitset<numSynthParameters>;

    /** The parameters in the set jump, whatever they do otherwise. */
    void take (const ParameterSet&, const Set& jumping) noexcept;

    void advance (int numSamples) noexcept;

    /** For when nothing sounds. */
    void finishGlides() noexcept { advance (glideLength); }

    const SynthParameterValues& getKnobs() const noexcept { return knobs; }

private:
    static constexpr int glideLength = 4 * SynthTick::length;

    SynthParameterValues knobs {}, targets {};
    std::array<int, numSynthParameters> samplesLeft {};
    int longestLeft = 0;
};

} // namespace halcyne
