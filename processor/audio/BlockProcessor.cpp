// SPDX-License-Identifier: AGPL-3.0-or-later
#include "processor/audio/BlockProcessor.h"

#include "dsp/SampleMath.h"
#include "plugin/services/VoicePool.h"
#include "plugin/transformer/BounceFollower.h"
#include "processor/audio/ziduraze/ZidurazeSection.h"

namespace halcyne
{

namespace
{
// Takes the host's block through the whole signal path. process() first passes a transport change
// on to engines, modulation and sources, then cuts the block into runs and advances the transport
// and streamPosition after each. processRun() cleans and keeps the input, steps the modulation,
// dispatches notes, renders sources and stages, and lets the bypass have the last word. Resets are
// only asked for through atomics, and resetWhereDue() carries them out at the next heard run or
// empty block, before any note of it is dispatched.
template <typename Function>
void forEachSource (ProcessorLayer& layer, Function&& function)
{
    if (layer.source.object != nullptr)
        function (*layer.source.object);

    for (auto& slot : layer.engines)
        if (slot.modifier.sample != nullptr)
            function (*slot.modifier.sample);
}

/** What still sounds ends without a click, and the engines take up what goes on as new ones do. */
void resetEnginesOf (ProcessorLayer& layer, bool soundGoesOn)
{
    layer.memory.isAtSeam = true;

    for (auto& slot : layer.getChain())
    {
        slot.engine->reset();
        // Only ever adds the mark: an engine that is already new stays so over a silent input.
        slot.memory.isNew |= slot.memory.inputSeam.isSounding();

        if (soundGoesOn)
            slot.engine->joinSound();
    }
}

/** Or the first beat of a song would fade in out of them. */
void forgetTailsOf (ProcessorLayer& layer) noexcept
{
    layer.memory.chainSeam.forgetTail();

    for (auto& slot : layer.getChain())
        slot.memory.inputSeam.forgetTail();
}

// Only engines that are BounceFollowers take part. render() calls this in a bounce alone, where a
// block may wait. The parameters go first, so that the follower catches up with the values of this
// run.
void letEnginesCatchUp (ProcessorLayer& layer, LayerRenderer& renderer, int numSamples)
{
    for (auto& slot : layer.getChain())
    {
        if (auto* follower = dynamic_cast<BounceFollower*> (slot.engine.get()))
        {
            renderer.pushParameters (slot.parameterSlots, *slot.engine);
            follower->catchUp (numSamples);
        }
    }
}
} // namespace

// Members are built in the order of the header, so transport and meters have to stay declared
// before the members that are handed them, and renderer before stages. The ziduraze pointer is
// null unless this is an instrument, hence the test at each use.
BlockProcessor::BlockProcessor (const Links& linksToUse)
    : links (linksToUse),
      notes (links.patch, links.modulation, meters),
      renderer ({ links.patch, links.parameters, links.modulation, meters }),
      stages (renderer, links.layerPool),
      master (links.parameters),
      ziduraze (links.isInstrument ? std::make_unique<ZidurazeSection> (links.patch, transport) : nullptr)
{
}

// Defaulted here because the header only forward-declares ZidurazeSection, and unique_ptr needs
// the complete type to delete it.
BlockProcessor::~BlockProcessor() = default;

void BlockProcessor::prepare (double newSampleRate)
{
    sampleRate = newSampleRate;
    // With the position at 0 the first run starts on a multiple of maxRunLength and so steps the
    // modulation.
    streamPosition = samplesSinceModulationStep = 0;
    transport.prepare (sampleRate);
    renderer.prepare();
    master.prepare (sampleRate);
    bypass.prepare (sampleRate);
    seam.reset();
    liveInput.reset();
    liveSidechain.reset();
    meters.limiterTripped.store (0.0f);
    // Worked out from the patch, so that getLatency() has an answer before anything was rendered.
    latency.store (computeLatencyReport (links.patch).total);

    if (ziduraze != nullptr)
        ziduraze->prepare (sampleRate);
}

void BlockProcessor::release() noexcept
{
    if (ziduraze != nullptr)
        ziduraze->release();
}

void BlockProcessor::patchChanged() noexcept
{
    renderer.patchChanged();
    modulationIsDue = true; // the offsets may be meant for former owners of the slots
    latency.store (computeLatencyReport (links.patch).total);
}

void BlockProcessor::streamWasStopped() noexcept
{
    // 0 means that the stream is running, so a counter that happens to read 0 is stored as 1.
    stopTime.store (juce::jmax (1u, juce::Time::getMillisecondCounter()));
    requestEnginesReset();
}

void BlockProcessor::patchWasReplaced() noexcept
{
    renderer.patchWasReplaced();
    fadeInLiveSound();
    master.patchWasReplaced();
    seam.markSeam (sampleRate);
    requestEnginesReset();
    // Taken up by the next startSources(), where it counts only if the song plays.
    joinsSong = true;
}

//==============================================================================
void BlockProcessor::process (const Block& block)
{
    const juce::ScopedNoDenormals noDenormals;
    const int numSamples = block.audio.getNumSamples();
    isOffline = block.isOffline;

    if (block.position != nullptr)
        transportChanged (transport.update (*block.position, numSamples, isOffline));

    if (numSamples == 0) // the host only wants its parameters and events to arrive
    {
        resetWhereDue (false); // or the next block would end the notes that come now
        dispatchNotes (block, 0, 0);
        // Reports that no time has passed, unlike stepModulation(), which reports at least one
        // sample.
        links.modulation.process (describeTime (0), links.parameters);
        return;
    }

    // The exchange makes this happen once per change. An empty block has returned above and leaves
    // the flag for the next block with samples.
    if (std::exchange (isAtTransportChange, false))
        resetEnginesAtTransportChange (block);

    for (int first = 0; first < numSamples;)
    {
        const int n = findRunLength (block, first);
        processRun (block, first, n);
        transport.advance (n);
        streamPosition += n;
        first += n;
    }

    meters.finishBlock();
}

// Suppose maxRunLength were 32 and streamPosition 40 at first = 0: 40 % 32 is 8, so the run ends
// at sample 24 at the latest, or at 10 if a note event lies there. The search starts at first + 1,
// so an event on the first sample cannot make an empty run and stall the loop. No run exceeds
// maxRunLength, which the fixed run buffers rely on.
int BlockProcessor::findRunLength (const Block& block, int first) const noexcept
{
    const int end = juce::jmin (block.audio.getNumSamples(), first + maxRunLength - (int) (streamPosition % maxRunLength));
    return NoteDispatcher::findNoteEvent (block.midi, first + 1, end) - first;
}

void BlockProcessor::processRun (const Block& block, int first, int n)
{
    // Has to come before the clear below, which would wipe the sidechain too.
    copySidechain (block, first, n);

    if (links.isInstrument) // its buffer holds the sidechain
        block.audio.clear (first, n);

    float* left = block.audio.getWritePointer (0, first);
    // A mono buffer gives both pointers the same channel.
    float* right = block.audio.getWritePointer (block.audio.getNumChannels() > 1 ? 1 : 0, first);

    // Done before keepInput(), so that no NaN gets into the bypass's delay line.
    samples::clearNonFinite (left, n);
    samples::clearNonFinite (right, n);
    bypass.keepInput (left, right, n, getLatency());
    // Decided once and kept, since bypass.process() changes the state it is read from.
    const bool isHeard = ! bypass.isSettled (block.bypassed);

    // In a settled bypass a requested reset stays pending until the patch is heard again.
    if (isHeard)
        resetWhereDue (bypass.isEnding (block.bypassed));

    // Cleared only after resetWhereDue() has read it, or a pause would go unnoticed.
    stopTime.store (0); // the stream goes on, also in a bypass

    // Fed after resetWhereDue(), so that joinsLiveSound() judges there by what sounded before this
    // run.
    liveInput.process (left, right, n);
    liveSidechain.process (sidechainCopy[0].data(), sidechainCopy[1].data(), n);

    // Held notes end as the bypass begins, and dispatchNotes() starts no others while it lasts.
    if (bypass.isStarting (block.bypassed))
        notes.allNotesOff (true, 0);

    const bool startsWithNote = NoteDispatcher::hasNoteOnAt (block.midi, first);

    // If maxRunLength were 32 and a note began at position 40, steps would fall at 32, 40 and 64,
    // the last two reporting 8 and 24 samples. A run that begins with a note-off gets no step of
    // its own and uses the values of the last one.
    if (modulationIsDue || startsWithNote || streamPosition % maxRunLength == 0)
        stepModulation();

    samplesSinceModulationStep += n;
    dispatchNotes (block, first, n);

    if (startsWithNote) // it may have restarted an LFO
        modulationValues = links.modulation.getUnipolarValues();

    if (isHeard)
        render (left, right, n);
    else
        meters.input.write (left, right, n);

    if (isHeard && ziduraze != nullptr)
        ziduraze->process (left, right, n, block.audio.getNumSamples(), block.isOffline);

    // Comes after the ziduraze section, so that its sound fades along with the patch's. The output
    // meter then shows what the host gets.
    bypass.process (block.bypassed, left, right, n);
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
    // Leaves null pointers when there is no sidechain, instead of those of the run before.
    sidechain = {};

    if (block.numSidechainChannels < 1)
        return;

    for (size_t channel = 0; channel < sidechainCopy.size(); ++channel)
    {
        // One sidechain channel feeds both sides: min (1, 0) is 0 for the right one as well.
        // Channels beyond the second are not read.
        const int source = block.firstSidechainChannel + juce::jmin ((int) channel, block.numSidechainChannels - 1);
        std::copy_n (block.audio.getReadPointer (source, first), n, sidechainCopy[channel].begin());
        samples::clearNonFinite (sidechainCopy[channel].data(), n);
    }

    sidechain = { sidechainCopy[0].data(), sidechainCopy[1].data() };
}

//==============================================================================
ModulatorBlockContext BlockProcessor::describeTime (int n) const noexcept
{
    return { .tempoBpm = transport.getTempo(),
             .sampleRate = sampleRate,
             .numSamples = n,
             .isPlaying = transport.isPlaying(),
             .ppqPosition = transport.getPpqPosition() };
}

void BlockProcessor::stepModulation()
{
    modulationIsDue = false;
    // Takes the count and sets it to 0 in one go, so that no sample is reported twice. Two steps
    // at the same position still report one sample.
    const int numPassed = juce::jmax (1, std::exchange (samplesSinceModulationStep, 0));
    links.modulation.process (describeTime (numPassed), links.parameters);
    modulationValues = links.modulation.getUnipolarValues();
}

// Called once the stages have run, so that there are layer outputs to hear, and before
// renderer.mix() writes into left and right.
void BlockProcessor::letFollowersListen (const float* left, const float* right, int n)
{
    auto context = describeTime (n);
    context.inputLeft = left;
    context.inputRight = right;
    context.sidechainLeft = sidechain.left;
    context.sidechainRight = sidechain.right;
    context.inputSamples = context.sidechainSamples = n;
    context.numLayers = links.patch.getNumLayers();

    for (int i = 0; i < context.numLayers; ++i)
    {
        const auto output = renderer.getOutput (i);
        context.layerLeft[(size_t) i] = output.left;
        context.layerRight[(size_t) i] = output.right;
        context.layerSamples[(size_t) i] = n;
    }

    links.modulation.listen (context);
}

//==============================================================================
void BlockProcessor::render (float* left, float* right, int n)
{
    master.applyInputGain (left, right, n);
    // Cleaned a second time, as a gain can push a large finite sample to infinity.
    samples::clearNonFinite (left, n);
    samples::clearNonFinite (right, n);
    meters.input.write (left, right, n);

    for (int i = 0; isOffline && i < links.patch.getNumLayers(); ++i)
        letEnginesCatchUp (links.patch.getLayer (i), renderer, n);

    // Sources need their parameters and the run's description before the stages render from them.
    startSources (n);
    stages.run ({ .streamPosition = streamPosition,
                  .numSamples = n,
                  .sampleRate = sampleRate,
                  .tempo = transport.getTempo(),
                  .isPlaying = transport.isPlaying(),
                  .input = { left, right },
                  .sidechain = sidechain },
                links.patch.getNumLayers());
    // The next run's keepInput() reads this through getLatency(), so the bypassed input follows a
    // delay that moves.
    latency.store (renderer.getLatency().total, std::memory_order_relaxed);
    letFollowersListen (left, right, n);
    resonanceNotes.play (links.patch, n);

    renderer.mix (left, right);
    master.processOutput (left, right, n, meters.limiterTripped);
    seam.process (left, right, n);
}

// Leaves out joinsSong, firstSlot and wantedOscillators, which startSources() fills in. The
// modulation values are those of the last step, which may lie before this run.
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
    block.isOffline = isOffline;
    block.modulation = modulationValues;
    block.lfo1Phase = links.modulation.getModulator (0).getMonitorValue();
    block.sidechainLeft = sidechain.left;
    block.sidechainRight = sidechain.right;
    return block;
}

