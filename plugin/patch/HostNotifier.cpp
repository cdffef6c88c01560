// SPDX-License-Identifier: AGPL-3.0-or-later
#include "plugin/patch/HostNotifier.h"

namespace halcyne
{

HostNotifier::HostNotifier (Target& targetToUse) : target (targetToUse) {}

void HostNotifier::setParameter (juce::AudioProcessorParameter& parameter, float normalised)
{
    const PatchEdit edit (*this);

    parameter.setValue (normalised);

    if (std::find (pending.parameters.begin(), pending.parameters.end(), &parameter) == pending.parameters.end())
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

    if (--depth == 0)
        std::swap (batch, pending);

    structureLock.exit();
    send (batch);
}

void HostNotifier::send (Batch& batch)
{
    for (auto* parameter : batch.parameters)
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
