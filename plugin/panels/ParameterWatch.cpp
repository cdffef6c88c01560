// SPDX-License-Identifier: AGPL-3.0-or-later
#include "plugin/panels/ParameterWatch.h"

#include "theme/FrameTimer.h"

namespace halcyne
{

// One refresher is shared by the watches: the first creates it and it goes with the last. A change
// raises its watch's flag, which is told at once on the message thread and otherwise when the
// timer next goes round.
struct ParameterWatch::Refresher
{
    juce::ListenerList<ParameterWatch> watches;
    FrameTimer timer { [this] { watches.call ([] (ParameterWatch& watch) { watch.tellPendingChange(); }); } };
};

ParameterWatch::ParameterWatch (juce::AudioProcessorParameter& parameterToWatch, std::function<void()> callback)
    : parameter (parameterToWatch), onChange (std::move (callback))
{
    parameter.addListener (this);
    refresher->watches.add (this);
}

ParameterWatch::~ParameterWatch()
{
    refresher->watches.remove (this);
    parameter.removeListener (this);
}

void ParameterWatch::parameterValueChanged (int, float)
{
    changePending.store (true, std::memory_order_release);

    if (juce::MessageManager::existsAndIsCurrentThread())
        tellPendingChange();
}

void ParameterWatch::tellPendingChange()
{
    // However many changes came in, the exchange lets one callback through. The plain load before
    // it spares idle watches the costlier step.
    if (changePending.load (std::memory_order_relaxed) && changePending.exchange (false, std::memory_order_acq_rel))
        onChange();
}

} // namespace halcyne