void BlockProcessor::startSources (int n)
{
    // Has to be a named local: it lasts until the function returns and so spans every startBlock()
    // call.
    const VoicePool::Turn turn (links.voicePool);
    auto block = describeRun (n);
    // The exchange comes first, so the flag is used up even when the song stands still.
    block.joinsSong = std::exchange (joinsSong, false) && block.isPlaying;
    bool hasVoices = false;

    // All sources share one block, so its slot and oscillator mask are set anew before each
    // startBlock().
    const auto start = [&] (AudioSource& source, const PoolAllocation& slots, unsigned wantedOscillators) {
        block.firstSlot = slots.start;
        block.wantedOscillators = wantedOscillators;
        renderer.pushParameters (slots, source);
        source.startBlock (block);
        // The call stands left of the || on purpose. The other way round it would be skipped for
        // every source after the first one with voices.
        hasVoices = links.modulation.copyVoiceValues (source) || hasVoices;
    };

    for (int i = 0; i < links.patch.getNumLayers(); ++i)
    {
        auto& layer = links.patch.getLayer (i);

        if (layer.source.object != nullptr)
            start (*layer.source.object, layer.source.allocation, findWantedOscillators (i));

        for (auto& slot : layer.engines)
            if (slot.modifier.sample != nullptr)
                start (*slot.modifier.sample, slot.modifier.allocation, 0);
    }

    if (! hasVoices)
        links.modulation.clearVoiceValues();
}

