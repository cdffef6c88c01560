// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/parameters/HostParameters.h"

/** All host parameters without the rest of the plug-in, for panels to bind to. */
struct PatchParameters
{
    juce::AudioProcessorGraph processor;
    juce::AudioProcessorValueTreeState tree { processor, nullptr, "Parameters", halcyne::HostParameters::createLayout() };
    halcyne::HostParameters parameters { tree };
};

/** Writes down what the host hears of a parameter: "[0.5]" is one gesture with one value. */
class HostRecord : private juce::AudioProcessorParameter::Listener
{
public:
    explicit HostRecord (juce::AudioProcessorParameter& p) : parameter (p) { parameter.addListener (this); }
    ~HostRecord() override { parameter.removeListener (this); }

    juce::String text;

private:
    void parameterValueChanged (int, float value) override { text << juce::String (value, 3); }
    void parameterGestureChanged (int, bool isStarting) override { text << (isStarting ? "[" : "]"); }

    juce::AudioProcessorParameter& parameter;
};
