// SPDX-License-Identifier: AGPL-3.0-or-later
#include "plugin/parameters/ParameterDescriptor.h"

namespace halcyne
{

namespace
{
/** A 32-bit slot value brings 13 back as 12.999999; readers that truncate would then miss it. */
template <typename Number>
Number snapToWholeNumber (Number value) noexcept
{
    // 12.99995 becomes 13, while 12.9 keeps its fraction.
    constexpr Number tolerance = Number (1.0e-4);
    const Number whole = std::round (value);
    return std::abs (value - whole) <= tolerance ? whole : value;
}

template <typename Number>
Number toUnit (const ParameterDescriptor& parameter, float normalised) noexcept
{
    // jlimit would let NaN through, so this has to come before it.
    if (! std::isfinite (normalised))
        return parameter.defaultValue;

    Number proportion = juce::jlimit (0.0f, 1.0f, normalised);

    // Undoes the power in toNormalised() as exp (log (p) / skew): with skew 0.5, a slot value of
    // 0.5 gives 0.25. Zero stays out because its logarithm is minus infinity.
    if (! juce::exactlyEqual (parameter.skew, 1.0f) && proportion > 0)
        proportion = std::exp (std::log (proportion) / parameter.skew);

    // Widening maxValue first makes the whole sum run in Number, so the double version loses no
    // digits to float.
    const Number value = parameter.minValue + (Number (parameter.maxValue) - parameter.minValue) * proportion;
    return parameter.isStepped() ? snapToWholeNumber (value) : value;
}
} // namespace

float ParameterDescriptor::toNormalised (double value) const noexcept
{
    const double range = (double) maxValue - minValue;

    // Written as a negation so that a NaN range ends here too, along with empty and reversed ones.
    if (! (range > 0.0))
        return 0.0f;

    if (! std::isfinite (value))
        value = defaultValue;

    const double proportion = juce::jlimit (0.0, 1.0, (value - minValue) / range);
    // With a range of 0..100 and skew 0.5, the value 25 becomes 0.25 and then 0.5.
    return (float) (juce::exactlyEqual (skew, 1.0f) ? proportion : std::pow (proportion, (double) skew));
}

float ParameterDescriptor::fromNormalised (float normalised) const noexcept
{
    return toUnit<float> (*this, normalised);
}

double ParameterDescriptor::fromNormalisedExactly (float normalised) const noexcept
{
    return toUnit<double> (*this, normalised);
}

} // namespace halcyne