// Gives one bit per oscillator that some layer listens to: listeners on oscillators 0 and 2 make 1
// | 4 = 5. Two listeners on the same one set the same bit, and 0 means that nobody listens.
unsigned BlockProcessor::findWantedOscillators (int layer) const noexcept
{
    unsigned wanted = 0;

    for (int i = 0; i < links.patch.getNumLayers(); ++i)
        if (const auto& from = links.patch.getLayer (i).source.from;
            from.type == SourceType::synthOscillator && from.layer == layer)
            wanted |= 1u << from.oscillator;

    return wanted;
}

//==============================================================================
void BlockProcessor::transportChanged (Transport::Change change)
{
    if (change == Transport::Change::none)
        return;

    resetWhereDue (false); // now, or it would stop the samples that the transport starts
    isAtTransportChange = true;
    const bool started = change == Transport::Change::started;

    // Sources are only told: a chord that is held when the song starts goes on, and a sequencer keeps its keys.
    for (int i = 0; i < links.patch.getNumLayers(); ++i)
        for (auto& slot : links.patch.getLayer (i).getChain())
            started ? slot.engine->transportStarted() : slot.engine->allNotesOff (0);

    resonanceNotes.releaseAll (links.patch);
    // Uses up the samples counted since the last step, so that they are not reported after the
    // LFOs have been retriggered.
    stepModulation();

    if (started)
        links.modulation.retriggerLfos();
    else
        notes.forgetKeys();

    // Read again, because the retrigger may have moved the values that stepModulation() took.
    modulationValues = links.modulation.getUnipolarValues();

    for (int i = 0; i < links.patch.getNumLayers(); ++i)
        forEachSource (links.patch.getLayer (i),
                       [=] (AudioSource& source) { started ? source.transportStarted() : source.transportStopped(); });
}

