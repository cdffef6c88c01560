// SPDX-License-Identifier: AGPL-3.0-or-later
#include "synth/engine/voices/SynthVoice.h"

namespace halcyne
{

using Vectors = juce::FloatVectorOperations;

namespace
{
/** The signal one sample late. */
void delayByOne (const TickSamples& signal, float last, int numSamples, TickSamples& delayed) noexcept
{
    // With z as the last sample, a b c becomes z a b. There has to be at least one sample.
    delayed[0] = last;
    std::copy_n (signal.begin(), numSamples - 1, delayed.begin() + 1);
}
} // namespace

void VoiceMix::add (const VoiceMix& other) noexcept
{
    // Whole ticks are added, however short the spans were, so samples that no span has written
    // have to be 0, as they are in a new mix.
    for (size_t i = 0; i < outputs.size(); ++i)
        Vectors::add (outputs[i].data(), other.outputs[i].data(), SynthTick::length);

    for (size_t i = 0; i < channels.size(); ++i)
        Vectors::add (channels[i].data(), other.channels[i].data(), SynthTick::length);

    Vectors::add (preFilter.data(), other.preFilter.data(), SynthTick::length);
}

void SynthVoice::renderUpToFilters (const SynthBlockSnapshot& block, RumbleFilterBank& rumbleFilters, VoiceMix& mix) noexcept
{
    const auto span = block.span;

    // The gains come first, as the meters and all later steps read them. They are a member because
    // they have to last until renderOutput(), several calls later.
    modulators.renderEnvelopes (block, state == State::stolen, gains.data());
    const int quietSamples = amplifier.computeGains (gains.data(), span.length, started.note.gain);

    // The buses have to begin their span before any source is added, and can be conditioned only
    // when all of them are in.
    std::ranges::for_each (buses, &FilterPath::beginSpan);
    std::ranges::for_each (exports, &FilterPath::beginSpan);
    renderOscillators (block, quietSamples, mix);
    renderNoise (block, mix);

    for (auto& bus : buses)
        bus.condition (overload, span, rumbleFilters);
}

void SynthVoice::renderFilters (const SynthBlockSnapshot& block, LadderBank& ladders, VoiceMix& mix) noexcept
{
    const auto span = block.span;

    for (size_t i = 0; i < buses.size(); ++i)
    {
        if (auto& bus = buses[i]; bus.isUsed())
        {
            // The meter shows the mean of both sides as loud as the voice will be. It has to be
            // taken before the fold and the filter change the bus; the gains go into the meter
            // alone here and reach the sound in renderOutput().
            const float *left = bus.getChannel (0), *right = bus.getChannel (1), scale = 0.5f * unisonGain;

            for (size_t s = 0; s < (size_t) span.length; ++s)
                mix.preFilter[s] += (left[s] + right[s]) * gains[s] * scale;

            // Each filter will supply just one side of the output, so it needs the whole signal
            // and not only its own side.
            if (order == FilterOrder::stereo)
                bus.foldToMono (span.length);

            bus.filter (0, filters[i], span, ladders);
        }
    }

    // An export goes through the filter of the bus that its oscillator is routed to, so it follows
    // the same route.
    for (size_t osc = 0; osc < exports.size(); ++osc)
        if (block.oscillators[osc].isExported)
            exports[osc].filter (0, filters[channels[osc].bus], span, ladders);
}

void SynthVoice::renderOscillators (const SynthBlockSnapshot& block, int quietSamples, VoiceMix& mix) noexcept
{
    const auto span = block.span;
    PerOscillator<std::array<CyclePhase, SynthTick::length>> phases;
    std::array<bool, SynthTick::length> wraps;
    // Only hard sync fills the wraps, so without it nobody may read them.
    const bool* const restarts = hardSync ? wraps.data() : nullptr;

    for (size_t osc = 0; osc < oscillators.size(); ++osc)
    {
        // Hard sync needs the phases of the first two in any mode, and even if the first is not
        // heard. The first writes its wraps before the second reads them as restarts, so this loop
        // has to run upwards.
        if (oscillators[osc].isRunningAs (OscMode::wavetable) || (hardSync && osc < 2))
            oscillators[osc].advancePhase (
                span, phases[osc].data(), hardSync && osc == 0 ? wraps.data() : nullptr, osc == 1 ? restarts : nullptr);
        else
            oscillators[osc].skip (span);
    }

    // From the last to the first: the third may excite the others, and the second may modulate the first.
    TickSamples third, phaseOffsets;
    // One buffer serves all oscillators in turn, so what another one needs has to be copied out
    // before the next render.
    OscillatorSignal signal;

    for (size_t osc = oscillators.size(); osc-- > 0;)
    {
        // The last sample of the previous span becomes the first of the delayed signal, which
        // leaves no gap between spans. An oscillator that does not run leaves 0 behind and later
        // resumes from silence.
        const float last = std::exchange (lastOutputs[osc], 0.0f);

        if (! oscillators[osc].isRunning())
            continue;

        oscillators[osc].render (block,
                                 { .phases = phases[osc].data(),
                                   .phaseOffsets = osc == 0 && fm.isAboveZero() ? phaseOffsets.data() : nullptr,
                                   .restarts = osc == 1 ? restarts : nullptr,
                                   .excitation = listensToThird[osc] ? third.data() : block.sideInput },
                                 quietSamples,
                                 signal);

        lastOutputs[osc] = signal.mid[(size_t) span.length - 1];
        sendToMixer (osc, signal, span, mix);

        // The level stands in for both sides, so an export carries no pan.
        if (block.oscillators[osc].isExported)
            exports[osc].add (signal, channels[osc].level, channels[osc].level, span);

        if (osc == 2)
            delayByOne (signal.mid, last, span.length, third);

        if (osc == 1 && fm.isAboveZero())
        {
            delayByOne (signal.mid, last, span.length, phaseOffsets);

            // Ramps count from the start of the tick, but the buffers from that of the span. In a
            // span that starts at 16, sample 0 takes the ramp's value at 16.
            for (int i = 0; i < span.length; ++i)
                phaseOffsets[(size_t) i] *= fm.at (span.start + i);
        }
    }
}

void SynthVoice::renderNoise (const SynthBlockSnapshot& block, VoiceMix& mix) noexcept
{
    // Silent noise draws no random numbers, and its colour filter stands still.
    if (! channels.back().level.isAboveZero())
        return;

    const auto colour = NoiseColours::Mix::at (noiseColour);
    OscillatorSignal signal;

    for (size_t i = 0; i < (size_t) block.span.length; ++i)
        signal.mid[i] = noise.process (white.nextBipolar(), colour);

    sendToMixer (channels.size() - 1, signal, block.span, mix);
}

void SynthVoice::sendToMixer (size_t channelIndex, const OscillatorSignal& signal, TickSpan span, VoiceMix& mix) noexcept
{
    const auto& channel = channels[channelIndex];

    // An oscillator may run just to modulate or excite another one, and then has to stay out of
    // the buses.
    if (! channel.level.isAboveZero())
        return;

    buses[channel.bus].add (signal, channel.left, channel.right, span);

    // The bus gets the signal without the voice's gains, which come after the filters. The
    // channel's meter needs them here to show what is heard.
    TickSamples heard;
    Vectors::multiply (heard.data(), signal.mid.data(), gains.data(), span.length);
    addWithRamp (mix.channels[channelIndex].data(), heard.data(), channel.level, span);
}

void SynthVoice::renderSeriesFilters (const SynthBlockSnapshot& block, LadderBank& ladders) noexcept
{
    if (order != FilterOrder::series)
        return;

    // A second stage on the first bus, so renderFilters() has to be finished with it. What was
    // routed to the second bus has already been through this filter there and does not pass it
    // again.
    buses[0].filter (1, filters[1], block.span, ladders);

    for (size_t osc = 0; osc < exports.size(); ++osc)
        if (block.oscillators[osc].isExported && channels[osc].bus == 0)
            exports[osc].filter (1, filters[1], block.span, ladders);
}

void SynthVoice::renderOutput (const SynthBlockSnapshot& block, VoiceMix& mix) noexcept
{
    const auto span = block.span;
    std::array<TickSamples, 2> sides;
    TickSamples sum;

    for (size_t side = 0; side < 2; ++side)
    {
        // In Stereo order each filter has one side to itself.
        const float* first = buses[order == FilterOrder::stereo ? side : 0].getChannel (side);
        const float* second = buses[1].getChannel (side);
        const float ofSecond = order == FilterOrder::stereo ? 0.0f : 1.0f;

        // The gains are applied behind the filters, so the envelope also shapes what still rings
        // in them.
        for (size_t i = 0; i < (size_t) span.length; ++i)
            sides[side][i] = (first[i] + ofSecond * second[i]) * gains[i];
    }

    // The sum has to be made before the loop below, which overwrites the sides one after the
    // other.
    Vectors::add (sum.data(), sides[0].data(), sides[1].data(), span.length);

    for (size_t side = 0; side < 2; ++side)
    {
        float* output = sides[side].data();

        // A single voice would get 1 for its own side and 0 for the middle, so it can skip this.
        if (started.unisonCount > 1)
            for (int i = 0; i < span.length; ++i)
                output[i] = output[i] * ownSide.at (span.start + i) + sum[(size_t) i] * middle[side].at (span.start + i);

        amplifier.finish (side, output, span.length);
        Vectors::add (mix.outputs[side].data(), output, span.length);
    }

    renderExports (block, mix);
    // This comes after the exports, as they too are finished by the amplifier within this span.
    amplifier.endSpan (span.length);
}

void SynthVoice::renderExports (const SynthBlockSnapshot& block, VoiceMix& mix) noexcept
{
    constexpr float exportGain = 0.5623f; // -5 dB
    const int numSamples = block.span.length;
    TickSamples output;

    for (size_t osc = 0; osc < exports.size(); ++osc)
    {
        for (size_t side = 0; side < 2 && block.oscillators[osc].isExported; ++side)
        {
            // Places 0 and 1 hold the voice's own output, so the first oscillator gets 2 and 3,
            // and the third 6 and 7.
            const size_t place = 2 * (osc + 1) + side;
            Vectors::multiply (output.data(), exports[osc].getChannel (side), gains.data(), numSamples);
            // Exports get the unison's gain but not its spread: their sides stay as the filters
            // left them.
            Vectors::multiply (output.data(), exportGain * unisonGain, numSamples);
            amplifier.finish (place, output.data(), numSamples);
            Vectors::add (mix.outputs[place].data(), output.data(), numSamples);
        }
    }
}

} // namespace halcyne
