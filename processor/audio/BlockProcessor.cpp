// SPDX-License-Identifier: AGPL-3.0-or-later
#include "processor/audio/BlockProcessor.h"

#include "plugin/services/VoicePool.h"

namespace halcyne
{

BlockProcessor::BlockProcessor (const Links& linksToUse)
    : links (linksToUse),
      notes (links.patch, links.modulation, meters),
      renderer ({ links.patch, links.parameters, links.modulation, meters }),
      master (links.parameters)
{
}

void BlockProcessor::prepare (double newSampleRate)
{
    sampleRate = newSampleRate;
    transport.prepare (sampleRate);
    renderer.prepare();
    master.prepare (sampleRate);
    bypass.prepare();
    seam.prepare (sampleRate);
    meters.limiterTripped.store (0.0f);
    latency.store (computeLatencyReport (links.patch).total);
}

void BlockProcessor::patchChanged() noexcept
{
    renderer.patchChanged();
    isAtSeam = true;
}

void BlockProcessor::patchWasReplaced() noexcept
{
    renderer.patchWasReplaced();
    master.patchWasReplaced();
    requestEnginesReset();
}

//==============================================================================
void BlockProcessor::process (const Block& block)
{
    const juce::ScopedNoDenormals noDenormals;

    if (block.position != nullptr)
        transportChanged (transport.update (*block.position, block.audio.getNumSamples()));

    if (block.audio.getNumSamples() == 0) // the host only wants its parameters and events to arrive
    {
        dispatchNotes (block, 0, 0);
        runModulation (nullptr, nullptr, 0);
    }

    for (int first = 0; first < block.audio.getNumSamples(); first += LayerRenderer::maxRun)
    {
        const int numSamples = juce::jmin (LayerRenderer::maxRun, block.audio.getNumSamples() - first);
        processRun (block, first, numSamples);
        transport.advance (numSamples);
    }
}

void BlockProcessor::processRun (const Block& block, int first, int n)
{
    copySidechain (block, first, n);

    if (links.isInstrument) // its buffer holds the sidechain
        block.audio.clear (first, n);

    float* left = block.audio.getWritePointer (0, first);
    float* right = block.audio.getWritePointer (block.audio.getNumChannels() > 1 ? 1 : 0, first);

    bypass.keepInput (left, right, n, getLatency());
    const bool isHeard = ! bypass.isSettled (block.bypassed);

    if (isHeard && (enginesResetRequested.exchange (false) || bypass.isEnding (block.bypassed)))
        resetEngines();

    if (bypass.isStarting (block.bypassed))
        notes.allNotesOff (true, 0);

    dispatchNotes (block, first, n);

    if (isHeard)
        render (left, right, n);
    else
        meters.showBypassedInput (left, right, n);

    bypass.process (block.bypassed, left, right, n);
    seam.process (std::exchange (isAtSeam, false) && isHeard, left, right, n);
    meters.output.write (left, right, n);
}

/** While bypassed it still follows pedals and wheels, so that none is stuck afterwards. */
void BlockProcessor::dispatchNotes (const Block& block, int first, int n)
{
    if (links.isInstrument)
        notes.dispatch (block.midi,
                        { .firstSample = first,
                          .numSamples = n,
                          .endsBlock = first + n == block.audio.getNumSamples(),
                          .startsNotes = ! block.bypassed });
}

void BlockProcessor::copySidechain (const Block& block, int first, int n) noexcept
{
    hasSidechain = block.numSidechainChannels > 0;

    for (size_t channel = 0; channel < sidechain.size() && hasSidechain; ++channel)
    {
        const int source = block.firstSidechainChannel + juce::jmin ((int) channel, block.numSidechainChannels - 1);
        std::copy_n (block.audio.getReadPointer (source, first), n, sidechain[channel].begin());
    }
}

void BlockProcessor::render (float* left, float* right, int n)
{
    master.applyInputGain (left, right, n);
    samples::clearNonFinite (left, n);
    samples::clearNonFinite (right, n);
    meters.input.write (left, right, n);

    runModulation (left, right, n);
    startSources (n);
    renderLayers (left, right, n);
    master.processOutput (left, right, n, meters.limiterTripped);
}

//==============================================================================
void BlockProcessor::transportChanged (Transport::Change change)
{
    if (change == Transport::Change::none)
        return;

    resetEngines();

    const bool started = change == Transport::Change::started;

    if (started)
        links.modulation.retriggerLfos();
    else
        notes.allNotesOff (false, 0);

    for (int i = 0; i < links.patch.getNumLayers(); ++i)
    {
        auto& layer = links.patch.getLayer (i);

        if (layer.source.object != nullptr)
            started ? layer.source.object->transportStarted() : layer.source.object->transportStopped();

        for (auto& slot : layer.engines)
            if (slot.modifier.sample != nullptr)
                started ? slot.modifier.sample->transportStarted() : slot.modifier.sample->transportStopped();
    }
}

void BlockProcessor::resetEngines()
{
    isAtSeam = true;

    for (int i = 0; i < links.patch.getNumLayers(); ++i)
    {
        auto& layer = links.patch.getLayer (i);

        if (layer.source.object != nullptr)
            layer.source.object->reset();

        for (int slot = 0; slot < layer.numEngines; ++slot)
        {
            layer.engines[(size_t) slot].engine->reset();

            if (auto& sample = layer.engines[(size_t) slot].modifier.sample)
                sample->reset();
        }
    }
}

void BlockProcessor::runModulation (const float* left, const float* right, int n)
{
    ModulatorBlockContext context;
    context.tempoBpm = transport.getTempo();
    context.sampleRate = sampleRate;
    context.numSamples = n;
    context.isPlaying = transport.isPlaying();
    context.ppqPosition = transport.getPpqPosition();
    context.inputLeft = left;
    context.inputRight = right;
    context.inputSamples = n;
    context.numLayers = links.patch.getNumLayers();

    for (int i = 0; i < context.numLayers; ++i)
    {
        const auto output = renderer.getOutput (i);
        context.layerLeft[(size_t) i] = output.left;
        context.layerRight[(size_t) i] = output.right;
        context.layerSamples[(size_t) i] = output.numSamples;
    }

    if (hasSidechain)
    {
        context.sidechainLeft = sidechain[0].data();
        context.sidechainRight = sidechain[1].data();
        context.sidechainSamples = n;
    }

    links.modulation.process (context, links.parameters);
}

SourceBlock BlockProcessor::describeRun (int n) const noexcept
{
    SourceBlock block;
    block.numSamples = n;
    block.sampleRate = sampleRate;
    block.tempo = transport.getTempo();
    block.steadyTempo = transport.getSteadyTempo();
    block.timeSignatureNumerator = transport.getNumerator();
    block.timeSignatureDenominator = transport.getDenominator();
    block.ppqPosition = transport.getPpqPosition();
    block.lastBarStart = transport.getLastBarStart();
    block.isPlaying = transport.isPlaying();
    block.modulation = links.modulation.getUnipolarValues();
    block.lfo1Phase = links.modulation.getModulator (0).getMonitorValue();

    if (hasSidechain)
    {
        block.sidechainLeft = sidechain[0].data();
        block.sidechainRight = sidechain[1].data();
    }

    return block;
}

void BlockProcessor::startSources (int n)
{
    const VoicePool::Turn turn (links.voicePool);
    auto block = describeRun (n);
    bool hasVoices = false;

    const auto start = [&] (AudioSource& source, const PoolAllocation& run, unsigned wantedOscillators)
    {
        block.firstSlot = run.start;
        block.wantedOscillators = wantedOscillators;
        renderer.pushParameters (run, source);
        source.startBlock (block);
        hasVoices = links.modulation.copyVoiceValues (source) || hasVoices;
    };

    for (int i = 0; i < links.patch.getNumLayers(); ++i)
    {
        auto& layer = links.patch.getLayer (i);

        if (layer.source.object != nullptr)
            start (*layer.source.object, layer.source.run, findWantedOscillators (i));

        for (auto& slot : layer.engines)
            if (slot.modifier.sample != nullptr)
                start (*slot.modifier.sample, slot.modifier.run, 0);
    }

    if (! hasVoices)
        links.modulation.clearVoiceValues();
}

unsigned BlockProcessor::findWantedOscillators (int layer) const noexcept
{
    unsigned wanted = 0;

    for (int i = 0; i < links.patch.getNumLayers(); ++i)
        if (const auto& from = links.patch.getLayer (i).source.from;
            from.type == SourceType::synthOscillator && from.layer == layer)
            wanted |= 1u << from.oscillator;

    return wanted;
}

void BlockProcessor::renderLayers (float* left, float* right, int n)
{
    const int numLayers = links.patch.getNumLayers();
    const int numStages = renderer.startRun ({ .numSamples = n,
                                               .sampleRate = sampleRate,
                                               .tempo = transport.getTempo(),
                                               .isPlaying = transport.isPlaying(),
                                               .inputLeft = left,
                                               .inputRight = right,
                                               .sidechainLeft = hasSidechain ? sidechain[0].data() : nullptr,
                                               .sidechainRight = hasSidechain ? sidechain[1].data() : nullptr });

    latency.store (renderer.getLatency().total, std::memory_order_relaxed);

    for (int stage = 0; stage < numStages; ++stage)
    {
        std::array<int, maxLayers> jobs;
        int numJobs = 0;

        for (int i = 0; i < numLayers; ++i)
            if (renderer.getStage (i) == stage)
                jobs[(size_t) numJobs++] = i;

        auto job = [&] (int index) { renderer.render (jobs[(size_t) index]); };
        links.layerPool.parallelFor (numJobs, job);
    }

    renderer.finishRun();

    std::fill_n (left, n, 0.0f);
    std::fill_n (right, n, 0.0f);

    for (int i = 0; i < numLayers; ++i)
    {
        const auto mix = renderer.getMix (i);
        juce::FloatVectorOperations::add (left, mix.left, n);
        juce::FloatVectorOperations::add (right, mix.right, n);
    }
}

} // namespace halcyne