/** Waits for a block with samples, for only these tell where somebody plays on. */
void BlockProcessor::resetEnginesAtTransportChange (const Block& block)
{
    for (int i = 0; i < links.patch.getNumLayers(); ++i)
    {
        // A layer that somebody is playing through keeps its engines' memory, while the others are
        // reset.
        if (carriesLiveSound (block, i))
            continue;

        auto& layer = links.patch.getLayer (i);

        if (transport.isPlaying())
            forgetTailsOf (layer);

        resetEnginesOf (layer, layer.engines[0].memory.inputSeam.isSounding());
    }
}

/** The layer that the sound of this one comes from. */
int BlockProcessor::findOrigin (int layer) const noexcept
{
    // Follows only links to a lower layer, so the recursion must end. If layer 3 hears layer 1,
    // and that hears the plug-in's input, the answer is 1. A link to itself or a later layer
    // counts as no link.
    const auto& from = links.patch.getLayer (layer).source.from;
    return from.type == SourceType::layerOutput && juce::isPositiveAndBelow (from.layer, layer) ? findOrigin (from.layer) : layer;
}

/** True when the layer's sound comes from an input that sounded in the last block and does so in this one: somebody is
    playing through it, whatever the host's transport does. */
bool BlockProcessor::carriesLiveSound (const Block& block, int listeningLayer) const noexcept
{
    // That is -100 dB.
    constexpr float silentBelow = 1.0e-5f;
    const int layer = findOrigin (listeningLayer);
    const auto type = links.patch.getLayer (layer).source.from.type;
    const bool isSidechain = type == SourceType::sidechain;
    const bool isInput = type == SourceType::pluginInput && ! links.isInstrument;
    const int firstChannel = isSidechain ? block.firstSidechainChannel : 0;
    // Other sources get no channels, so the loop below does not run, the peak stays 0 and the
    // answer is false.
    const int numChannels = isSidechain ? block.numSidechainChannels
                            : isInput   ? juce::jmin (2, block.audio.getNumChannels())
                                        : 0;
    float peak = 0.0f;

    for (int channel = firstChannel; channel < firstChannel + numChannels; ++channel)
        peak = std::max (peak, block.audio.getMagnitude (channel, 0, block.audio.getNumSamples()));

    // Both are needed: an input that only starts with this block, or that has just ended, does not
    // spare the layer its reset.
    return peak > silentBelow && meters.layerInputPeaks[(size_t) layer].load() > silentBelow;
}

