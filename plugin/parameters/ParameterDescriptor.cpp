// SPDX-License-Identifier: AGPL-3.0-or-later
#include "plugin/parameters/ParameterDescriptor.h"

namespace halcyne
{

namespace
{
/** A 32-bit slot value brings 13 back as 12.999999; readers that truncate would then miss it. */
float snapToWholeNumber (float value) noexcept
{
    constexpr float tolerance = 1.0e-4f;
    const float whole = std::round (value);
    return std::abs (value - whole) <= tolerance ? whole : value;
}
} // namespace

float ParameterDescriptor::toNormalised (float value) const noexcept
{
    const float range = maxValue - minValue;

    if (! (range > 0.0f))
        return 0.0f;

    if (! std::isfinite (value))
        value = defaultValue;

    const float proportion = juce::jlimit (0.0f, 1.0f, (value - minValue) / range);
    return juce::exactlyEqual (skew, 1.0f) ? proportion : std::pow (proportion, skew);
}

float ParameterDescriptor::fromNormalised (float normalised) const noexcept
{
    if (! std::isfinite (normalised))
        return defaultValue;

    float proportion = juce::jlimit (0.0f, 1.0f, normalised);

    if (! juce::exactlyEqual (skew, 1.0f) && proportion > 0.0f)
        proportion = std::exp (std::log (proportion) / skew);

    const float value = minValue + (maxValue - minValue) * proportion;
    return isStepped() ? snapToWholeNumber (value) : value;
}

} // namespace halcyne
