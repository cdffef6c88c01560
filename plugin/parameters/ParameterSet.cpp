// SPDX-License-Identifier: AGPL-3.0-or-later
#include "plugin/parameters/ParameterSet.h"

namespace halcyne
{

ParameterSet::ParameterSet (std::vector<ParameterDescriptor> descriptorsToUse)
    : descriptors (std::move (descriptorsToUse)), values (std::make_unique<std::atomic<float>[]> (descriptors.size()))
{
    for (size_t i = 0; i < descriptors.size(); ++i)
        values[i].store (descriptors[i].defaultValue);
}

void ParameterSet::set (const juce::String& id, float value) noexcept
{
    const int index = indexOf (id);

    if (index >= 0 && std::isfinite (value))
        values[(size_t) index].store (value, std::memory_order_relaxed);
}

float ParameterSet::get (const juce::String& id) const noexcept
{
    const int index = indexOf (id);
    return index >= 0 ? (*this)[index] : 0.0f;
}

int ParameterSet::indexOf (const juce::String& id) const noexcept
{
    // Ids that come from a copy of our own descriptors share their text, so most calls end in the first loop.
    for (size_t i = 0; i < descriptors.size(); ++i)
        if (descriptors[i].id.getCharPointer().getAddress() == id.getCharPointer().getAddress())
            return (int) i;

    for (size_t i = 0; i < descriptors.size(); ++i)
        if (descriptors[i].id == id)
            return (int) i;

    return -1;
}

} // namespace halcyne
