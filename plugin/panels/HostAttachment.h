// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/panels/ParameterWatch.h"

namespace halcyne
{

/** Binds a slider to a host parameter with a range of its own, such as a layer's pan. A drag is one gesture.

    The framework's attachment would post a message from the audio thread for every step of an automation.
*/
class HostAttachment final : private juce::Slider::Listener
{
public:
    HostAttachment (juce::RangedAudioParameter&, juce::Slider&);
    ~HostAttachment() override;

private:
    void showValue();
    void sliderValueChanged (juce::Slider*) override;
    void sliderDragStarted (juce::Slider*) override;
    void sliderDragEnded (juce::Slider*) override;

    juce::RangedAudioParameter& parameter;
    juce::Slider& slider;
    bool updating = false, isInGesture = false;
    ParameterWatch watch { parameter, [this] { showValue(); } };
};

} // namespace halcyne
