// SPDX-License-Identifier: AGPL-3.0-or-later
#include "plugin/panels/HostAttachment.h"

namespace halcyne
{

// Carries values both ways between a slider and a host parameter. The user's moves reach the
// parameter through sliderValueChanged(), and the watch brings the parameter's changes back
// through showValue(). While showValue() runs, updating keeps the value from being sent to the
// host again; isInGesture pairs each start of a drag with one end.
HostAttachment::HostAttachment (juce::RangedAudioParameter& parameterToUse, juce::Slider& sliderToUse)
    : parameter (parameterToUse), slider (sliderToUse)
{
    const auto& range = parameter.getNormalisableRange();
    slider.setNormalisableRange ({ range.start, range.end, range.interval, range.skew, range.symmetricSkew });
    // getDefaultValue() is normalised from 0 to 1, while the slider works in the parameter's own
    // units.
    slider.setDoubleClickReturnValue (true, parameter.convertFrom0to1 (parameter.getDefaultValue()));
    slider.textFromValueFunction = [&shown = parameter] (double value) { return shown.getText (shown.convertTo0to1 ((float) value), 0); };
    showValue();
    slider.addListener (this);
}

HostAttachment::~HostAttachment()
{
    slider.removeListener (this);
    sliderDragEnded (&slider); // the host would go on waiting for the end of a drag
}

void HostAttachment::showValue()
{
    // The synchronous notification reaches sliderValueChanged() while the flag is still set. An
    // asynchronous one would arrive after the reset and pass for a move by the user.
    const juce::ScopedValueSetter<bool> scope (updating, true);
    slider.setValue (parameter.convertFrom0to1 (parameter.getValue()), juce::sendNotificationSync);
}

void HostAttachment::sliderValueChanged (juce::Slider*)
{
    const float value = parameter.convertTo0to1 ((float) slider.getValue());

    if (! updating && ! juce::exactlyEqual (value, parameter.getValue()))
        parameter.setValueNotifyingHost (value);
}

void HostAttachment::sliderDragStarted (juce::Slider*)
{
    if (! std::exchange (isInGesture, true))
        parameter.beginChangeGesture();
}

void HostAttachment::sliderDragEnded (juce::Slider*)
{
    // Without an open drag this does nothing, so the destructor can call it in any case.
    if (std::exchange (isInGesture, false))
        parameter.endChangeGesture();
}

} // namespace halcyne
