// SPDX-License-Identifier: AGPL-3.0-or-later
#include "synth/engine/SnapshotKeeper.h"

#include "dsp/SampleMath.h"
#include "plugin/GlobalSettings.h"
#include "plugin/parameters/TempoDivisions.h"
#include "synth/engine/filters/Vowels.h"
#include "synth/engine/voices/SynthVoice.h"

namespace halcyne
{

// Keeps the snapshot that the voices read in step with the parameters, the host and the clock.
// prepare() sets the sample rate and the buffer size, on which the rest depends. startRun() then
// takes in what changed since the last run, startSpan() places the span on the beat grid, and
// startTick() moves the controls, shared LFOs and fold cycles on, using the grid that startSpan()
// stored. Changes are collected in hasNewParameters and needsTick, which startRun() clears.
SnapshotKeeper::SnapshotKeeper (const SourceServices& services, const ParameterSet& parametersToRead, SynthBlockSnapshot& snapshotToKeep)
    : modulation (services.modulation),
      library (services.waveTables),
      globalSettings (GlobalSettings::instance (services.edition)),
      parameters (parametersToRead),
      snapshot (snapshotToKeep)
{
    // The tables that all synthesisers share are built here, and not by a first note.
    getBandLimitedTables();
    vowels::findGain ({});
}

void SnapshotKeeper::prepare (double sampleRate, int maxBlockSize)
{
    // Has to be set before readKnobs(), which builds the envelope and LFO settings from it.
    snapshot.sampleRate = sampleRate;
    sideInput.assign ((size_t) maxBlockSize, 0.0f);
    readKnobs();
    snapshot.controls.finishGlides();
    parametersChanged();
}

void SnapshotKeeper::reset() noexcept
{
    sharedLfos = { SynthLfo (0x6c078965), SynthLfo (0x14057b7d), SynthLfo (0x2545f491), SynthLfo (0x9e3779b1) };
    // Without a remembered line, the first span after a reset cannot mistake the jump in time for
    // a crossed line.
    envelopeLines = {};
    sideHold = 0;

    for (size_t osc = 0; osc < numSynthOscillators; ++osc)
        snapshot.oscillators[osc].air.reset (osc);
}

void SnapshotKeeper::setMaterial (size_t osc, const OscillatorMaterial& material) noexcept
{
    // What they pointed to was still alive when the new objects were made, so equal addresses mean equal objects.
    auto& shared = snapshot.oscillators[osc];
    // Yields 1 when the pointer changed, so a generation grows by 2 if both of its objects are
    // new. Only the fact that it differs matters.
    const auto replace = [] (auto*& pointer, auto& owner) { return std::exchange (pointer, owner.get()) != owner.get() ? 1u : 0u; };

    shared.sampleGeneration += replace (shared.sample, material.sample) + replace (shared.shifters, material.shifters);
    shared.partialsGeneration +=
        replace (shared.partialsLeft, material.partialsLeft) + replace (shared.partialsRight, material.partialsRight);
    needsTick = true;
}

// A negative index means no table. The snapshot's wave follows at the next startRun().
void SnapshotKeeper::setTableIndex (size_t osc, int index) noexcept
{
    tableIndices[osc] = index;
    tables[osc] = index >= 0 ? library.useTable (index) : nullptr;
}

//==============================================================================
bool SnapshotKeeper::startRun (const SourceBlock& block, double tempo, bool isSounding) noexcept
{
    // The routes come before the knobs, because readKnobs() asks them what is quantised
    // externally.
    snapshot.routes.refresh (modulation, block.firstSlot);
    snapshot.globalViaValues = block.modulation;
    // The LFO settings depend on the tempo, so a new tempo counts as a new parameter.
    hasNewParameters |= std::exchange (snapshot.tempo, tempo) != tempo;

    if (std::exchange (hasNewParameters, false))
        readKnobs();

    // With nothing to hear, the controls jump to their targets, and the next note does not begin
    // in the middle of a glide.
    if (! isSounding)
        snapshot.controls.finishGlides();

    for (size_t osc = 0; osc < numSynthOscillators; ++osc)
    {
        auto& shared = snapshot.oscillators[osc];
        const auto wave = WaveChoice::make (
            snapshot.getKnobs().whole (snapshot.names.oscillators[osc].wave), tableIndices[osc], tables[osc].get());
        needsTick |= std::exchange (shared.wave, wave) != wave; // the old table may be gone
        // One bit per oscillator: 5 exports the first and the third.
        shared.isExported = (block.wantedOscillators >> osc & 1) != 0;
    }

    takeSideInput (block);
    return std::exchange (needsTick, false);
}

void SnapshotKeeper::readKnobs() noexcept
{
    const auto& names = snapshot.names;
    const auto knobs = snapshot.getKnobs();
    snapshot.controls.take (parameters, snapshot.routes.getExternallyQuantised());

    for (size_t i = 0; i < numSynthEnvelopes; ++i)
        snapshot.envelopes[i] = buildEnvelopeSettings (knobs, names.envelopes[i], snapshot.sampleRate);

    for (size_t i = 0; i < numSynthLfos; ++i)
        snapshot.lfos[i] = buildLfoSettings (knobs, names.lfos[i], snapshot.sampleRate, snapshot.tempo);

    for (size_t osc = 0; osc < numSynthOscillators; ++osc)
        snapshot.oscillators[osc].mode = (OscMode) knobs.whole (names.oscillators[osc].mode);

    readMixerSwitches();
}

// A single solo silences every channel without one, and mute is then not looked at: a channel both
// soloed and muted is heard. Without any solo, a channel is silent if either its solo switch
// stands at mute or its mute is on.
void SnapshotKeeper::readMixerSwitches() noexcept
{
    constexpr int solo = 1, mute = 2;
    const auto& names = snapshot.names;
    const auto knobs = snapshot.getKnobs();
    const auto isSoloed = [&] (const SynthParameters::Channel& p) { return knobs.whole (p.solo) == solo; };
    const bool hasSolo = isSoloed (names.noise) || std::ranges::any_of (names.oscillators, isSoloed, &SynthParameters::Oscillator::channel);

    const auto isSilenced = [&] (const SynthParameters::Channel& p) {
        return hasSolo ? ! isSoloed (p) : knobs.whole (p.solo) == mute || knobs.isOn (p.mute);
    };

    for (size_t osc = 0; osc < numSynthOscillators; ++osc)
        snapshot.oscillators[osc].isSilenced = isSilenced (names.oscillators[osc].channel);

    snapshot.isNoiseSilenced = isSilenced (names.noise);
}

// The parameter is an index from 0 to 9: 5 gives 8 voices, and 0 leaves the cap to the global
// settings.
int SnapshotKeeper::getVoiceCap() const noexcept
{
    constexpr std::array caps { 0, 1, 2, 4, 6, 8, 12, 16, 24, 32 };
    const int cap = caps[(size_t) snapshot.getKnobs().whole (snapshot.names.voiceCap)];
    return cap > 0 ? cap : globalSettings.getVoiceCap();
}

// Mixes the side input to mono and holds it open for 0.13 seconds after the last block that was
// loud enough. At 48 kHz this is about 6240 samples, or twelve more blocks of 512. When the hold
// has run out, startSpan() hands out nullptr.
void SnapshotKeeper::takeSideInput (const SourceBlock& block) noexcept
{
    constexpr float silence = 1.0e-5f, loudest = 1000.0f;
    constexpr double holdSeconds = 0.13;
    const int numSamples = std::clamp (block.numSamples, 0, (int) sideInput.size());
    sideHold = std::max (0, sideHold - numSamples);

    // While the hold lasts, the voices still read the buffer, so it is filled with zeros and does
    // not repeat the last block.
    if (block.sidechainLeft == nullptr)
        return (void) std::fill_n (sideInput.begin(), sideHold > 0 ? numSamples : 0, 0.0f);

    for (int i = 0; i < numSamples; ++i)
        sideInput[(size_t) i] = 0.5f * (block.sidechainLeft[i] + block.sidechainRight[i]);

    // Done before the peak is taken, so that a NaN cannot upset the comparison with silence.
    samples::clearNonFinite (sideInput.data(), numSamples);
    juce::FloatVectorOperations::clip (sideInput.data(), sideInput.data(), -loudest, loudest, numSamples);

    if (samples::peakOf (sideInput.data(), numSamples) > silence)
        sideHold = (int) (holdSeconds * snapshot.sampleRate);
}

//==============================================================================
int SnapshotKeeper::getSamplesUntilLfoStep (const GridPlace& grid) const noexcept
{
    // One more than a tick is long, so that a result above SynthTick::length means no step within
    // the next tick.
    int nearest = SynthTick::length + 1;

    for (const auto& lfo : snapshot.lfos)
        if (lfo.sync && lfo.wave >= SynthLfoWave::sampleAndHold && grid.beat >= 0.0)
            nearest = grid.findNextLine (lfo.periodBeats, nearest);

    return nearest;
}

// position is where the span begins within the run's side input.
void SnapshotKeeper::startSpan (const GridPlace& grid, int position, int numSamples) noexcept
{
    const auto knobs = snapshot.getKnobs();
    snapshot.grid = grid;
    snapshot.sideInput = sideHold > 0 ? sideInput.data() + position : nullptr;

    for (size_t i = 0; i < numSynthEnvelopes; ++i)
    {
        auto& retrigger = snapshot.envelopeRetriggers[i] = -1;
        const auto lastLine = std::exchange (envelopeLines[i], std::nullopt);

        if (const auto& p = snapshot.names.envelopes[i]; knobs.isOn (p.sync))
        {
            const double period = tempoDivisionBeats (knobs.whole (p.division));
            envelopeLines[i] = grid.indexAt (numSamples - 1, period);

            if (lastLine.has_value() && *lastLine != grid.indexAt (0, period))
                retrigger = 0;
            else if (const int line = grid.findNextLine (period, numSamples); line < numSamples)
                retrigger = line;
        }
    }
}

void SnapshotKeeper::startTick (int elapsed, const SynthVoice* newest) noexcept
{
    snapshot.controls.advance (elapsed);
    snapshot.routes.advance ((float) (elapsed / snapshot.sampleRate));

    for (size_t i = 0; i < numSynthLfos; ++i)
    {
        const auto& settings = snapshot.lfos[i];

        // A synced LFO takes its phase from the grid and so cannot drift. It runs freely while the
        // beat is negative.
        if (settings.sync && snapshot.grid.beat >= 0.0)
            sharedLfos[i].lockTo (snapshot.grid.linesAt (0, settings.periodBeats));
        else
            sharedLfos[i].advance (settings.phaseInc * elapsed);

        snapshot.sharedLfoValues[i] = sharedLfos[i].output (settings, elapsed);
    }

    updateCycles (newest);
}

// Gives each folding oscillator the single cycle of another one, or nullptr if it does not fold
// that way. Its own number is skipped in the choice: for oscillator 1, a foldSource of 1 means
// oscillator 0, and 2 means oscillator 2. A fold of zero still needs the cycle when it is routed,
// as modulation may raise it.
void SnapshotKeeper::updateCycles (const SynthVoice* newest) noexcept
{
    const auto knobs = snapshot.getKnobs();

    for (size_t osc = 0; osc < numSynthOscillators; ++osc)
    {
        const auto& p = snapshot.names.oscillators[osc].warp;
        auto& folding = snapshot.oscillators[osc];
        folding.foldCycle = nullptr;

        if (knobs.whole (p.foldSource) == 0 || folding.mode != OscMode::wavetable
            || (knobs[p.fold] <= 0.0f && ! snapshot.routes.isRouted (p.fold)))
            continue;

        // The choice counts the two other oscillators.
        const auto choice = (size_t) knobs.whole (p.foldSource) - 1, other = choice < osc ? choice : choice + 1;
        const auto& source = snapshot.oscillators[other];
        auto& cache = cycles[other];

        if (source.mode != OscMode::wavetable)
            continue;

        // All voices share this cycle, so it can follow only one of them: the newest, or the knob
        // when there is none.
        const float position = newest != nullptr ? newest->getOscillator (other).getPosition()
                                                 : knobs.share (snapshot.names.oscillators[other].position);

        // Rendered again only for another key or another set. Two oscillators that fold with the
        // same source share its cache.
        if (const auto key = source.wave.keyAt (position); key != cache.key || source.wave.set != cache.set)
        {
            source.wave.renderCycle (position, cache.cycle);
            cache.key = key;
            cache.set = source.wave.set;
        }

        folding.foldCycle = &cache.cycle;
    }
}

// Rendered once per oscillator for all voices, and skipped when no active voice wants it.
// snapshot.span has to describe the current span by now.
void SnapshotKeeper::renderAir (std::span<SynthVoice*> activeVoices) noexcept
{
    for (size_t osc = 0; osc < numSynthOscillators; ++osc)
        if (auto& shared = snapshot.oscillators[osc]; shared.partialsLeft != nullptr)
            if (std::ranges::any_of (activeVoices, [=] (const SynthVoice* voice) { return voice->getOscillator (osc).wantsAir(); }))
                shared.air.render (*shared.partialsLeft, shared.partialsGeneration, snapshot.sampleRate, snapshot.span.length);
}

} // namespace halcyne
