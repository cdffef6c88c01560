// SPDX-License-Identifier: AGPL-3.0-or-later
#include "processor/audio/LayerRenderer.h"

#include "dsp/SampleMath.h"

namespace halcyne
{

namespace
{
// Full level on both sides at the centre. The hair more makes that exactly 1 once it is clamped, however the sine rounds.
constexpr float panLaw = juce::MathConstants<float>::sqrt2 + 1.0e-6f;

// At or below this an engine is silenced outright. Just above it the level is about -23.8 dB, so
// the gain steps from there to 0.
constexpr float silentBelow = 0.005f;                                // of an engine's level knob
constexpr float engineLevelSpan = 48.0f, engineLevelLowest = -24.0f; // dB

// The knob is linear in decibels: 0.5 gives 0.5 * 48 - 24 = 0 dB, a gain of 1, and 1 gives +24 dB,
// a gain of about 15.8.
float engineLevelToGain (float normalised) noexcept
{
    return normalised > silentBelow ? std::pow (10.0f, (normalised * engineLevelSpan + engineLevelLowest) / 20.0f) : 0.0f;
}

LayerRenderer::Signal signalOf (const LayerMemory::Run& channels) noexcept
{
    return { channels[0].data(), channels[1].data() };
}

/** Where a layer's memory keeps its output from a position of the stream on: two banks take turns, a whole run each. */
std::array<float*, 2> findOutput (LayerMemory& memory, juce::int64 position) noexcept
{
    // If maxRunLength were 512, position 1300 would be in bank 1300 / 512 % 2 = 0 at offset 276.
    // The pointers are only good up to the end of that bank, which is why a run must not go across
    // a multiple of maxRunLength.
    auto& bank = memory.outputs[(size_t) (position / maxRunLength) % 2];
    return { bank[0].data() + position % maxRunLength, bank[1].data() + position % maxRunLength };
}
} // namespace

// values is built from the member links, not from the argument, so links has to stay declared
// before it in the class.
LayerRenderer::LayerRenderer (const Links& linksToUse) : links (linksToUse), values (links.parameters, links.modulation) {}

void LayerRenderer::prepare() noexcept
{
    values.invalidate();
    removedEnds = {};

    for (int i = 0; i < links.patch.getNumLayers(); ++i)
    {
        links.patch.getLayer (i).memory.restart();

        for (auto& slot : links.patch.getLayer (i).engines)
            slot.memory.restart();
    }
}

//==============================================================================
int LayerRenderer::startRun (const Run& newRun) noexcept
{
    // The run, the latencies, the stages and anySoloed are set here and only read by render, so
    // layers of one stage can share them across threads. This has to come before the run's first
    // render, and the stages must then be rendered in ascending order.
    run = newRun;

    // An engine's latency may depend on its parameters.
    for (int i = 0; i < links.patch.getNumLayers(); ++i)
        for (auto& slot : links.patch.getLayer (i).getChain())
            values.push (slot.parameterSlots, *slot.engine);

    latency = computeLatencyReport (links.patch);
    anySoloed = false;
    int numStages = 1;

    for (int i = 0; i < links.patch.getNumLayers(); ++i)
    {
        auto& layer = layers[(size_t) i];
        // findStage reads the stages of the layers before this one, so the loop has to go upwards
        // for them to be those of this run.
        layer.stage = findStage (i);
        anySoloed = anySoloed || layer.soloed.load();
        // Stages count from 0, so their number is the highest plus one. A patch without layers
        // still reports one stage.
        numStages = juce::jmax (numStages, layer.stage + 1);
    }

    return numStages;
}

/** Only layers that come before this one in the list push it into a later stage. */
int LayerRenderer::findStage (int index) const noexcept
{
    const auto& layer = links.patch.getLayer (index);
    int stage = 0;

    const auto waitFor = [&] (int other) {
        // Waiting for itself or for a later layer is ignored, so layers in a circle can't wait for
        // each other for ever; they hear the earlier output instead. If layer 0 feeds layer 1 and
        // that feeds layer 2, the stages are 0, 1 and 2.
        if (juce::isPositiveAndBelow (other, index))
            stage = juce::jmax (stage, layers[(size_t) other].stage + 1);
    };

    if (layer.source.from.type == SourceType::layerOutput)
        waitFor (layer.source.from.layer);

    for (const auto& slot : layer.getChain())
        if (slot.modifier.type == ModifierType::layerOutput)
            waitFor (slot.modifier.layer);

    return stage;
}

LayerRenderer::Signal LayerRenderer::readOutput (int index, bool isOfThisRun) const noexcept
{
    // Going maxRunLength further picks the same offset in the other bank, which still holds what
    // was written maxRunLength samples ago. Going back by as much would find the same bank, but
    // gives a negative position at the beginning of the stream.
    const auto [left, right] = findOutput (links.patch.getLayer (index).memory, run.streamPosition + (isOfThisRun ? 0 : maxRunLength));
    return { left, right };
}

LayerRenderer::Signal LayerRenderer::readFrom (int reader, int layer) const noexcept
{
    // A layer of the same stage may be writing its current bank on another thread right now, so
    // only an earlier stage is read from there. A layer that doesn't exist gives null channels,
    // which copyTo turns into silence.
    return links.patch.hasLayer (layer) ? readOutput (layer, getStage (layer) < getStage (reader)) : Signal {};
}

void LayerRenderer::copyTo (Stereo& destination, Signal signal) const noexcept
{
    for (const auto& [channel, data] : { std::pair { &destination[0], signal.left }, { &destination[1], signal.right } })
    {
        if (data != nullptr)
            std::copy_n (data, run.numSamples, channel->begin());
        else
            std::fill_n (channel->begin(), run.numSamples, 0.0f);
    }
}

void LayerRenderer::smooth (Job& job, SeamSmoother& seam) const noexcept
{
    // The flag stays set, so each smoother further along the chain is marked in the same run too.
    if (job.isAtSeam)
        seam.markSeam (run.sampleRate);

    seam.process (job.signal[0].data(), job.signal[1].data(), run.numSamples);
}

//==============================================================================
void LayerRenderer::render (int index) noexcept
{
    auto& job = layers[(size_t) index];
    auto& layer = links.patch.getLayer (index);
    auto& [left, right] = job.signal;
    const int n = run.numSamples;

    renderSource (index);
    // Cleared ahead of the gain, the meter and the engines, so that none of them gets to see a NaN
    // or an infinity.
    samples::clearNonFinite (left.data(), n);
    samples::clearNonFinite (right.data(), n);
    layer.memory.input.aim (links.parameters.layer (index).inputLevel->get() / 100.0f).applyGain (left.data(), right.data(), n);
    links.meters.layerInputPeaks[(size_t) index].add (samples::peakOf (left.data(), right.data(), n));

    // A soloed source is heard without its engines, and the latency report counts nothing for
    // them.
    const bool hearsRawSource = layer.source.object != nullptr && layer.source.object->isSoloed();
    // Exchanging takes the flag back as it is read, so a seam is handled in one run only.
    job.isAtSeam = std::exchange (layer.memory.isAtSeam, false);
    // Switching the solo on or off makes the signal jump between raw and processed. With |= the
    // exchange is carried out even if the flag is set already; a short-circuiting || would leave
    // wasSoloed out of date.
    job.isAtSeam |= std::exchange (layer.memory.wasSoloed, hearsRawSource) != hearsRawSource;
    job.latency = latency.layerStart[(size_t) index];

    for (int slot = 0; slot < layer.numEngines && ! hearsRawSource; ++slot)
        renderEngine (index, slot);

    // Catches what the last engine's latency change has marked, since that happens after the
    // engine's own input was smoothed.
    smooth (job, layer.memory.chainSeam);
    finishLayer (index);
}

void LayerRenderer::renderSource (int index) noexcept
{
    auto& signal = layers[(size_t) index].signal;
    const auto& [from, object, slots, unread] = links.patch.getLayer (index).source;

    switch (from.type)
    {
        case SourceType::pluginInput:
            return copyTo (signal, run.input);
        case SourceType::sidechain:
            return copyTo (signal, run.sidechain);
        case SourceType::layerOutput:
            return copyTo (signal, readFrom (index, from.layer));

        case SourceType::synthOscillator:
            if (const auto* other = links.patch.hasLayer (from.layer) ? links.patch.getLayer (from.layer).source.object.get() : nullptr)
                return copyTo (
                    signal, { other->getOscillatorOutput (from.oscillator, 0), other->getOscillatorOutput (from.oscillator, 1) });

            // Without that layer, or without an object as its source, the signal becomes silence
            // below.
            break;

        case SourceType::sample:
        case SourceType::noise:
        case SourceType::synthesiser:
        case SourceType::particles:
            break;
    }

    // The buffers still hold the last run's sound. Clearing them makes a layer without a source
    // object silent and lets an object start from zeros.
    copyTo (signal, {});

    if (object != nullptr)
        object->render (signal[0].data(), signal[1].data(), run.numSamples);
}

//==============================================================================
void LayerRenderer::renderEngine (int index, int slotIndex) noexcept
{
    auto& job = layers[(size_t) index];
    auto& slot = links.patch.getLayer (index).engines[(size_t) slotIndex];
    auto& memory = slot.memory;

    smooth (job, memory.inputSeam);

    // This and alignSidechain both work in job.modifier, so an engine must not take a modifier and
    // hear the sidechain at once: the second call would overwrite the result of the first.
    const bool hasModifier = renderModifier (index, slot);
    const auto sidechain = alignSidechain (index, slot);
    const bool isSoloed = hasModifier && slot.modifier.sample != nullptr && slot.modifier.sample->isSoloed();

    // Once the share rests at 1, only the soloed modifier is heard and the engine isn't run at
    // all. While the share is still moving, the engine runs as usual and is crossfaded with the
    // modifier at the end.
    if (memory.modifierShare.aim (isSoloed ? 1.0f : 0.0f).restsAt (1.0f))
        return copyTo (job.signal, signalOf (job.modifier));

    const int engineLatency = latency.slotLatency[(size_t) index][(size_t) slotIndex];
    // A new latency shifts the output in time, which the next smoother has to cover.
    // memory.latency must be up to date before feedEngine and mixWithDry, as both read it.
    job.isAtSeam |= std::exchange (memory.latency, engineLatency) != engineLatency;
    // Added only after the modifier and sidechain were delayed, because those have to meet the
    // engine's input, not its output. With a layerStart of 100 and engines of 64 and 32 samples,
    // the first modifier waits for 100 and the second for 164.
    job.latency += engineLatency;

    feedEngine (job, memory);
    runEngine (job, *slot.engine, makeContext (index, hasModifier, sidechain));
    mixWithDry (job, slot);
    memory.modifierShare.crossfade (
        job.signal[0].data(), job.signal[1].data(), job.modifier[0].data(), job.modifier[1].data(), run.numSamples);
}

bool LayerRenderer::renderModifier (int index, EngineSlot& slot) noexcept
{
    if (slot.modifier.type == ModifierType::none || ! slot.engine->acceptsModifierSource())
        return false;

    auto& signal = layers[(size_t) index].modifier;
    // The plugin's input and the sidechain come without delay, so they have to wait for as long as
    // the signal has been delayed up to this engine.
    int delay = layers[(size_t) index].latency;

    switch (slot.modifier.type)
    {
        case ModifierType::pluginInput:
            copyTo (signal, run.input);
            break;
        case ModifierType::sidechain:
            copyTo (signal, run.sidechain);
            break;
        case ModifierType::none:
            break;

        case ModifierType::sample:
            copyTo (signal, {});

            if (auto* sample = slot.modifier.sample.get())
            {
                sample->render (signal[0].data(), signal[1].data(), run.numSamples);
                // A sample that is 30 late itself needs only 70 more to meet a signal that is 100
                // late. One that is later than the signal can't be brought forward and gets no
                // delay.
                delay = juce::jmax (0, delay - sample->getLatencySamples());
            }

            break;

        case ModifierType::layerOutput:
            copyTo (signal, readFrom (index, slot.modifier.layer));
            delay = 0;
            break;
    }

    // Done before the delay line, which would otherwise store a bad value and give it out later.
    for (auto& channel : signal)
        samples::clearNonFinite (channel.data(), run.numSamples);

    slot.memory.modifierLine.process (signal[0].data(), signal[1].data(), run.numSamples, delay, run.sampleRate);
    return true;
}

/** Makes the sidechain as late as the signal for an engine that hears it, which has no modifier. */
LayerRenderer::Signal LayerRenderer::alignSidechain (int index, EngineSlot& slot) noexcept
{
    // An engine that doesn't hear the sidechain still finds it in its context, but not delayed,
    // which saves the copy.
    if (run.sidechain.left == nullptr || ! slot.engine->hearsSidechain())
        return run.sidechain;

    auto& job = layers[(size_t) index];
    copyTo (job.modifier, run.sidechain);
    slot.memory.modifierLine.process (job.modifier[0].data(), job.modifier[1].data(), run.numSamples, job.latency, run.sampleRate);
    return signalOf (job.modifier);
}

ProcessContext LayerRenderer::makeContext (int index, bool hasModifier, Signal sidechain) const noexcept
{
    const auto& job = layers[(size_t) index];
    const auto modifier = hasModifier ? signalOf (job.modifier) : Signal {};

    ProcessContext context { .inputLeft = job.input[0].data(),
                             .inputRight = job.input[1].data(),
                             .modifierLeft = modifier.left,
                             .modifierRight = modifier.right,
                             .sidechainLeft = sidechain.left,
                             .sidechainRight = sidechain.right,
                             .numLayers = links.patch.getNumLayers(),
                             .layerIndex = index,
                             .numSamples = run.numSamples,
                             .sampleRate = run.sampleRate,
                             .tempo = run.tempo,
                             .isPlaying = run.isPlaying };

    for (int i = 0; i < context.numLayers; ++i)
    {
        const auto output = readFrom (index, i);
        context.layerLeft[(size_t) i] = output.left;
        context.layerRight[(size_t) i] = output.right;
    }

    return context;
}

/** Engines with a memory would repeat the edge of a sound that begins all at once, so a new one's input fades in. */
void LayerRenderer::feedEngine (Job& job, SlotMemory& memory) noexcept
{
    if (std::exchange (memory.isNew, false))
    {
        // A new engine starts with no input and with only the dry signal heard. The aims here and
        // in mixWithDry then lead both to their proper values, so without latency the sound goes
        // on unbroken while the engine comes in.
        memory.opening.jumpTo (0.0f);
        memory.dryShare.jumpTo (1.0f);

        if (memory.latency > 0)
            memory.dryLine.clear();
    }

    // A delayed dry signal begins out of silence as well.
    const bool dryFadesToo = memory.latency > 0;

    // Without latency the dry signal is taken before the fade and keeps its full level. With
    // latency it is taken after the fade instead, so that what enters the delay line rises from
    // silence.
    if (! dryFadesToo)
        copyTo (job.dry, signalOf (job.signal));

    memory.opening.aim (1.0f).applyGain (job.signal[0].data(), job.signal[1].data(), run.numSamples);
    // The engine writes its result over job.signal, so it needs a copy of the input to read from.
    copyTo (job.input, signalOf (job.signal));

    if (dryFadesToo)
        copyTo (job.dry, signalOf (job.signal));
}

void LayerRenderer::runEngine (Job& job, AudioTransformer& engine, const ProcessContext& context) noexcept
{
    // The output still holds the input at this point, so an engine that writes nothing passes the
    // sound through.
    EngineOutput output { job.signal[0].data(), job.signal[1].data(), run.numSamples };
    engine.process (context, output);

    // One bad channel silences both for this run. The reset is needed because a bad value may sit
    // in the engine's feedback and would come back in every later run.
    if (! samples::areFinite (output.left, run.numSamples) || ! samples::areFinite (output.right, run.numSamples))
    {
        copyTo (job.signal, {});
        engine.reset();
    }
}

void LayerRenderer::mixWithDry (Job& job, EngineSlot& slot) noexcept
{
    auto& [left, right] = job.signal;
    auto& [dryLeft, dryRight] = job.dry;
    const int n = run.numSamples;
    // Muting an engine leaves the dry signal at full level. That signal still goes through
    // dryLine, so the layer's latency stays the same and the timing doesn't move.
    const float mix = slot.muted ? 0.0f : values.getNormalised (slot.mixSlot);
    const float gain = slot.muted ? 1.0f : engineLevelToGain (values.getNormalised (slot.levelSlot));

    // The line is fed at any mix, so it already holds the recent sound when the knob is turned
    // towards dry.
    slot.memory.dryLine.process (dryLeft.data(), dryRight.data(), n, slot.memory.latency, run.sampleRate);
    slot.memory.dryShare.aim (1.0f - mix).crossfade (left.data(), right.data(), dryLeft.data(), dryRight.data(), n);
    slot.memory.level.aim (gain).applyGain (left.data(), right.data(), n);
}

//==============================================================================
void LayerRenderer::finishLayer (int index) noexcept
{
    auto& job = layers[(size_t) index];
    auto& memory = links.patch.getLayer (index).memory;
    const auto& parameters = links.parameters.layer (index);
    float* left = job.signal[0].data();
    float* right = job.signal[1].data();
    const int n = run.numSamples;

    const auto output = findOutput (memory, run.streamPosition);
    // Other layers and getOutput read this copy. As it is taken before level, solo and mute, a
    // muted layer can still serve as a source or modifier.
    std::copy_n (left, n, output[0]);
    std::copy_n (right, n, output[1]);

    // At 50 both sides come to 0.7071 * panLaw, clamped to 1. At 25 the left is clamped to 1 and
    // the right falls to about 0.54, so panning only ever lowers one side and never raises the
    // other.
    const float angle = parameters.pan->get() / 100.0f * juce::MathConstants<float>::halfPi;
    memory.output.aim (parameters.outputLevel->get() / 100.0f).applyGain (left, right, n);
    memory.left.aim (juce::jlimit (0.0f, 1.0f, std::cos (angle) * panLaw)).applyGain (left, n);
    memory.right.aim (juce::jlimit (0.0f, 1.0f, std::sin (angle) * panLaw)).applyGain (right, n);

    // With totals of 100 and 340 samples, the first layer waits for 240 and the second for 0, and
    // both arrive together.
    memory.line.process (left, right, n, latency.total - latency.layerTotal[(size_t) index], run.sampleRate);

    // Mute wins over solo: a layer with both set is silent.
    const bool isAudible = ! job.muted.load() && (! anySoloed || job.soloed.load());
    // Applied after the delay line, so that mute and solo act at once and not after the layer's
    // delay.
    memory.audibility.aim (isAudible ? 1.0f : 0.0f).applyGain (left, right, n);
    // Has to see the sound just as mix adds it up, because layerWasRemoved takes a copy of this to
    // let the layer's sound end smoothly.
    memory.end.process (left, right, n);
    links.meters.layerOutputPeaks[(size_t) index].add (samples::peakOf (left, right, n));
}

void LayerRenderer::mix (float* left, float* right) noexcept
{
    const auto add = [&] (const Stereo& signal) {
        juce::FloatVectorOperations::add (left, signal[0].data(), run.numSamples);
        juce::FloatVectorOperations::add (right, signal[1].data(), run.numSamples);
    };

    std::fill_n (left, run.numSamples, 0.0f);
    std::fill_n (right, run.numSamples, 0.0f);

    // Each layer must have been rendered in this run by now, otherwise its last run would be added
    // again.
    for (int i = 0; i < links.patch.getNumLayers(); ++i)
        add (layers[(size_t) i].signal);

    for (auto& end : removedEnds)
    {
        if (end.isFading())
        {
            // The smoother is fed silence, so all that is added is the fading rest of the removed
            // layer.
            Stereo rest {};
            end.process (rest[0].data(), rest[1].data(), run.numSamples);
            add (rest);
        }
    }
}

//==============================================================================
void LayerRenderer::layerWasRemoved (int removed, const ProcessorLayer& layer) noexcept
{
    // Takes a place that isn't fading. When all of them are, the layer's sound ends without a
    // fade.
    if (const auto place = std::ranges::find (removedEnds, false, &SeamSmoother::isFading); place != removedEnds.end())
    {
        *place = layer.memory.end;
        place->markSeam (run.sampleRate);
    }

    // Solo and mute belong to places, so they have to move along with the layers. Going upwards
    // reads each flag before it is overwritten: with 1 removed, the solo of 2 ends up at 1. The
    // last place is switched off.
    for (int i = removed; i < maxLayers; ++i)
    {
        setSoloed (i, i + 1 < maxLayers && isSoloed (i + 1));
        setMuted (i, i + 1 < maxLayers && isMuted (i + 1));
    }
}

void LayerRenderer::patchWasReplaced() noexcept
{
    prepare();

    // The flags are kept per place and not in the patch, so the new layers would take over those
    // of the old ones.
    for (int i = 0; i < maxLayers; ++i)
    {
        setSoloed (i, false);
        setMuted (i, false);
    }
}

} // namespace halcyne
