// SPDX-License-Identifier: AGPL-3.0-or-later
#include "synth/engine/voices/SynthOscillator.h"

#include "synth/engine/oscillators/GrainPitchShifters.h"

namespace halcyne
{

using namespace synthMath;

namespace
{
// Whole numbers add up to the same phase wherever the runs end, and so a cycle always ends on the same sample.
constexpr int phaseBits = 44;
constexpr auto wholeCycle = juce::int64 { 1 } << phaseBits;

// Fractions below 2^-44 of a cycle are cut off; a quarter cycle is 2^42. As a cycle is a power of
// two, masking with wholeCycle - 1 wraps a phase, negative ones included.
juce::int64 toPhase (double cycles) noexcept { return (juce::int64) (cycles * (double) wholeCycle); }
} // namespace

void SynthOscillator::prepare (double sampleRate, int voiceIndex, size_t oscillatorIndex)
{
    voice = voiceIndex;
    index = oscillatorIndex;
    hasSource = false;
    wave.prepare (sampleRate);
    // Voice and oscillator index both go into the seed, to set the grains of one oscillator apart
    // from those of another.
    grains.prepare (sampleRate, ((juce::uint32) voice * 0x9e3779b1u) ^ ((juce::uint32) index * 0x9e37u) ^ 0x9e3779b9u);
    modal.prepare (sampleRate);
}

void SynthOscillator::start (const SynthBlockSnapshot& block, double startPhase, bool isOnGrid) noexcept
{
    phase = toPhase (startPhase);
    // With both flags down, the next update() treats the mode as newly started and resets the
    // grain cloud. hasSource stays as it is, so an unchanged sample is not handed over again.
    isNeeded = hasOwnGrains = false;
    retrigger (block, isOnGrid);
}

// Leaves the phase and the grain cloud running; start() is what sets those back.
void SynthOscillator::retrigger (const SynthBlockSnapshot& block, bool isOnGrid) noexcept
{
    const auto knobs = block.getKnobs();
    const auto& p = block.names.oscillators[index].modal;
    grains.restartClock (isOnGrid, block.grid);

    // Asks the block for the mode, because the member is only brought up to date in update().
    if (block.oscillators[index].mode == OscMode::modal)
        modal.noteOn (knobs.share (block.names.analog) < 0.001f, knobs.isOn (p.legato) || knobs.isOn (p.loop));
}

void SynthOscillator::release (const SynthBlockSnapshot& block) noexcept
{
    if (! block.getKnobs().isOn (block.names.oscillators[index].modal.hold))
        modal.release();
}

bool SynthOscillator::update (const SynthBlockSnapshot& block, const ControlValues& values, const Tuning& tuning, SynthTick tick) noexcept
{
    const auto& shared = block.oscillators[index];
    const auto& p = block.names.oscillators[index];
    const auto& routes = block.routes;
    const auto rate = (float) block.sampleRate;

    const auto steps = [&] (const SynthParameter& pitch) {
        return routes.isQuantised (pitch) || routes.getExternallyQuantised()[pitch.index];
    };
    // Octave choice 2 is no shift. Choice 3 with -5 semitones gives 1 - 5/12 = 0.583 octaves, a
    // ratio of about 1.498.
    const float octaves = (float) (values.whole (p.octave) - 2) + values[p.semitones] / 12.0f + values[p.cents] / 1200.0f;
    const float ratio = std::exp2 (octaves), lead = tuning.lead * ratio;
    frequency = tuning.frequency * ratio;
    // The cap of 1000 cycles per sample keeps the step far inside 64 bits, which hold 2^19 cycles
    // at this scale.
    increment.aim (std::min (frequency / rate, 1000.0f), tick, steps (p.octave) || steps (p.semitones) || steps (p.cents));
    position.aim (clamp01 (values.share (p.position) + (shared.mode == OscMode::granular ? tuning.positionOffset : 0.0f)),
                  tick,
                  routes.isQuantised (p.position));

    // The lead is added once, at the note's first tick, and is scaled by the ratio like the
    // frequency. A start at 0.9 with a lead of 0.3 wraps to 0.2.
    if (tick.isFirst)
        phase = (phase + toPhase (lead)) & (wholeCycle - 1);

    // The exchange stands first so that the new need is stored on a first tick too.
    const bool wasNeeded = std::exchange (isNeeded, tuning.isNeeded) && ! tick.isFirst;
    const bool isOtherMode = std::exchange (mode, shared.mode) != shared.mode;
    hasOwnGrains &= ! isOtherMode;

    // Pitch, position and mode are already up to date here, so skip() can keep the phase moving
    // while nothing is rendered.
    if (! isNeeded)
        return false;

    // A mode that has not been running begins as at a note's start.
    SynthTick ownTick { tick.elapsed, ! wasNeeded || isOtherMode };
    const auto trim = SampleTrim::limited (values.share (p.offset), values.share (p.inset));
    bool breaks = isOtherMode;

    switch (mode)
    {
        case OscMode::wavetable:
            // Phase modulation raises the highest reading frequency: at 440 Hz an amount of 0.5
            // gives 1320 Hz.
            breaks |= wave.update (values, p.warp, shared.wave, shared.foldCycle, frequency * (1.0f + 4.0f * tuning.fmAmount), ownTick);
            break;

        case OscMode::granular:
            breaks |= updateGrains (shared, values, p, trim);
            break;

        case OscMode::partials:
            // A new set of partials starts the mode afresh, even in the middle of a note.
            ownTick.isFirst |= std::exchange (partialsGeneration, shared.partialsGeneration) != shared.partialsGeneration;
            partials.update (values,
                             p.partials,
                             shared.partialsLeft,
                             shared.partialsRight,
                             { increment.to, rate, lead, position.to, trim },
                             ownTick);
            breaks |= ownTick.isFirst;
            break;

        case OscMode::modal:
        {
            auto params = ModalParams::read (values, p.modal);
            // scIn keeps its value only if exciterSource is on or the block brings a side input;
            // otherwise it is 0.
            params.scIn = values.isOn (p.modal.exciterSource) || block.sideInput != nullptr ? params.scIn : 0.0f;
            breaks |= modal.update (params, frequency, ownTick);
            break;
        }
    }

    // An oscillator that was not running before has nothing to break off, so its fresh start is
    // not reported.
    return breaks && wasNeeded;
}

bool SynthOscillator::updateGrains (const SynthBlockSnapshot::Oscillator& shared,
                                    const ControlValues& values,
                                    const SynthParameters::Oscillator& p,
                                    SampleTrim trim) noexcept
{
    // While the level is at 0 the cloud only waits: a tremolo must not make it gather anew in every cycle.
    const bool isFirst = ! std::exchange (hasOwnGrains, true);
    const bool isOtherSample = std::exchange (sampleGeneration, shared.sampleGeneration) != shared.sampleGeneration;

    // Here too the exchange comes first, so the flag is set whichever condition holds.
    if (! std::exchange (hasSource, true) || isOtherSample)
        grains.setSource (shared.sample);

    if (isFirst)
        grains.reset();

    // The shifters are shared by the voices, so only this voice's part is reset.
    if (shared.shifters != nullptr && (isFirst || isOtherSample))
        shared.shifters->reset (voice);

    auto settings = GrainSettings::read (values, p.grains);
    settings.pitchShift = shared.shifters != nullptr;
    grains.setSettings (settings);
    grains.setTrim (trim);
    // A first start is not reported as a break, only a change of sample.
    return isOtherSample;
}

void SynthOscillator::advancePhase (TickSpan span, CyclePhase* phases, bool* wraps, const bool* restarts) noexcept
{
    constexpr int extraBits = phaseBits - 32;
    const auto change = toPhase (increment.step());
    // Starts from the step at the span's place in the tick, so a tick cut into several spans runs
    // through the same steps as a whole one.
    auto now = phase, step = toPhase (increment.from) + change * span.start;

    if (wraps == nullptr && restarts == nullptr)
    {
        // No wrapping is needed in this loop: the cast to 32 bits drops whole cycles, and the mask
        // at the end does the rest.
        for (int i = 0; i < span.length; ++i, now += step, step += change)
            phases[i].bits = (juce::uint32) (now >> extraBits);
    }
    else
    {
        for (int i = 0; i < span.length; ++i, step += change)
        {
            // A restart takes effect on its own sample, which gets phase 0. Otherwise the phase is
            // wrapped first, so that reaching wholeCycle below means exactly that this step ends a
            // cycle.
            now = restarts != nullptr && restarts[i] ? 0 : now & (wholeCycle - 1);
            phases[i].bits = (juce::uint32) (now >> extraBits);
            now += step;

            // Marks the last sample of a cycle, not the first of the next: from 0.9 with a step of
            // 0.2, this sample is flagged and the next one reads 0.1.
            if (wraps != nullptr)
                wraps[i] = now >= wholeCycle;
        }
    }

    phase = now & (wholeCycle - 1);
}

void SynthOscillator::skip (TickSpan span) noexcept
{
    // Sums the places start to start + length - 1, by which the step has grown: 16 to 19 give 4 *
    // 35 / 2 = 70. The product is always even, so the phase ends exactly where advancePhase()
    // without restarts would leave it.
    const int sumOfPlaces = span.length * (2 * span.start + span.length - 1) / 2;
    phase = (phase + span.length * toPhase (increment.from) + sumOfPlaces * toPhase (increment.step())) & (wholeCycle - 1);
}

void SynthOscillator::render (const SynthBlockSnapshot& block,
                              const OscillatorInput& input,
                              int quietSamples,
                              OscillatorSignal& signal) noexcept
{
    const auto& shared = block.oscillators[index];

    switch (mode)
    {
        case OscMode::wavetable:
            return wave.render (block.span, position, input, signal);
        case OscMode::partials:
            return partials.render (block.span, shared.air, quietSamples, signal);
        case OscMode::modal:
            return modal.render (block.span, input, signal);
        case OscMode::granular:
            break;
    }

    grains.renderGrains (signal.mid.data(), signal.side.data(), block.span, position, frequency, block.grid);

    // Must run before the conversion below, as the shifters work on left and right while the
    // signal's buffers still hold those.
    if (shared.shifters != nullptr)
        shared.shifters->process (voice, signal.mid.data(), signal.side.data(), block.span.length, grains.getShiftRatio (frequency));

    signal.convertFromLeftAndRight (block.span.length);
    // A mono or absent sample reports no side, which lets a FilterPath stay on one channel if its
    // gains agree.
    signal.hasSide = shared.sample != nullptr && ! shared.sample->isMono;
}

} // namespace halcyne
