// SPDX-License-Identifier: AGPL-3.0-or-later
#include "plugin/patch/HostNotifier.h"

namespace halcyne
{

HostNotifier::HostNotifier (Target& targetToUse) : target (targetToUse) {}

void HostNotifier::setParameter (juce::AudioProcessorParameter& parameter, float normalised)
{
    // With no edit open around it, this one is the outermost, and the host is told as soon as the
    // method ends.
    const PatchEdit edit (*this);

    parameter.setValue (normalised);

    pending.parameters.push_back (&parameter);
}

void HostNotifier::note (unsigned notices)
{
    const PatchEdit edit (*this);
    pending.notices |= notices;
}

void HostNotifier::open()
{
    structureLock.enter();
    ++depth;
}

void HostNotifier::close()
{
    Batch batch;

    // An inner edit leaves its batch empty, so its send() tells nothing. The outermost takes all
    // that is pending while the lock still guards it.
    if (--depth == 0)
        std::swap (batch, pending);

    structureLock.exit();
    send (batch);
}

void HostNotifier::send (Batch& batch)
{
    // Repeats are dropped here and not as they come: that is often under the callback lock.
    auto& parameters = batch.parameters;
    // Sorting brings repeats next to each other, which std::unique needs. The value is read only
    // when it is sent, so a parameter set to 0.2 and then 0.7 is told once, as 0.7.
    std::ranges::sort (parameters, {}, &juce::AudioProcessorParameter::getParameterIndex);
    parameters.erase (std::unique (parameters.begin(), parameters.end()), parameters.end());

    for (auto* parameter : parameters)
        parameter->sendValueChangedMessageToListeners (parameter->getValue());

    if ((batch.notices & namesChanged) != 0)
        target.tellParameterNamesChanged();

    if ((batch.notices & latencyChanged) != 0)
        target.tellLatencyChanged();

    if ((batch.notices & dirtyStateChanged) != 0)
        target.tellDirtyStateChanged();

    if ((batch.notices & patchChanged) != 0)
        target.tellPatchChanged();
}

} // namespace halcyne
