// SPDX-License-Identifier: AGPL-3.0-or-later
#include "synth/engine/SynthDisplayFeed.h"

#include "dsp/SampleMath.h"
#include "modulation/RouteMath.h"

namespace halcyne
{

// Copies what the voices do into the SynthDisplay. addSpan() fills the scope rings and gathers
// channel peaks span by span; endRun() then shows the modulation sources in each run, but the
// peaks, controls and voices only about every 10 ms, or at once when sound begins or ends. The
// newest voice stands for the synthesiser in the sources and controls, and the shared values and
// knobs take its place when none sounds. The active voices, sorted newest first, feed the grain
// and modal views.
void SynthDisplayFeed::addSpan (const VoiceMix& mix, float outputGain, const float* left, const float* right) noexcept
{
    auto index = (size_t) (int) display.ringWriteIndex;

    for (size_t i = 0; i < (size_t) block.span.length; ++i, index = (index + 1) % SynthDisplay::scopeRingLength)
    {
        display.preFilterRing[index] = outputGain * mix.preFilter[i];
        display.outputRing[index] = 0.5f * (left[i] + right[i]);
    }

    // The loop counts in a local index, so the shared one moves only once the span's samples are
    // in the rings.
    display.ringWriteIndex = (int) index;

    for (size_t channel = 0; channel < peaks.size(); ++channel)
        peaks[channel] = std::max (peaks[channel], samples::peakOf (mix.channels[channel].data(), block.span.length));
}

void SynthDisplayFeed::endRun (int numSamples) noexcept
{
    const auto* newest = findNewestVoice (voices);
    showSources (newest);

    // The countdown restarts in full and drops any overshoot. At 44100 Hz it is 441 samples, so
    // with runs of 256 it goes 185, then -71, and shows on every second run.
    if ((samplesUntilShown -= numSamples) > 0 && display.hasLiveValues == (newest != nullptr))
        return;

    samplesUntilShown = (int) (0.01 * block.sampleRate);
    // Emptying the peaks here makes the next ones cover only what is rendered after this.
    std::ranges::copy (std::exchange (peaks, {}), display.channelPeaks.begin());
    showControls (newest);
    showVoices();
    display.hasLiveValues = newest != nullptr;
}

void SynthDisplayFeed::showSources (const SynthVoice* newest) noexcept
{
    if (newest != nullptr)
    {
        const auto& modulators = newest->getModulators();
        const auto routes = block.routes.getRoutes();
        std::ranges::copy (modulators.getSources().values, display.voiceSources.begin());

        for (size_t i = 0; i < std::min (routes.size(), VoiceRoutes::maxSlews); ++i)
            if (const auto place = (size_t) routes[i].routeIndex; place < display.routeSlews.size())
                display.routeSlews[place] = routeMath::hasSlew (routes[i]) ? modulators.getSlews()[i] : 0.0f;

        return;
    }

    // What belongs to a note stays as the last one left it.
    const auto show = [this] (PerVoiceModSource source, float value) { display.voiceSources[(size_t) source] = value; };
    std::array<float, 4> lanes {};

    if (block.lanes != nullptr)
        block.lanes->readLanes ({}, chance, lanes);

    for (size_t i = 0; i < 4; ++i)
    {
        show (lfoModSources[i], block.sharedLfoValues[i]);
        show (envelopeModSources[i], 0.0f);
        display.voiceSources[(size_t) PerVoiceModSource::lane1 + i] = lanes[i];
    }

    show (PerVoiceModSource::pressure, block.expressionOf (1).pressure);
    show (PerVoiceModSource::slide, block.expressionOf (1).timbre);
    show (PerVoiceModSource::polyPressure, 0.0f);
}

void SynthDisplayFeed::showControls (const SynthVoice* newest) noexcept
{
    const auto values = newest != nullptr ? newest->getModulators().getValues (block) : block.getKnobs();

    for (size_t osc = 0; osc < numSynthOscillators; ++osc)
    {
        const auto& p = block.names.oscillators[osc];
        // Shows the trim after its limits, not the raw knobs: 0.7 and 0.5 exceed 0.98 by 0.22, so
        // each gives up 0.11 and 0.59 and 0.39 appear.
        const auto trim = SampleTrim::limited (values.share (p.offset), values.share (p.inset));

        // The values go in by position, so their order must stay that of LiveOscillator's fields.
        // The bits alone are a plain value, not a share.
        display.liveOscillators[osc] = { values.share (p.position),
                                         trim.offset,
                                         trim.inset,
                                         values.share (p.warp.phaseDistortion),
                                         values.share (p.warp.fold),
                                         values.share (p.warp.symmetry),
                                         values.share (p.warp.drive),
                                         values.share (p.warp.character),
                                         values[p.warp.bits] };

        std::ranges::copy (computeGridWeights (values, p.partials), display.partialBandDisplay[osc].begin());
        display.partialSweepDisplay[osc] = { values[p.partials.sweeps[0]], values[p.partials.sweeps[1]] };
    }

    for (size_t i = 0; i < numSynthFilters; ++i)
    {
        const auto& cutoff = block.names.filters[i].cutoff;
        // A voice's cutoff is held to the parameter's own range before it is shown.
        display.liveFilters[i] = { newest != nullptr ? std::clamp (newest->getFilterSettings (i).cutoff, cutoff.lowest, cutoff.highest)
                                                     : values[cutoff] };
    }
}

void SynthDisplayFeed::showVoices() noexcept
{
    std::array<const SynthVoice*, numSynthVoices> active;
    size_t numActive = 0;

    for (size_t i = 0; i < voices.size(); ++i)
    {
        auto& voice = voices[i];
        auto& shown = display.liveVoices[i];
        shown.isActive = voice.isActive();

        // The envelopes of an idle voice keep their last values, so they mean something only while
        // isActive is set.
        if (! voice.isActive())
            continue;

        active[numActive++] = &voice;

        for (int e = 0; e < numSynthEnvelopes; ++e)
        {
            const auto& envelope = voice.getModulators().getEnvelope (e);
            // A level of 0.3 under a peak of 0.6 shows as 0.5. The floor keeps a peak of 0 from
            // dividing by zero.
            shown.envelopes[(size_t) e] = { envelope.getStage(),
                                            synthMath::clamp01 (envelope.getLevel() / std::max (envelope.getPeak(), 1.0e-6f)) };
        }

        for (size_t filter = 0; filter < numSynthFilters; ++filter)
        {
            auto& hold = display.filterOverloadLevels[filter];
            const float peak = voice.takeDrivePeak (filter);

            // Raises the held level without a lock while a panel may exchange it for 0. A failed
            // exchange reloads seen, and the loop ends once the held level is no lower than this
            // peak.
            for (float seen = hold; seen < peak && ! hold.compare_exchange_weak (seen, peak);)
                continue;
        }
    }

    const auto newestFirst = std::span (active).first (numActive);
    std::ranges::sort (newestFirst, std::greater(), [] (auto* voice) { return voice->getStart().order; });
    display.numActiveVoices = (int) numActive;

    for (size_t osc = 0; osc < numSynthOscillators; ++osc)
    {
        // With no voice the whole, empty list is passed on, since first (1) needs an element; the
        // counts then still go to 0.
        showGrains (osc, display.grainViewAllNotes[osc] || numActive == 0 ? newestFirst : newestFirst.first (1));
        showModal (osc, newestFirst);
    }
}

void SynthDisplayFeed::showGrains (size_t osc, std::span<const SynthVoice*> newestFirst) noexcept
{
    auto& grains = display.grainDisplaySnapshot[osc];
    int numShown = 0, numSounding = 0;

    for (const auto* voice : newestFirst)
    {
        if (const auto& oscillator = voice->getOscillator (osc); oscillator.isRunningAs (OscMode::granular))
        {
            // Each voice gets the records left over by newer ones. If two voices return 150 and
            // 80, 230 sound but 200 are shown, and the second voice's tags fill slots 150 to 199.
            numSounding += oscillator.collectGrains (std::span (grains.records).subspan ((size_t) numShown));

            for (; numShown < std::min (numSounding, SynthDisplay::Grains::maxShown); ++numShown)
                grains.tags[(size_t) numShown] = (juce::uint8) (voice - voices.data());
        }
    }

    grains.numShown = numShown;
    grains.numSounding = numSounding;
}

void SynthDisplayFeed::showModal (size_t osc, std::span<const SynthVoice*> newestFirst) noexcept
{
    auto& shown = display.modalDisplay[osc];
    const ModalOscillator *newest = nullptr, *loudest = nullptr;

    for (const auto* voice : newestFirst)
    {
        const auto& modal = voice->getOscillator (osc).getModal();

        // Voices that have all but faded are passed over, so an older one may count as the newest
        // here.
        if (! voice->getOscillator (osc).isRunningAs (OscMode::modal) || modal.getDisplayLevel() < 0.0001f)
            continue;

        newest = newest != nullptr ? newest : &modal;
        // On equal levels the older voice wins, as only a strictly louder one is kept.
        loudest = loudest != nullptr && loudest->getDisplayLevel() > modal.getDisplayLevel() ? loudest : &modal;
    }

    if (newest != nullptr)
    {
        newest->showState (shown);
        // Both pointers are set in the same pass, so loudest is valid whenever newest is.
        loudest->showScope (shown);
    }
    else
    {
        // Only the meters and the scope are cleared; the frequencies and settings stay as last
        // shown.
        shown.scopeModes = 0;
        shown.envelope = shown.bodyLevel = shown.exciterPeak = shown.outputPeak = shown.inputPeak = 0.0f;
    }
}

} // namespace halcyne
