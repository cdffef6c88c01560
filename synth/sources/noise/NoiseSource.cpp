// SPDX-License-Identifier: AGPL-3.0-or-later
#include "synth/sources/noise/NoiseSource.h"

#include "plugin/parameters/EngineParameters.h"
#include "plugin/patch/SourceRegistry.h"

namespace halcyne
{

namespace
{
const SourceTable table (SourceType::noise, [] (Edition) { return NoiseSource::makeParameters(); });
const SourceMaker maker (SourceType::noise, [] (const SourceServices&) { return std::make_unique<NoiseSource>(); });

constexpr double levelGlideSeconds = 0.005;
} // namespace

std::vector<ParameterDescriptor> NoiseSource::makeParameters()
{
    return { makePercentage ("colour", "Colour", "Noise colour: Brown - Pink - White - Blue - Violet", 50.0f),
             makePercentage ("level", "Level", "Noise output level", 40.0f) };
}

void NoiseSource::prepare (double sampleRate, int)
{
    level.prepare (levelGlideSeconds, sampleRate);
    reset();
}

void NoiseSource::reset()
{
    filters = {};
    level.reset();
}

NoiseSource::Mix NoiseSource::getMix() const noexcept
{
    const float place = parameters.getShare (Parameter::colour) * (numColours - 1);
    const int first = std::min ((int) place, numColours - 2);
    return { (size_t) first, place - (float) first };
}

/** Vigna's xorshift128+. */
float NoiseSource::nextWhite() noexcept
{
    auto [x, y] = random;
    const auto sum = (juce::int64) (x + y);
    x ^= x << 23;
    random = { y, x ^ y ^ (x >> 17) ^ (y >> 26) };
    return (float) (sum >> 40) * 0x1p-23f;
}

std::array<float, NoiseSource::numColours> NoiseSource::Filters::process (float white) noexcept
{
    // Paul Kellet's filter for pink noise.
    constexpr std::array poles { 0.99886f, 0.99332f, 0.969f, 0.8665f, 0.55f, -0.7616f };
    constexpr std::array gains { 0.0555179f, 0.0750759f, 0.153852f, 0.3104856f, 0.5329522f, -0.016898f };
    float pink = 0.5362f * white + 0.115926f * lastWhite;

    for (size_t i = 0; i < poles.size(); ++i)
        pink += pinkPoles[i] = poles[i] * pinkPoles[i] + gains[i] * white;

    brown = 0.9992f * brown + 0.0008f * white;
    const float blue = 0.7f * (white - std::exchange (lastWhite, white));
    const float violet = 0.6f * (blue - std::exchange (lastBlue, blue));
    return { 8.0f * brown, 0.11f * pink, white, blue, violet };
}

void NoiseSource::render (float* left, float* right, int numSamples)
{
    const auto mix = getMix();
    const float wantedLevel = parameters.getShare (Parameter::level);

    for (int i = 0; i < numSamples; ++i)
    {
        const auto colours = filters.process (nextWhite());
        left[i] = (1.0f - mix.share) * colours[mix.first] + mix.share * colours[mix.first + 1];
    }

    trace.write (left, left, numSamples);

    for (int i = 0; i < numSamples; ++i)
        left[i] = right[i] = left[i] * level.next (wantedLevel);
}

} // namespace halcyne
