// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_audio_processors/juce_audio_processors.h>

namespace halcyne
{

/** Calls back on the message thread when a host parameter has changed.

    Hosts automate parameters from the audio thread, where posting a message would take a lock. So a watch only takes a
    note there, and one timer looks through the notes of all. Changes made on the message thread are told at once.
*/
class ParameterWatch final : private juce::AudioProcessorParameter::Listener
{
public:
    ParameterWatch (juce::AudioProcessorParameter&, std::function<void()> onChange);
    ~ParameterWatch() override;

private:
    struct Refresher;

    void parameterValueChanged (int, float) override;
    void parameterGestureChanged (int, bool) override {}
    void tellPendingChange();

    juce::AudioProcessorParameter& parameter;
    const std::function<void()> onChange;
    std::atomic<bool> changePending { false };
    const juce::SharedResourcePointer<Refresher> refresher;
};

} // namespace halcyne
