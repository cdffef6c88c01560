// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/Glide.h"
#include "dsp/NoiseColours.h"
#include "dsp/SignalRing.h"
#include "plugin/patch/AudioSource.h"

namespace halcyne
{

/** Mono noise whose colour sweeps from brown through pink, white and blue to violet. */
class NoiseSource final : public AudioSource
{
public:
    enum class Parameter
    {
        colour,
        level
    };

    NoiseSource() : AudioSource (makeParameters()) {}

    static std::vector<ParameterDescriptor> makeParameters();

    void prepare (double sampleRate, int maxBlockSize) override;
    void reset() override;
    void render (float* left, float* right, int numSamples) override;

    NoiseColours::Mix getMix() const noexcept { return NoiseColours::Mix::at (parameters.getShare (Parameter::colour)); }

    /** The noise before its level. */
    const SignalRing& getTrace() const noexcept { return trace; }

private:
    float nextWhite() noexcept;

    std::array<juce::uint64, 2> random {};
    NoiseColours colours;
    Glide level;
    SignalRing trace;
};

} // namespace halcyne
