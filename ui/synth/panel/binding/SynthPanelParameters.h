// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/parameters/ParameterPool.h"
#include "synth/engine/SynthBasics.h"

#include <unordered_map>

namespace halcyne
{

/** One parameter of a synthesiser as its views read and write it, in its own unit. Cheap to copy and to keep.

    Every write is one gesture, so hosts record it and the patch counts as changed. One that was not found reads 0 and
    writes nothing; neither does one whose slot has gone to another owner.
*/
class BoundSynthParam
{
public:
    BoundSynthParam() = default;
    BoundSynthParam (PoolParameter& p, const ParameterDescriptor& d) : parameter (&p), descriptor (&d), generation (p.getGeneration()) {}

    bool isBound() const noexcept { return parameter != nullptr; }
    int getSlot() const noexcept { return isBound() ? parameter->getSlot() : -1; }
    const ParameterDescriptor& getDescriptor() const noexcept;
    juce::StringArray getChoices() const;

    float getNormalised() const noexcept { return isBound() ? parameter->get() : 0.0f; }
    float get() const noexcept { return getDescriptor().fromNormalised (getNormalised()); }
    int getIndex() const noexcept { return (int) std::lround (get()); }
    bool isOn() const noexcept { return get() >= 0.5f; }

    /** Of a percentage: 0.5 for 50 %. */
    float getFraction() const noexcept { return get() * 0.01f; }

    void setNormalised (float) const;
    void set (float value) const { setNormalised (getDescriptor().toNormalised (value)); }
    void setIndex (int index) const { set ((float) index); }
    void setToDefault() const { set (getDescriptor().defaultValue); }

    /** From anything that is on to off, and from off to the top of the range. */
    void flip() const { setNormalised (isOn() ? 0.0f : 1.0f); }

    /** To the next whole number, and from the last to the first. */
    void stepOn() const;

private:
    PoolParameter* parameter = nullptr;
    const ParameterDescriptor* descriptor = nullptr;
    juce::uint32 generation = 0;
};

/** Finds a synthesiser's parameters by their ids. What it hands out must not outlive it. */
class SynthPanelParameters
{
public:
    SynthPanelParameters (juce::AudioProcessorValueTreeState&, ParameterBindings);

    BoundSynthParam operator[] (const juce::String& id) const;

    /** Oscillators count from 0: (1, "_offset") is "synth_osc2_offset". */
    static juce::String oscillatorId (int oscillator, const juce::String& suffix);
    BoundSynthParam ofOscillator (int oscillator, const juce::String& suffix) const { return (*this)[oscillatorId (oscillator, suffix)]; }

    /** The same for its channel of the mixer: (1, "_level") is "synth_mix_osc2_level". */
    BoundSynthParam ofChannel (int oscillator, const juce::String& suffix) const;

    OscMode getMode (int oscillator) const noexcept;

    juce::AudioProcessorValueTreeState& getTree() const noexcept { return tree; }
    const ParameterBindings& getBindings() const noexcept { return bindings; }

private:
    juce::AudioProcessorValueTreeState& tree;
    const ParameterBindings bindings;
    std::unordered_map<juce::String, BoundSynthParam> byId;
    PerOscillator<BoundSynthParam> modes;

    JUCE_DECLARE_NON_COPYABLE (SynthPanelParameters)
};

/** 0..2 for an id of an oscillator or of its channel in the mixer, else -1. */
int oscIndexOfId (const juce::String& id);

/** True for the few knobs that move in steps, which the voices can't modulate. */
bool isDiscreteSynthParameter (const juce::String& id);

/** True when the knob of this parameter offers the sources that each voice has for itself. */
bool isSynthModTarget (const juce::String& id);

} // namespace halcyne
