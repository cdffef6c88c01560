// SPDX-License-Identifier: AGPL-3.0-or-later
#include "plugin/TransformerProcessor.h"

#include "ui/editor/TransformerEditor.h"

namespace
{
// Runs both editions through one processor whose only parameter is an output gain: the effect
// scales its input, the instrument scales silence. The edition fixes the buses at construction,
// and isBusesLayoutSupported() and processBlock() rely on that same arrangement. The host's saved
// state is the parameter tree as XML, which getStateInformation() packs and setStateInformation()
// puts back.
juce::AudioProcessorValueTreeState::ParameterLayout createParameterLayout()
{
    juce::AudioProcessorValueTreeState::ParameterLayout layout;
    // In decibels. The ID is also looked up in processBlock() and stored in saved states, so the
    // three must agree.
    layout.add (std::make_unique<juce::AudioParameterFloat> (
        juce::ParameterID { "global_outputLevel", 1 }, "Output Level", juce::NormalisableRange<float> (-24.0f, 24.0f), 0.0f));
    return layout;
}
}

juce::AudioProcessor::BusesProperties TransformerProcessor::busesOf (Edition edition)
{
    const auto stereo = juce::AudioChannelSet::stereo();
    BusesProperties buses;

    if (edition == Edition::effect)
        buses = buses.withInput ("Input", stereo, true);

    // The sidechain is added last and starts disabled. It is input bus 1 of the effect, behind the
    // main input, but bus 0 of the instrument.
    return buses.withOutput ("Output", stereo, true).withInput ("Sidechain", stereo, false);
}

TransformerProcessor::TransformerProcessor (Edition editionToUse)
    : AudioProcessor (busesOf (editionToUse)),
      edition (editionToUse),
      parameters (*this, nullptr, "TRANSFORMER_STATE", createParameterLayout())
{
}

const juce::String TransformerProcessor::getName() const
{
    return identityOf (edition).name;
}

bool TransformerProcessor::isBusesLayoutSupported (const BusesLayout& layout) const
{
    const auto stereo = juce::AudioChannelSet::stereo();

    if (layout.getMainOutputChannelSet() != stereo)
        return false;

    if (edition == Edition::effect && layout.getMainInputChannelSet() != stereo)
        return false;

    // Follows the bus order from busesOf(). The sidechain may be off, mono or stereo, whereas the
    // main buses must be stereo.
    const auto sidechain = layout.getChannelSet (true, edition == Edition::effect ? 1 : 0);
    return sidechain.isDisabled() || sidechain == stereo || sidechain == juce::AudioChannelSet::mono();
}

void TransformerProcessor::prepareToPlay (double, int)
{
}

void TransformerProcessor::releaseResources()
{
}

void TransformerProcessor::processBlock (juce::AudioBuffer<float>& buffer, juce::MidiBuffer&)
{
    const juce::ScopedNoDenormals noDenormals;

    // The instrument has no main input: what its first channels hold is the sidechain.
    if (edition == Edition::instrument)
        buffer.clear();

    auto output = getBusBuffer (buffer, false, 0);
    // 0 dB gives a factor of 1, and 6 dB about 2. Only the channels of the main output are scaled.
    output.applyGain (juce::Decibels::decibelsToGain (parameters.getRawParameterValue ("global_outputLevel")->load()));
}

juce::AudioProcessorEditor* TransformerProcessor::createEditor()
{
    return new TransformerEditor (*this);
}

void TransformerProcessor::getStateInformation (juce::MemoryBlock& destination)
{
    if (const auto xml = parameters.copyState().createXml())
        copyXmlToBinary (*xml, destination);
}

void TransformerProcessor::setStateInformation (const void* data, int size)
{
    // Data that does not unpack to XML, or has another root tag, is ignored, and the current
    // parameters stay.
    if (const auto xml = getXmlFromBinary (data, size); xml != nullptr && xml->hasTagName (parameters.state.getType()))
        parameters.replaceState (juce::ValueTree::fromXml (*xml));
}
