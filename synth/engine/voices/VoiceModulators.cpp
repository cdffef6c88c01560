// SPDX-License-Identifier: AGPL-3.0-or-later
#include "synth/engine/voices/VoiceModulators.h"

#include "dsp/Glide.h"

namespace halcyne
{

using Source = PerVoiceModSource;

namespace
{
void readNote (const SynthBlockSnapshot& block, const SynthNote& note, VoiceSourceValues& sources) noexcept
{
    sources[Source::velocity] = note.velocity;
    // Note 60 gives 0, note 90 gives 0.5, and note 120 and above give 1.
    sources[Source::keyTrack] = std::clamp ((float) (note.note - 60) / 60.0f, -1.0f, 1.0f);
    sources[Source::pressure] = block.expressionOf (note.channel).pressure;
    sources[Source::slide] = block.expressionOf (note.channel).timbre;
    std::ranges::copy (block.zidurazeValues, sources.fourFrom (Source::starNote).begin());
}

// The values may be the plain knobs, as in start, or the modulated ones, as in latch.
float peakOf (const ControlValues& values, const SynthParameters::Envelope& p, float velocity) noexcept
{
    return values.isOn (p.velocity) ? velocity : 1.0f;
}

float delayOf (const SynthBlockSnapshot& block, const ControlValues& values, const SynthParameters::Envelope& p) noexcept
{
    return envelopeDelaySamples (values.whole (p.delay), block.tempo, block.sampleRate);
}
} // namespace

VoiceSourceValues VoiceModulators::getStartValues (const SynthBlockSnapshot& block, const SynthNote& note, float random) noexcept
{
    VoiceSourceValues sources;
    readNote (block, note, sources);
    sources[Source::random] = random;

    for (size_t i = 0; i < numSynthLfos; ++i)
    {
        // An LFO of the voice's own is read at phase 0. Its random value is spread from 0..1 to
        // -1..1.
        const float value = block.isLfoShared (i) ? block.sharedLfoValues[i] : lfoWaveValue (block.lfos[i].wave, 0.0, 2.0f * random - 1.0f);
        // An LFO that fades in contributes nothing at the note's start.
        sources.lfoFades[i] = block.lfos[i].fadeSamples > 0.0f ? 0.0f : 1.0f;
        sources[lfoModSources[i]] = value * sources.lfoFades[i];
    }

    return sources;
}

void VoiceModulators::start (const SynthBlockSnapshot& block, const SynthNote& note, juce::uint32 seed, bool isRetrigger) noexcept
{
    // Each LFO mixes its own constant into the voice's seed, so that the four do not start from
    // the same one.
    constexpr juce::uint32 lfoSeeds[numSynthLfos] { 0x2545f491, 0xa0ae3efa, 0x1b873593, 0xcc9e2d51 };
    const auto knobs = block.getKnobs();

    // On a retrigger the envelopes go on from their levels, and the lanes' chance from where it
    // was.
    if (! isRetrigger)
    {
        envelopes = {};
        chance = seed ^ 0x85ebca6b;
    }

    for (size_t i = 0; i < envelopes.size(); ++i)
    {
        const auto& p = block.names.envelopes[i];
        // Peak and delay come from the plain knobs for now, because the sums do not yet belong to
        // this note. The first update sets both again with modulation, in latch.
        envelopes[i].start (peakOf (knobs, p, note.velocity), delayOf (block, knobs, p), isRetrigger && i <= amplitudeEnvelope);
    }

    for (size_t i = 0; i < lfos.size(); ++i)
        if (! isRetrigger || block.lfos[i].retrig)
            lfos[i] = { SynthLfo (seed ^ lfoSeeds[i]), block.lfos[i].fadeSamples > 0.0f ? 0.0f : 1.0f };

    // Makes the next update latch anew, and the next render treat its span as the note's first.
    isLatched = hasSounded = false;
}

void VoiceModulators::update (const SynthBlockSnapshot& block, const SynthNote& note, const Touch& touch, SynthTick tick) noexcept
{
    // The exchange hands back the version of the previous update. When the routes have changed,
    // the sums are cleared so that nothing of the old routes stays in them.
    if (std::exchange (routesVersion, block.routes.getVersion()) != block.routes.getVersion())
        sums = {};

    // The sources must all be written before the routes are evaluated. The envelope levels among
    // them are those that the last render left.
    updateLfos (block, tick.elapsed);
    updateLanes (block, touch.startBeat, tick);
    readNote (block, note, sources);
    sources[Source::random] = touch.random;
    sources[Source::lift] = touch.lift;
    sources[Source::polyPressure] = touch.pressure;

    for (size_t i = 0; i < envelopes.size(); ++i)
        sources[envelopeModSources[i]] = envelopes[i].getLevel();

    // A slew takes no time as no slew at all, so a first tick counts as one sample.
    block.routes.evaluate (sources, block.globalViaValues, slews, (float) (std::max (tick.elapsed, 1) / block.sampleRate), sums);

    // Has to follow the evaluation, whose sums it reads, and happens once per start.
    if (! std::exchange (isLatched, true))
        latch (block, note.velocity);

    for (size_t i = 0; i < settings.size(); ++i)
    {
        // Settings with routes of their own stay as the note's start had them, while the others
        // follow the block.
        if (! hasOwnSettings[i])
            settings[i] = block.envelopes[i];

        // Sustain is not latched: it follows its modulation on every update, whichever settings
        // are in use.
        settings[i].sustain = getValues (block).share (block.names.envelopes[i].sustain);
    }
}

void VoiceModulators::updateLfos (const SynthBlockSnapshot& block, int elapsed) noexcept
{
    for (size_t i = 0; i < lfos.size(); ++i)
    {
        const auto& shared = block.lfos[i];
        const auto& rate = block.names.lfos[i].rate;
        auto& lfo = lfos[i];
        float value = block.sharedLfoValues[i];

        if (lfo.fade < 1.0f)
            lfo.fade = shared.fadeSamples > 0.0f
                           ? std::min (1.0f, lfo.fade + (float) elapsed / (shared.fadeSamples * lfo.fadeFactor))
                           : 1.0f;

        if (! block.isLfoShared (i))
        {
            // The limits are the rate parameter's own, turned from cycles per second into cycles
            // per sample.
            const double modulated = std::clamp (shared.phaseInc * getValues (block).factor (rate, 5.0f),
                                                 rate.lowest / block.sampleRate,
                                                 rate.highest / block.sampleRate);
            // A synced LFO ignores modulation of its rate, which would pull it off the beat.
            lfo.own.advance ((shared.sync ? shared.phaseInc : modulated) * elapsed);
            value = lfo.own.output (shared, elapsed);
        }

        // A shared LFO has one value for all voices, but each voice fades it in by itself.
        sources[lfoModSources[i]] = value * lfo.fade;
        sources.lfoFades[i] = lfo.fade;
    }
}

void VoiceModulators::updateLanes (const SynthBlockSnapshot& block, double startBeat, SynthTick tick) noexcept
{
    const auto lanes = sources.fourFrom (Source::lane1);

    if (block.lanes == nullptr)
        return std::fill (lanes.begin(), lanes.end(), 0.0f);

    constexpr double smoothingSeconds = 0.0015;
    // The first tick takes the steps at once; otherwise the note would slide in from the lane
    // values of the one before.
    const float share = tick.isFirst ? 1.0f : shareOfWay (smoothingSeconds, block.sampleRate, tick.elapsed);
    std::array<float, 4> steps {};
    block.lanes->readLanes (startBeat, chance, steps);

    for (size_t i = 0; i < lanes.size(); ++i)
        lanes[i] = synthMath::mix (lanes[i], steps[i], share);
}

// Fixes what a note keeps from its first moment: envelope times and bends that have a route,
// peaks, delays, LFO fade times and a routed glide.
void VoiceModulators::latch (const SynthBlockSnapshot& block, float velocity) noexcept
{
    const auto values = getValues (block);
    const auto& names = block.names;
    const auto isRouted = [&] (const SynthParameter& p) { return block.routes.isRouted (p); };

    for (size_t i = 0; i < envelopes.size(); ++i)
    {
        const auto& p = names.envelopes[i];
        hasOwnSettings[i] =
            std::ranges::any_of (std::array { p.attack, p.decay, p.release, p.attackBend, p.decayBend, p.releaseBend }, isRouted);

        if (hasOwnSettings[i])
            settings[i] = buildEnvelopeSettings (values, p, block.sampleRate);

        envelopes[i].setPeak (peakOf (values, p, velocity));
        envelopes[i].resyncDelay (delayOf (block, values, p));
    }

    for (size_t i = 0; i < lfos.size(); ++i)
        lfos[i].fadeFactor = values.factor (names.lfos[i].fade, 4.0f);

    // Without a route this stays empty, and getGlideMilliseconds reads the knob as it is at that
    // time.
    latchedGlide = isRouted (names.glide) ? std::optional (values[names.glide] * values.factor (names.glide, 4.0f)) : std::nullopt;
}

void VoiceModulators::renderEnvelopes (const SynthBlockSnapshot& block, bool holdsFilterEnvelope, float* amplitudes) noexcept
{
    constexpr double retriggerFadeSeconds = 0.002;

    for (size_t i = 0; i < envelopes.size(); ++i)
    {
        // The filter envelope is skipped only on the caller's word, the amplitude envelope never,
        // and the rest when no route uses them.
        if (i == filterEnvelope ? holdsFilterEnvelope : i != amplitudeEnvelope && ! block.routes.uses (envelopeModSources[i]))
            continue;

        // A note that begins on the beat needs no second start.
        const int retriggerAt = block.envelopeRetriggers[i], before = std::max (retriggerAt, 0);
        float* const levels = i == amplitudeEnvelope ? amplitudes : nullptr;
        // In a span of 32 samples with a retrigger at 10, the envelope advances by 10, starts
        // again, and advances by the other 22.
        envelopes[i].advance (settings[i], before, levels);

        // In a note's first span a retrigger at sample 0 is passed over, as the envelope starts
        // there anyway; one at sample 1 or later counts.
        if (retriggerAt >= (hasSounded ? 0 : 1))
            envelopes[i].retrigger (retriggerFadeSeconds * block.sampleRate);

        envelopes[i].advance (settings[i], block.span.length - before, levels != nullptr ? levels + before : nullptr);
    }

    // Set after the loop, so that all envelopes see the same value within a span.
    hasSounded = true;
}

} // namespace halcyne
