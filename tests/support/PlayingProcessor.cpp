// SPDX-License-Identifier: AGPL-3.0-or-later
#include "tests/support/PlayingProcessor.h"

using namespace halcyne;

// Wraps a processor in what a host would supply: a play head, a sample rate and block size, blocks
// of audio under the callback lock, and parameter changes. The object is itself the play head and
// is set before the processor is prepared, so the position that a test writes is what the
// processor reads. Parameters are found by id within a run of pool slots, converted to 0..1 and
// sent through the host parameters, as automation would be. Resources are released before the
// processor is destroyed.
PlayingProcessor::PlayingProcessor (Edition edition, double sampleRate, int blockSizeToUse)
    : blockSize (blockSizeToUse), processor (std::make_unique<TransformerProcessor> (edition))
{
    processor->setPlayHead (this);
    processor->setRateAndBufferSizeDetails (sampleRate, blockSize);
    processor->prepareToPlay (sampleRate, blockSize);
}

PlayingProcessor::~PlayingProcessor()
{
    processor->releaseResources();
}

juce::AudioBuffer<float> PlayingProcessor::play (const std::vector<float>& input, const juce::MidiBuffer& midi)
{
    const int numSamples = (int) input.size();
    // The buffer carries the input in and the output out, so it has two channels even when the
    // processor has no inputs.
    juce::AudioBuffer<float> buffer (juce::jmax (2, processor->getTotalNumInputChannels()), numSamples);

    for (int channel = 0; channel < buffer.getNumChannels(); ++channel)
        std::copy (input.begin(), input.end(), buffer.getWritePointer (channel));

    // processBlock() may change the events, and the caller's are const.
    auto events = midi;
    const juce::ScopedLock lock (processor->getCallbackLock());
    processor->processBlock (buffer, events);
    return buffer;
}

int PlayingProcessor::slotOf (int layer, int engine, const juce::String& id) const
{
    return processor->getEngineParamRun (layer, engine).slotOf (id);
}

void PlayingProcessor::setEngineParameter (int layer, int engine, const juce::String& id, float value)
{
    setInRun (processor->getEngineParamRun (layer, engine), id, value);
}

void PlayingProcessor::setSourceParameter (int layer, const juce::String& id, float value)
{
    setInRun (processor->getPatch().getLayer (layer).source.allocation, id, value);
}

// The descriptors are counted from the start of the run: slot 12 of a run that starts at 10 has
// descriptors[2]. The id must belong to the run, as the index is not checked.
void PlayingProcessor::setInRun (const halcyne::PoolAllocation& allocation, const juce::String& id, float value)
{
    const int slot = allocation.slotOf (id);
    set (slot, allocation.descriptors[(size_t) (slot - allocation.start)].toNormalised (value));
}

void PlayingProcessor::setEngines (int layer, const juce::StringArray& ids)
{
    // Counted before anything is added. The new engines go behind the old ones, so removing index
    // 0 this many times leaves just the new: A, B becomes A, B, C and then C.
    const int numOld = processor->getNumEngines (layer);

    for (const auto& id : ids)
        processor->addEngine (layer, id);

    for (int i = 0; i < numOld; ++i)
        processor->removeEngine (layer, 0);

    // Comes last, because the removals shift the indices that the mix parameters are looked up by.
    for (int i = 0; i < processor->getNumEngines (layer); ++i)
        set (poolSlotFromId (processor->getEngineMixParamId (layer, i)), 1.0f);
}
