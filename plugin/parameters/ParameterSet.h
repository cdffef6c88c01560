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

    /** Ids that no descriptor has are ignored, and so are values that are not finite. */
    void set (const juce::String& id, float value) noexcept;

    /** 0 for an unknown id. */
    float get (const juce::String& id) const noexcept;

    /** The place of the descriptor with this id, or -1. */
    int indexOf (const juce::String& id) const noexcept;

    template <typename Index>
    float operator[] (Index index) const noexcept
    {
        return values[(size_t) index].load (std::memory_order_relaxed);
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
    const std::vector<ParameterDescriptor> descriptors;
    const std::unique_ptr<std::atomic<float>[]> values;
};

} // namespace halcyne
