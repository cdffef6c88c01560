// SPDX-License-Identifier: AGPL-3.0-or-later
#include "synth/sources/noise/NoiseSource.h"

#include "plugin/parameters/EngineParameters.h"
#include "plugin/patch/SourceRegistry.h"

namespace halcyne
{

namespace
{
// Makes mono noise and registers it as a source. render() uses the left output as its workspace:
// the coloured noise goes there first, the trace is given it at full strength, and the gliding
// level is applied last, to both sides.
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
    // A fixed seed, so each prepare() starts the same noise again, while reset() alone lets it run
    // on.
    random = { 0x853c49e6748fea9b, 0xda3e39cb94b95bdb };
    reset();
}

void NoiseSource::reset()
{
    colours = {};
    level.reset();
}

/** Vigna's xorshift128+. */
float NoiseSource::nextWhite() noexcept
{
    auto [x, y] = random;
    const auto sum = (juce::int64) (x + y);
    x ^= x << 23;
    random = { y, x ^ y ^ (x >> 17) ^ (y >> 26) };
    // The signed shift leaves 24 bits, -8388608 to 8388607, which scale to -1 up to just below 1.
    return (float) (sum >> 40) * 0x1p-23f;
}

void NoiseSource::render (float* left, float* right, int numSamples)
{
    const auto mix = getMix();
    const float wantedLevel = parameters.getShare (Parameter::level);

    for (int i = 0; i < numSamples; ++i)
        left[i] = colours.process (nextWhite(), mix);

    trace.write (left, left, numSamples);

    for (int i = 0; i < numSamples; ++i)
        left[i] = right[i] = left[i] * level.next (wantedLevel);
}

} // namespace halcyne
