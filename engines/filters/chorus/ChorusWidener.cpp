// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/filters/chorus/ChorusWidener.h"

namespace halcyne
{

namespace
{
// Diffuses the difference between left and right through twelve all-passes in series and blends
// its highs back by a moving amount. prepare() sizes the rings for the sample rate and must come
// before process(), which splits off the side signal, sends a copy through all stages and
// exchanges only what lies above the two low-passes.
struct StageDesign
{
    int delay; // samples at 48 kHz
    float gain;
};

// Each gain is also the feedback of its stage, so its size must stay below 1 for the echoes to die
// away.
constexpr std::array<StageDesign, 12> designs { {
    { 37, 0.65f },
    { 113, -0.72f },
    { 229, 0.68f },
    { 347, -0.71f },
    { 521, 0.67f },
    { 677, -0.73f },
    { 839, 0.66f },
    { 1013, -0.70f },
    { 1187, 0.69f },
    { 1373, -0.74f },
    { 1549, 0.64f },
    { 1733, -0.71f },
} };
} // namespace

void ChorusWidener::prepare (double sampleRate)
{
    for (size_t i = 0; i < stages.size(); ++i)
    {
        // The delays keep their length in time: 37 samples become 74 at 96 kHz. No ring may be
        // empty, as positions are taken modulo its size.
        stages[i].ring.assign ((size_t) juce::roundToInt (designs[i].delay * sampleRate / 48000.0), 0.0f);
        stages[i].position = 0;
        stages[i].gain = designs[i].gain;
    }

    plainLows.prepare (200.0, sampleRate);
    diffusedLows.prepare (200.0, sampleRate);
    reset();
}

void ChorusWidener::reset() noexcept
{
    for (auto& stage : stages)
        std::fill (stage.ring.begin(), stage.ring.end(), 0.0f);

    plainLows.reset();
    diffusedLows.reset();
}

inline void ChorusWidener::Stage::process (std::span<float> samples) noexcept
{
    const float g = gain; // a copy stays in a register

    while (! samples.empty())
    {
        // Goes only up to the end of the ring at once, so the inner loop needs no check for the
        // wrap.
        const auto untilWrap = std::min (samples.size(), ring.size() - position);
        auto* stored = ring.data() + position;

        for (auto& sample : samples.first (untilWrap))
        {
            // The slot is read before it is overwritten, so what it holds is exactly one ring
            // length old.
            const float output = *stored - g * sample;
            *stored++ = sample + g * output;
            sample = output;
        }

        position = (position + untilWrap) % ring.size();
        samples = samples.subspan (untilWrap);
    }
}

void ChorusWidener::process (std::span<StereoSample> samples, Ramp& amount) noexcept
{
    // Holds one control interval, the most that a call may pass.
    std::array<float, ControlClock::interval> sides;
    const auto diffused = std::span (sides).first (samples.size());

    for (size_t i = 0; i < samples.size(); ++i)
        diffused[i] = 0.5f * (leftOf (samples[i]) - rightOf (samples[i]));

    for (auto& stage : stages)
        stage.process (diffused);

    for (size_t i = 0; i < samples.size(); ++i)
    {
        const float side = 0.5f * (leftOf (samples[i]) - rightOf (samples[i]));
        // Both low-passes run even at an amount of 0, so their states are current when it rises.
        const float highs = side - plainLows.process (side);
        const float diffusedHighs = diffused[i] - diffusedLows.process (diffused[i]);
        const float change = (diffusedHighs - highs) * amount.next();
        // Opposite signs leave the sum of left and right as it was, so the effect disappears in
        // mono.
        samples[i] += makeStereo (change, -change);
    }
}

} // namespace halcyne
