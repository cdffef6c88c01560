// SPDX-License-Identifier: AGPL-3.0-or-later
#include "modulation/RouteMath.h"

#include "modulation/ModulationScales.h"
#include "modulation/ModulationSources.h"

namespace halcyne
{

namespace routeMath
{
namespace
{
// Turns one source value into what a route passes on, in pure functions that keep no state of
// their own. The slew's memory stays with the caller, who hands the last output back in as the
// state of the next call. The route's viaKind decides whether the second half is a slew in time or
// a factor on the depth, and both read viaAmount. The pitch table at the end stands apart and
// works on parameter names alone.
float toUnipolar (float value, float fade = 1.0f) noexcept { return 0.5f * (value + fade); }

/** A unipolar value never reaches its last step, so that n steps are n values. */
float quantise (float value, int steps, bool bipolar) noexcept
{
    const auto numSteps = (float) steps;

    // With 4 steps, 0.8 becomes floor (3.2) / 4 = 0.75, and 1.0 is held at 3 / 4 as well instead
    // of opening a fifth level.
    if (! bipolar && value >= 0.0f)
        return juce::jmin (numSteps - 1.0f, std::floor (numSteps * value)) / numSteps;

    // Bipolar values go to the nearest step and do reach both ends: 4 steps give -1, -0.75 and so
    // on up to 1, nine values in all.
    return std::round (numSteps * value) / numSteps;
}
} // namespace

float applyPolarity (const ModulationRoute& route, float value, float fade) noexcept
{
    if (route.sourceKind == ModulationKind::macro)
        return value;

    // A voice's sources come in their natural range, all others as -1..1.
    const bool isBipolar = route.sourceKind != ModulationKind::voice || isBipolarSource (route.sourceKind, route.sourceIndex);

    if (isBipolar == route.bipolar)
        return value;

    // At a fade of 0.5 a bipolar source swings between -0.5 and 0.5, which gives 0..0.5 here; with
    // a fixed 1 it would hover around 0.5 instead of growing from 0. The other way, 0.25 becomes
    // -0.5, and the fade plays no part.
    return isBipolar ? toUnipolar (value, fade) : 2.0f * value - 1.0f;
}

float snap (const ModulationRoute& route, float value) noexcept
{
    // Steps win over the scale: a route that has both is never snapped to its scale.
    if (route.quantiseSteps > 0)
        return quantise (value, route.quantiseSteps, route.bipolar);

    if (! (route.pitchSpan > 0.0f))
        return quantizeModToScale (value, route.scale, route.scaleOctaves);

    // A whole slot is twice the span; a voice moves its pitch by the span itself.
    const float range = route.sourceKind == ModulationKind::voice ? route.pitchSpan : 2.0f * route.pitchSpan;
    return quantizeModToScaleInRange (value, route.scale, route.scaleOctaves, range, route.pitchSpan);
}

bool hasSlew (const ModulationRoute& route) noexcept
{
    return route.viaKind == ModulationKind::smooth || route.viaKind == ModulationKind::slow;
}

float slewSeconds (ModulationKind kind, float amount) noexcept
{
    constexpr float longestSmooth = 0.5f, longestSlowFall = 4.0f;
    const float limited = juce::jlimit (0.0f, 1.0f, amount);
    // The square gives fine control over short times: an amount of 0.5 is 0.125 s for smooth and 1
    // s for slow.
    return (kind == ModulationKind::slow ? longestSlowFall : longestSmooth) * limited * limited;
}

float slew (const ModulationRoute& route, float value, float state, float seconds) noexcept
{
    constexpr float slowRise = 0.01f;
    float timeConstant = slewSeconds (route.viaKind, route.viaAmount);

    // Without a positive time constant there is nothing to divide by, so the value passes straight
    // through. Written as negations, the tests catch NaN too.
    if (! (timeConstant > 0.0f) || ! (seconds > 0.0f))
        return value;

    // The rise takes the same time at any amount above 0; the amount only sets the fall.
    if (route.viaKind == ModulationKind::slow && value > state)
        timeConstant = slowRise;

    // After one time constant about 37 % of the distance is left. As it goes by elapsed time, a
    // steady value gives the same curve however the time is cut into blocks.
    return value + (state - value) * std::exp (-seconds / timeConstant);
}

bool hasViaSource (const ModulationRoute& route) noexcept
{
    // This is a range test, so it depends on the order of the enumerators in ModulationKind.
    return route.viaKind >= ModulationKind::lfo && route.viaKind <= ModulationKind::voice;
}

float viaLevel (const ModulationRoute& route, float value) noexcept
{
    // Among a voice's own sources the range tells them apart; other routes read all of them as -1..1.
    const bool isUnipolar = route.viaKind == ModulationKind::macro
                            || (route.sourceKind == ModulationKind::voice && route.viaKind == ModulationKind::voice
                                && ! isBipolarSource (route.viaKind, route.viaIndex));

    return juce::jlimit (0.0f, 1.0f, isUnipolar ? value : toUnipolar (value));
}

float depthFactor (const ModulationRoute& route, float level) noexcept
{
    // With an amount of 0.25 the depth moves between 0.75 at level 0 and 1 at level 1; with an
    // amount of 0 the level has no effect.
    return route.viaAmount * level + (1.0f - route.viaAmount);
}
} // namespace routeMath

float pitchRangeForParameterId (const juce::String& id) noexcept
{
    struct Span
    {
        const char* id;
        float semitones;
    };

    // clang-format off
    constexpr Span spans[] { { "synth_osc1_freq", 36.0f },       { "synth_osc1_octave", 24.0f },   { "synth_osc1_fine", 1.0f },
                             { "synth_osc2_freq", 36.0f },       { "synth_osc2_octave", 24.0f },   { "synth_osc2_fine", 1.0f },
                             { "synth_osc3_freq", 36.0f },       { "synth_osc3_octave", 24.0f },   { "synth_osc3_fine", 1.0f },
                             { "particles_centre", 36.0f },      { "particles_child_pitch", 24.0f },
                             { "particles_pitch_drift", 48.0f } };
    // clang-format on

    for (const auto& span : spans)
        if (id == span.id)
            return span.semitones;

    return 0.0f;
}

} // namespace halcyne
