// SPDX-License-Identifier: AGPL-3.0-or-later
#include "synth/engine/SynthSource.h"

#include "plugin/parameters/TempoDivisions.h"
#include "synth/engine/oscillators/ModalExciter.h"
#include "synth/engine/oscillators/WaveOscillator.h"
#include "synth/sources/wavetables/WaveTableLibrary.h"

namespace halcyne
{

// What a SynthSource answers its panels.

namespace
{
// Works out what the panels draw, without changing the sound. Answers come from the parameters, or
// while a voice is playing from the live values that the audio side leaves in the SynthDisplay. An
// index out of range gets a neutral answer or that of the first item. This helper does not check
// its index, so its callers do.
const SynthParameters::Oscillator& namesOf (int osc) noexcept { return SynthParameters::get().oscillators[(size_t) osc]; }

// The set may be null where only the key is wanted; rendering a cycle passes the real one.
WaveChoice findWave (const SynthSource& synth, int osc, const MipSet* set) noexcept
{
    return WaveChoice::make (synth.getParameters().getInt (namesOf (osc).wave.index), synth.getOscWaveTableIndex (osc), set);
}
} // namespace

std::vector<SynthSource::ModRoute> SynthSource::getModRoutes (int firstSlot) const
{
    std::vector<ModRoute> routes;

    // The index counts every route, including those that are not ours: if only the first and third
    // belong here, they get 0 and 2.
    for (int index = 0; const auto& route : modulation.copyRoutes())
        if (const auto own = ModRoute::from (route, index++, firstSlot))
            routes.push_back (*own);

    return routes;
}

// An oscillator out of range counts as Wavetable, which is why getOscWaveformKey checks the index
// itself as well.
OscMode SynthSource::getOscMode (int osc) const noexcept
{
    return isSynthOscillator (osc) ? (OscMode) parameters.getInt (namesOf (osc).mode.index) : OscMode::wavetable;
}

float SynthSource::getOscPositionForDisplay (int osc) const noexcept
{
    if (! isSynthOscillator (osc))
        return 0.0f;

    return hasLiveValues ? (float) liveOscillators[(size_t) osc].position : parameters.getShare (namesOf (osc).position.index);
}

juce::int64 SynthSource::getOscWaveformKey (int osc) const
{
    return isSynthOscillator (osc) && getOscMode (osc) == OscMode::wavetable
               ? findWave (*this, osc, nullptr).keyAt (getOscPositionForDisplay (osc))
               : -1;
}

// A negative key also covers an index out of range, so the lines below need no check of their own.
bool SynthSource::renderOscCycle (int osc, OscCycle& cycle) const
{
    if (getOscWaveformKey (osc) < 0)
        return false;

    // Held in a local variable, so the table stays in use until the cycle has been rendered.
    const auto set = getWaveTableLibrary().useTable (getOscWaveTableIndex (osc));
    findWave (*this, osc, set.get()).renderCycle (getOscPositionForDisplay (osc), cycle);
    return true;
}

int SynthSource::getOscScope (int osc, float* scope, float* frequencies, float* amplitudes) const noexcept
{
    if (! isSynthOscillator (osc) || scope == nullptr)
        return 0;

    const auto& modal = modalDisplay[(size_t) osc];
    // Read once, since the audio thread may change it meanwhile; the loop and the returned count
    // then agree. With no modes the scope is drawn flat, and the other two arrays are left alone.
    const int numModes = modal.scopeModes;
    std::ranges::transform (modal.scope, scope, [=] (float sample) { return numModes > 0 ? sample : 0.0f; });

    for (int mode = 0; mode < numModes; ++mode)
    {
        frequencies[mode] = modalRatio (mode, modal.scopeSpread) * modal.scopeFrequency;
        amplitudes[mode] = modalWeight (mode);
    }

    return numModes;
}

void SynthSource::getOscWaveformPreview (int osc, float* shape) const noexcept
{
    if (! isSynthOscillator (osc) || shape == nullptr)
        return;

    const auto& modal = modalDisplay[(size_t) osc];
    // The wave as it is being played, or the knob while there are no modes to show.
    const float wave = modal.scopeModes > 0 ? (float) modal.wave : parameters.getShare (namesOf (osc).modal.wave.index);

    // The last point lies one step before 1, so the start of the cycle is not drawn twice.
    for (int i = 0; i < Modal::shapeLength; ++i)
        shape[i] = modalExciterWave ((float) i / Modal::shapeLength, wave, 0.0f);
}

EnvelopeDisplayState SynthSource::getEnvelopeDisplayState (int envelope) const noexcept
{
    const auto& p = SynthParameters::get().envelopes[juce::isPositiveAndBelow (envelope, numSynthEnvelopes) ? (size_t) envelope : 0];
    const auto bend = [this] (const SynthParameter& percent) { return envelopeBendFromPercent (parameters[percent.index]); };
    const int delay = parameters.getInt (p.delay.index);

    // The delay is given twice: as a time, where a rate of 1000 samples a second makes the count
    // milliseconds, and as the plain setting.
    return { parameters[p.attack.index],
             parameters[p.decay.index],
             parameters.getShare (p.sustain.index),
             parameters[p.release.index],
             bend (p.attackBend),
             bend (p.decayBend),
             bend (p.releaseBend),
             envelopeDelaySamples (delay, hostBpm, 1000.0),
             delay };
}

LfoDisplayState SynthSource::getLfoDisplayState (int lfo) const noexcept
{
    const auto& p = SynthParameters::get().lfos[juce::isPositiveAndBelow (lfo, numSynthLfos) ? (size_t) lfo : 0];
    const bool isSynced = parameters.isOn (p.sync.index);
    // Synced, the rate is one over the division's length: a quarter note at 120 BPM lasts 0.5
    // seconds and gives 2 cycles a second.
    const float rate = isSynced ? (float) (1.0 / tempoDivisionSeconds (parameters.getInt (p.division.index), hostBpm))
                                : parameters[p.rate.index];
    return { parameters.getInt (p.wave.index), rate, parameters.getShare (p.fade.index), parameters[p.smooth.index], isSynced };
}

} // namespace halcyne
