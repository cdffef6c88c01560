// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/Glide.h"
#include "engines/shared/SignalRing.h"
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

    static constexpr int numColours = 5;

    /** Two neighbouring colours, counted from brown, and how much there is of the second. */
    struct Mix
    {
        size_t first;
        float share;
    };

    NoiseSource() : AudioSource (makeParameters()) {}

    static std::vector<ParameterDescriptor> makeParameters();

    void prepare (double sampleRate, int maxBlockSize) override;
    void reset() override;
    void render (float* left, float* right, int numSamples) override;

    Mix getMix() const noexcept;

    /** The noise before its level. */
    const SignalRing& getTrace() const noexcept { return trace; }

private:
    /** Makes all colours of the same white noise. */
    struct Filters
    {
        std::array<float, numColours> process (float white) noexcept;

        std::array<float, 6> pinkPoles {};
        float brown = 0.0f, lastWhite = 0.0f, lastBlue = 0.0f;
    };

    float nextWhite() noexcept;

    std::array<juce::uint64, 2> random { 0x853c49e6748fea9b, 0xda3e39cb94b95bdb };
    Filters filters;
    Glide level;
    SignalRing trace;
};

} // namespace halcyne
