// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/parameters/ParameterDescriptor.h"

#include <atomic>
#include <memory>

namespace halcyne
{

/** The parameters of one engine, source or modulator: their descriptors and, beside them, the current values.

    An owner names its parameters with an enum in the descriptors' order and reads them by it:
    @code const float cutoff = parameters[Parameter::cutoff]; @endcode
    Values are atomic, so panels may read them while the audio thread writes.
*/
class ParameterSet
{
public:
    explicit ParameterSet (std::vector<ParameterDescriptor>);

    const std::vector<ParameterDescriptor>& getDescriptors() const noexcept { return descriptors; }

    /** True when the value has changed. Indices that no descriptor has are ignored, and so are values that are not finite. */
    bool set (int index, float value) noexcept;

    /** The value as it was set; 0 for an unknown id. */
    float get (const juce::String& id) const noexcept;

    /** The place of the descriptor with this id, or -1. */
    int indexOf (const juce::String& id) const noexcept;

    /** Always within the parameter's range, whatever was set. */
    template <typename Index>
    float operator[] (Index index) const noexcept
    {
        const auto& [value, lowest, highest] = values[(size_t) index];
        return std::clamp (value.load (std::memory_order_relaxed), lowest, highest);
    }

    /** The value of a choice, a switch or a count, as the nearest whole number. */
    template <typename Index>
    int getInt (Index index) const noexcept
    {
        return juce::roundToInt ((*this)[index]);
    }

    /** The value of a percentage, as a share of 1. */
    template <typename Index>
    float getShare (Index index) const noexcept
    {
        return (*this)[index] * 0.01f;
    }

    template <typename Index>
    bool isOn (Index index) const noexcept
    {
        return (*this)[index] >= 0.5f;
    }

private:
    struct Value
    {
        std::atomic<float> value;
        float lowest, highest;
    };

    const std::vector<ParameterDescriptor> descriptors;
    const std::unique_ptr<Value[]> values;
};

} // namespace halcyne
