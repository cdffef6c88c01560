// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/panels/PanelControls.h"
#include "synth/sources/sampler/SamplePlayer.h"
#include "ui/synth/SourceViews.h"

namespace halcyne
{

inline const juce::Colour sampleAccent { 0xff44ccbb };

/** What every view of a sample player holds: the player, and its parameters as the host has them, without modulation. */
class SampleLink
{
public:
    explicit SampleLink (const SourceViewContext&);

    const juce::String& keyOf (SampleParameter parameter) const { return bindings[(size_t) parameter].key; }
    juce::AudioProcessorParameter& getHostParameter (SampleParameter) const;

    float get (SampleParameter) const;
    int getInt (SampleParameter parameter) const { return juce::roundToInt (get (parameter)); }

    /** One gesture of the user's. */
    void set (SampleParameter, float value) const;

    /** Inside a gesture that the caller has begun. */
    void setDuringGesture (SampleParameter, float value) const;

    TransformerProcessor& processor;
    juce::AudioProcessorValueTreeState& tree;
    DesignSystem& theme;
    SamplePlayer& player;
    const ParameterBindings bindings;
};

} // namespace halcyne
