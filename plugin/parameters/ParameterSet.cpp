// SPDX-License-Identifier: AGPL-3.0-or-later
#include "plugin/parameters/ParameterSet.h"

namespace halcyne
{

// Keeps an atomic value beside each descriptor, at the same index. Both arrays keep their size
// after construction, so values can be read and written without a lock. They are stored as given
// and clamped only when read through operator[].
ParameterSet::ParameterSet (std::vector<ParameterDescriptor> descriptorsToUse)
    : descriptors (std::move (descriptorsToUse)), values (std::make_unique<Value[]> (descriptors.size()))
{
    for (size_t i = 0; i < descriptors.size(); ++i)
    {
        values[i].value.store (descriptors[i].defaultValue);
        values[i].lowest = descriptors[i].minValue;
        // std::clamp requires lowest <= highest, so a reversed range of 5..0 becomes 5..5.
        values[i].highest = std::max (descriptors[i].minValue, descriptors[i].maxValue);
    }
}

bool ParameterSet::set (int index, float value) noexcept
{
    if (! juce::isPositiveAndBelow (index, descriptors.size()) || ! std::isfinite (value))
        return false;

    // The exchange stores and fetches the old value in one step, so no other write can slip in
    // between.
    return ! juce::exactlyEqual (values[(size_t) index].value.exchange (value, std::memory_order_relaxed), value);
}

float ParameterSet::get (const juce::String& id) const noexcept
{
    const int index = indexOf (id);
    return index >= 0 ? values[(size_t) index].value.load (std::memory_order_relaxed) : 0.0f;
}

int ParameterSet::indexOf (const juce::String& id) const noexcept
{
    for (size_t i = 0; i < descriptors.size(); ++i)
        if (descriptors[i].id == id)
            return (int) i;

    return -1;
}

} // namespace halcyne
