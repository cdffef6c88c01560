// SPDX-License-Identifier: AGPL-3.0-or-later
#include "modulation/RouteMath.h"

#include "modulation/ModulationScales.h"

namespace halcyne
{

namespace routeMath
{
float toUnipolar (float value, ModulationKind kind) noexcept
{
    return kind == ModulationKind::macro ? value : value * 0.5f + 0.5f;
}

float quantise (float value, int steps, bool bipolar) noexcept
{
    const auto numSteps = (float) steps;

    if (! bipolar && value >= 0.0f)
        return juce::jmin (numSteps - 1.0f, std::floor (numSteps * value)) / numSteps;

    return std::round (numSteps * value) / numSteps;
}

float snap (float value, const ModulationRoute& route) noexcept
{
    if (route.quantiseSteps > 0)
        return quantise (value, route.quantiseSteps, route.bipolar);

    if (route.scale <= 0)
        return value;

    return route.pitchSpan > 0.0f
               ? quantizeModToScaleInRange (value, route.scale, route.scaleOctaves, 2.0f * route.pitchSpan, route.pitchSpan)
               : quantizeModToScale (value, route.scale, route.scaleOctaves);
}

float slew (float value, float state, ModulationKind via, float amount, float blockSeconds) noexcept
{
    constexpr float smoothSeconds = 0.5f;
    constexpr float slowFallSeconds = 4.0f;
    constexpr float slowRiseSeconds = 0.01f;

    const float a = juce::jlimit (0.0f, 1.0f, amount);
    float seconds = (via == ModulationKind::smooth ? smoothSeconds : slowFallSeconds) * a * a;

    if (! (seconds > 0.0f) || ! (blockSeconds > 0.0f))
        return value;

    if (via == ModulationKind::slow && value > state)
        seconds = slowRiseSeconds;

    return state + (value - state) * (1.0f - std::exp (-blockSeconds / seconds));
}

float viaFactor (float viaValue, ModulationKind viaKind, float amount) noexcept
{
    return amount * juce::jlimit (0.0f, 1.0f, toUnipolar (viaValue, viaKind)) + (1.0f - amount);
}
} // namespace routeMath

float pitchRangeForParameterId (const juce::String& id) noexcept
{
    struct Span
    {
        const char* id;
        float semitones;
    };

    constexpr Span spans[] { { "synth_osc1_freq", 36.0f },      { "synth_osc1_octave", 24.0f },
                             { "synth_osc1_fine", 1.0f },       { "synth_osc2_freq", 36.0f },
                             { "synth_osc2_octave", 24.0f },    { "synth_osc2_fine", 1.0f },
                             { "synth_osc3_freq", 36.0f },      { "synth_osc3_octave", 24.0f },
                             { "synth_osc3_fine", 1.0f },       { "particles_centre", 36.0f },
                             { "particles_pitch_drift", 48.0f }, { "particles_child_pitch", 24.0f } };

    for (const auto& span : spans)
        if (id == span.id)
            return span.semitones;

    return 0.0f;
}

} // namespace halcyne
