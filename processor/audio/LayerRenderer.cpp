// SPDX-License-Identifier: AGPL-3.0-or-later
#include "processor/audio/LayerRenderer.h"

namespace halcyne
{

namespace
{
constexpr float panLaw = 1.4142f; // full level on both sides at the centre

constexpr float unknownMix = -1.0f; // the next block has its own from the first sample on

constexpr float silentBelow = 0.005f; // of an engine's level knob
constexpr float engineLevelSpan = 48.0f;
constexpr float engineLevelLowest = -24.0f;

float engineLevelToGain (float normalised) noexcept
{
    return normalised > silentBelow ? std::pow (10.0f, (normalised * engineLevelSpan + engineLevelLowest) / 20.0f) : 0.0f;
}

/** Goes from one signal to another across the block. */
void crossfade (float* data, const float* other, int numSamples, float from, float to) noexcept
{
    const float step = numSamples > 1 ? (to - from) / (float) (numSamples - 1) : 0.0f;
    const float start = numSamples > 1 ? from : to;

    for (int i = 0; i < numSamples; ++i)
    {
        const float share = start + step * (float) i;
        data[i] = (1.0f - share) * data[i] + share * other[i];
    }
}
} // namespace

LayerRenderer::LayerRenderer (const Links& linksToUse) : links (linksToUse), values (links.parameters, links.modulation) {}

void LayerRenderer::prepare()
{
    lines.clear();
    values.invalidate();
    layersInLastRun = 0;

    for (auto& layer : layers)
    {
        layer.outputLengths = {};

        for (auto* gain : { &layer.gains.input, &layer.gains.output, &layer.gains.left, &layer.gains.right, &layer.gains.audibility })
            gain->restart();
    }

    for (int i = 0; i < links.patch.getNumLayers(); ++i)
        for (auto& slot : links.patch.getLayer (i).engines)
        {
            slot.isNew = false;
            slot.lastMix = unknownMix;
            slot.level.restart();
        }
}

//==============================================================================
int LayerRenderer::startRun (const Run& newRun) noexcept
{
    run = newRun;
    bank ^= 1;
    latency = computeLatencyReport (links.patch);
    anySoloed = false;
    int numStages = 1;

    for (int i = 0; i < links.patch.getNumLayers(); ++i)
    {
        auto& layer = layers[(size_t) i];
        layer.stage = findStage (i);
        layer.outputLengths[(size_t) bank] = 0;
        anySoloed = anySoloed || layer.soloed.load();
        numStages = juce::jmax (numStages, layer.stage + 1);
    }

    return numStages;
}

/** Only layers that come before this one in the list push it into a later stage. */
int LayerRenderer::findStage (int index) const noexcept
{
    const auto& layer = links.patch.getLayer (index);
    int stage = 0;

    const auto waitFor = [&] (int other)
    {
        if (juce::isPositiveAndBelow (other, index))
            stage = juce::jmax (stage, layers[(size_t) other].stage + 1);
    };

    if (layer.source.from.type == SourceType::layerOutput)
        waitFor (layer.source.from.layer);

    for (int slot = 0; slot < layer.numEngines; ++slot)
        if (const auto& modifier = layer.engines[(size_t) slot].modifier; modifier.type == ModifierType::layerOutput)
            waitFor (modifier.layer);

    return stage;
}

LayerRenderer::Output LayerRenderer::readOutput (int index, int fromBank) const noexcept
{
    const auto& layer = layers[(size_t) index];
    const auto& output = layer.outputs[(size_t) fromBank];
    return { output[0].data(), output[1].data(), layer.outputLengths[(size_t) fromBank] };
}

LayerRenderer::Output LayerRenderer::getOutput (int layer) const noexcept
{
    return juce::isPositiveAndBelow (layer, layersInLastRun) ? readOutput (layer, bank) : Output {};
}

LayerRenderer::Output LayerRenderer::readFrom (int reader, int layer) const noexcept
{
    if (! links.patch.hasLayer (layer))
        return {};

    const bool isDone = layers[(size_t) layer].stage < layers[(size_t) reader].stage;
    const auto output = readOutput (layer, isDone ? bank : bank ^ 1);
    return output.numSamples >= run.numSamples ? output : Output {};
}

LayerRenderer::Output LayerRenderer::getMix (int layer) const noexcept
{
    const auto& signal = layers[(size_t) layer].signal;
    return { signal[0].data(), signal[1].data(), run.numSamples };
}

void LayerRenderer::copyTo (Stereo& destination, const float* left, const float* right) noexcept
{
    if (left == nullptr)
    {
        clear (destination);
        return;
    }

    std::copy_n (left, run.numSamples, destination[0].begin());
    std::copy_n (right, run.numSamples, destination[1].begin());
}

void LayerRenderer::clear (Stereo& destination) noexcept
{
    for (auto& channel : destination)
        std::fill_n (channel.begin(), run.numSamples, 0.0f);
}

//==============================================================================
void LayerRenderer::render (int index) noexcept
{
    auto& layer = layers[(size_t) index];
    auto& [left, right] = layer.signal;
    const auto& patchLayer = links.patch.getLayer (index);
    const auto& parameters = links.parameters.layer (index);

    renderSource (index);
    samples::clearNonFinite (left.data(), run.numSamples);
    samples::clearNonFinite (right.data(), run.numSamples);

    layer.gains.input.moveTo (parameters.inputLevel->get() * 0.01f, left.data(), right.data(), run.numSamples);
    links.meters.layerInputPeaks[(size_t) index].store (
        juce::jmax (samples::peakOf (left.data(), run.numSamples), samples::peakOf (right.data(), run.numSamples)));

    const bool hearsRawSource = patchLayer.source.object != nullptr && patchLayer.source.object->isSoloed();
    int accumulatedLatency = latency.layerStart[(size_t) index];

    for (int slot = 0; slot < patchLayer.numEngines && ! hearsRawSource; ++slot)
        renderEngine (index, slot, accumulatedLatency);

    finishLayer (index);
}

void LayerRenderer::renderSource (int index) noexcept
{
    auto& signal = layers[(size_t) index].signal;
    auto& source = links.patch.getLayer (index).source;

    switch (source.from.type)
    {
        case SourceType::pluginInput:
            copyTo (signal, run.inputLeft, run.inputRight);
            return;

        case SourceType::sidechain:
            copyTo (signal, run.sidechainLeft, run.sidechainRight);
            return;

        case SourceType::layerOutput:
        {
            const auto output = readFrom (index, source.from.layer);
            copyTo (signal, output.left, output.right);
            return;
        }

        case SourceType::synthOscillator:
        {
            const auto* other = links.patch.hasLayer (source.from.layer)
                                    ? links.patch.getLayer (source.from.layer).source.object.get()
                                    : nullptr;

            if (other != nullptr)
                copyTo (signal,
                        other->getOscillatorOutput (source.from.oscillator, 0),
                        other->getOscillatorOutput (source.from.oscillator, 1));
            else
                clear (signal);

            return;
        }

        case SourceType::sample:
        case SourceType::noise:
        case SourceType::synthesiser:
        case SourceType::particles:
            clear (signal);

            if (source.object != nullptr)
                source.object->render (signal[0].data(), signal[1].data(), run.numSamples);

            return;
    }

    clear (signal);
}

//==============================================================================
void LayerRenderer::renderEngine (int index, int slotIndex, int& accumulatedLatency) noexcept
{
    auto& layer = layers[(size_t) index];
    auto& slot = links.patch.getLayer (index).engines[(size_t) slotIndex];
    auto& [left, right] = layer.signal;
    const int n = run.numSamples;

    values.push (slot.parameterRun, *slot.engine);
    copyTo (layer.dry, left.data(), right.data());

    auto context = makeContext (index);
    const bool hasModifier = renderModifier (index, slot, slotIndex, accumulatedLatency);

    if (hasModifier)
    {
        context.modifierLeft = layer.modifier[0].data();
        context.modifierRight = layer.modifier[1].data();
    }

    const bool isSoloed = hasModifier && slot.modifier.sample != nullptr && slot.modifier.sample->isSoloed();
    const bool wasSoloed = std::exchange (slot.modifierWasSoloed, isSoloed);

    if (isSoloed && wasSoloed)
    {
        copyTo (layer.signal, context.modifierLeft, context.modifierRight);
        slot.lastMix = 1.0f;
        slot.level.reset (1.0f);
        return;
    }

    if (std::exchange (slot.isNew, false))
        fadeIn (layer, slot);

    EngineOutput output { left.data(), right.data(), n };
    slot.engine->process (context, output);

    if (! samples::areFinite (left.data(), n) || ! samples::areFinite (right.data(), n))
    {
        clear (layer.signal);
        slot.engine->reset();
    }

    const int engineLatency = latency.slotLatency[(size_t) index][(size_t) slotIndex];
    lines.dry (index, slotIndex).process (layer.dry[0].data(), layer.dry[1].data(), n, engineLatency);
    accumulatedLatency += engineLatency;

    mixWithDry (layer, slot);
    applyLevel (layer, slot);

    if (isSoloed != wasSoloed && hasModifier)
    {
        crossfade (left.data(), layer.modifier[0].data(), n, wasSoloed ? 1.0f : 0.0f, isSoloed ? 1.0f : 0.0f);
        crossfade (right.data(), layer.modifier[1].data(), n, wasSoloed ? 1.0f : 0.0f, isSoloed ? 1.0f : 0.0f);
    }
}

ProcessContext LayerRenderer::makeContext (int index) const noexcept
{
    const auto& signal = layers[(size_t) index].dry;
    ProcessContext context;
    context.inputLeft = signal[0].data();
    context.inputRight = signal[1].data();
    context.sidechainLeft = run.sidechainLeft;
    context.sidechainRight = run.sidechainRight;
    context.numLayers = layersInLastRun;
    context.layerIndex = index;
    context.numSamples = run.numSamples;
    context.sampleRate = run.sampleRate;
    context.tempo = run.tempo;
    context.isPlaying = run.isPlaying;

    for (int i = 0; i < layersInLastRun; ++i)
    {
        const auto output = readFrom (index, i);
        context.layerLeft[(size_t) i] = output.left;
        context.layerRight[(size_t) i] = output.right;
    }

    return context;
}

bool LayerRenderer::renderModifier (int index, EngineSlot& slot, int slotIndex, int accumulatedLatency) noexcept
{
    if (slot.modifier.type == ModifierType::none || ! slot.engine->acceptsModifierSource())
        return false;

    auto& signal = layers[(size_t) index].modifier;
    int delay = accumulatedLatency;

    switch (slot.modifier.type)
    {
        case ModifierType::pluginInput:
            copyTo (signal, run.inputLeft, run.inputRight);
            break;

        case ModifierType::sidechain:
            copyTo (signal, run.sidechainLeft, run.sidechainRight);
            break;

        case ModifierType::sample:
            clear (signal);

            if (auto* sample = slot.modifier.sample.get())
            {
                sample->render (signal[0].data(), signal[1].data(), run.numSamples);
                delay = juce::jmax (0, delay - sample->getLatencySamples());
            }
            break;

        case ModifierType::layerOutput:
        {
            const auto output = readFrom (index, slot.modifier.layer);
            copyTo (signal, output.left, output.right);
            delay = 0;
            break;
        }

        case ModifierType::none:
            break;
    }

    for (auto& channel : signal)
        samples::clearNonFinite (channel.data(), run.numSamples);

    lines.modifier (index, slotIndex).process (signal[0].data(), signal[1].data(), run.numSamples, delay);
    return true;
}

/** Engines with a memory would repeat the edge of a sound that begins all at once. */
void LayerRenderer::fadeIn (LayerState& layer, EngineSlot& slot) noexcept
{
    slot.lastMix = 0.0f;

    for (auto& channel : layer.signal)
        for (int i = 0; i < run.numSamples; ++i)
            channel[(size_t) i] *= (float) i / (float) run.numSamples;
}

void LayerRenderer::mixWithDry (LayerState& layer, EngineSlot& slot) noexcept
{
    const float mix = slot.muted ? 0.0f : values.getNormalised (slot.mixSlot);

    if (slot.lastMix < 0.0f)
        slot.lastMix = mix;

    for (size_t channel = 0; channel < layer.signal.size(); ++channel)
        crossfade (layer.signal[channel].data(),
                   layer.dry[channel].data(),
                   run.numSamples,
                   1.0f - slot.lastMix,
                   1.0f - mix);

    slot.lastMix = mix;
}

void LayerRenderer::applyLevel (LayerState& layer, EngineSlot& slot) noexcept
{
    const float gain = slot.muted ? 1.0f : engineLevelToGain (values.getNormalised (slot.levelSlot));
    slot.level.moveTo (gain, layer.signal[0].data(), layer.signal[1].data(), run.numSamples);
}

//==============================================================================
void LayerRenderer::finishLayer (int index) noexcept
{
    auto& layer = layers[(size_t) index];
    float* left = layer.signal[0].data();
    float* right = layer.signal[1].data();
    const int n = run.numSamples;
    const auto& parameters = links.parameters.layer (index);

    copyTo (layer.outputs[(size_t) bank], left, right);
    layer.outputLengths[(size_t) bank] = n;

    layer.gains.output.moveTo (parameters.outputLevel->get() * 0.01f, left, right, n);

    const float angle = parameters.pan->get() * 0.01f * juce::MathConstants<float>::halfPi;
    layer.gains.left.moveTo (juce::jmin (1.0f, std::cos (angle) * panLaw), left, left, n);
    layer.gains.right.moveTo (juce::jmin (1.0f, std::sin (angle) * panLaw), right, right, n);

    lines.layer (index).process (left, right, n, latency.total - latency.layerTotal[(size_t) index]);

    const bool isAudible = ! layer.muted.load() && (! anySoloed || layer.soloed.load());
    layer.gains.audibility.moveTo (isAudible ? 1.0f : 0.0f, left, right, n);

    links.meters.layerOutputPeaks[(size_t) index].store (
        juce::jmax (samples::peakOf (left, n), samples::peakOf (right, n)));
}

void LayerRenderer::finishRun() noexcept
{
    layersInLastRun = links.patch.getNumLayers();
}

//==============================================================================
void LayerRenderer::layerWasRemoved (int removed) noexcept
{
    lines.layerWasRemoved (removed);

    for (int i = removed; i < maxLayers; ++i)
    {
        auto& layer = layers[(size_t) i];
        const auto* next = i + 1 < maxLayers ? &layers[(size_t) i + 1] : nullptr;

        layer.gains = next != nullptr ? next->gains : Gains {};
        layer.soloed.store (next != nullptr && next->soloed.load());
        layer.muted.store (next != nullptr && next->muted.load());
        layer.outputLengths = {}; // what reads the layer's last block has one block of silence
    }
}

void LayerRenderer::patchWasReplaced() noexcept
{
    lines.clear(); // the new patch must not repeat the old one

    for (auto& layer : layers)
    {
        layer.gains.input.reset (1.0f);
        layer.gains.output.reset (1.0f);
        layer.soloed.store (false);
        layer.muted.store (false);
        layer.outputLengths = {};
    }
}

} // namespace halcyne