/** True when the layer, which has heard nothing yet, comes into the middle of a sound that no reset ends. */
bool BlockProcessor::joinsLiveSound (int layer) const noexcept
{
    // Noise counts as sounding as soon as the stream has moved past its first sample.
    const auto type = links.patch.getLayer (findOrigin (layer)).source.from.type;
    return (type == SourceType::pluginInput && liveInput.isSounding()) || (type == SourceType::sidechain && liveSidechain.isSounding())
           || (type == SourceType::noise && streamPosition > 0);
}

/** Engines with a memory would repeat the edge of a sound that begins all at once. */
void BlockProcessor::fadeInLiveSound() noexcept
{
    for (int i = 0; i < links.patch.getNumLayers(); ++i)
        if (joinsLiveSound (i))
            links.patch.getLayer (i).memory.input.jumpTo (0.0f);
}

/** Does the resets that somebody has asked for. After a pause or a bypass nothing is left of the sound before either. */
void BlockProcessor::resetWhereDue (bool bypassEnds)
{
    constexpr juce::uint32 longestBlock = 100; // milliseconds
    const auto stopped = stopTime.load();
    const bool soundGoesOn = stopped == 0; // else the host begins anew
    // The unsigned difference survives the counter's wrap: stopped at 4294967290 and now 100 gives
    // 106 ms. A bounce is left out, as the clock on the wall says nothing about its stream.
    const bool wasPaused = ! soundGoesOn && ! isOffline && juce::Time::getMillisecondCounter() - stopped > longestBlock;

    // The exchange stands first, so that a request is used up even when the end of a bypass would
    // reset the engines anyway.
    if (enginesResetRequested.exchange (false) || bypassEnds)
        resetEngines (soundGoesOn);

    joinsSong |= bypassEnds || ! soundGoesOn;

    if (wasPaused || bypassEnds) // what was heard last is long gone
    {
        renderer.prepare();
        seam.reset();

        // Comes after renderer.prepare(). When the host begins anew there is no running sound to
        // come into, so nothing is faded in.
        if (soundGoesOn)
            fadeInLiveSound();
    }
}

void BlockProcessor::resetEngines (bool soundGoesOn)
{
    for (int i = 0; i < links.patch.getNumLayers(); ++i)
    {
        forEachSource (links.patch.getLayer (i), [] (AudioSource& source) { source.reset(); });
        // Engines join a sound only if the stream never stopped and the layer's origin is
        // sounding.
        resetEnginesOf (links.patch.getLayer (i), soundGoesOn && joinsLiveSound (i));
    }

    resonanceNotes.releaseAll (links.patch);
}

} // namespace halcyne
