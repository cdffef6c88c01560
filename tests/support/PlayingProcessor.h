// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "processor/TransformerProcessor.h"

#include <memory>

/** A processor with a host around it: it plays blocks, and has a play head that tests set. */
class PlayingProcessor : private juce::AudioPlayHead
{
public:
    explicit PlayingProcessor (halcyne::Edition = halcyne::Edition::effect, double sampleRate = 48000.0, int blockSize = 512);
    ~PlayingProcessor() override;

    halcyne::TransformerProcessor* operator->() const noexcept { return processor.get(); }
    halcyne::TransformerProcessor& operator*() const noexcept { return *processor; }

    /** Plays one block of this signal on all input channels and returns what comes out. */
    juce::AudioBuffer<float> play (const std::vector<float>& input, const juce::MidiBuffer& midi = {});

    /** The same with a constant signal, or silence. */
    juce::AudioBuffer<float> play (float level = 0.0f) { return play (std::vector<float> ((size_t) blockSize, level)); }

    /** Gives a layer exactly these engines, fully wet. */
    void setEngines (int layer, const juce::StringArray& ids);

    /** Sets a parameter of the patch by its pool slot, in 0..1. */
    void set (int poolSlot, float normalised) { processor->getHostParameters().pool (poolSlot).setValueNotifyingHost (normalised); }

    /** The slot of an engine's own parameter. */
    int slotOf (int layer, int engine, const juce::String& id) const;

    /** These set an engine's or a source's own parameter, in its own unit. */
    void setEngineParameter (int layer, int engine, const juce::String& id, float value);
    void setSourceParameter (int layer, const juce::String& id, float value);

    PositionInfo position;
    const int blockSize;

private:
    void setInRun (const halcyne::PoolAllocation&, const juce::String& id, float value);
    juce::Optional<PositionInfo> getPosition() const override { return position; }

    juce::ScopedJuceInitialiser_GUI framework;
    std::unique_ptr<halcyne::TransformerProcessor> processor;
};
