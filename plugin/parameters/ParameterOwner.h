// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/parameters/ParameterSet.h"

namespace halcyne
{

/** What engines, sources and modulators have in common: parameters, in the order of their slots in the pool.

    The audio path sets them by index, through PushedValues, and only those that have changed in the pool. Ids are for
    files, hosts and tests.
*/
class ParameterOwner
{
public:
    virtual ~ParameterOwner() = default;

    const std::vector<ParameterDescriptor>& getParameterDescriptors() const noexcept { return parameters.getDescriptors(); }

    /** For everybody but the audio path. It holds until that one's next run, which brings back what the pool and the
        modulation say: what is to last goes into the pool as well. */
    void setParameter (int index, float value) noexcept
    {
        receive (index, value);
        isOverwritten = true;
    }

    void setParameter (const juce::String& id, float value) noexcept { setParameter (parameters.indexOf (id), value); }
    float getParameter (const juce::String& id) const noexcept { return parameters.get (id); }

    /** For the owner's own views, which read them by the owner's enum. */
    const ParameterSet& getParameters() const noexcept { return parameters; }

protected:
    explicit ParameterOwner (std::vector<ParameterDescriptor> descriptors) : parameters (std::move (descriptors)) {}

    /** A parameter has another value than before. Mostly on the audio thread. */
    virtual void parameterChanged (int /*index*/) noexcept {}

    ParameterSet parameters;

private:
    friend class PushedValues;

    void receive (int index, float value) noexcept
    {
        if (parameters.set (index, value))
            parameterChanged (index);
    }

    std::atomic<bool> isOverwritten { false };
};

} // namespace halcyne
