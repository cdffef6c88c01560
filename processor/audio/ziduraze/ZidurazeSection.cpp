// SPDX-License-Identifier: AGPL-3.0-or-later
#include "processor/audio/ziduraze/ZidurazeSection.h"

#include "plugin/GlobalSettings.h"
#include "plugin/patch/EngineTopology.h"
#include "processor/audio/Transport.h"
#include "synth/engine/sequencers/StepSequencers.h"
#include "synth/engine/SynthDriver.h"
#include "synth/engine/SynthSource.h"
#include "synth/engine/ziduraze/ZidurazePlayer.h"

namespace halcyne
{

namespace
{
// Feeds what the finished output sounds like back to the synthesisers that helped to make it, then
// adds the click. process() passes the block to adviseSynths(), which lets the ear listen and
// spreads its advice, and then describes the transport and switches to the click for the same
// samples. Both steps walk the patch with this helper, which skips layers whose source is empty or
// no SynthSource.
template <typename Function>
void forEachSynth (EngineTopology& patch, Function&& function) noexcept
{
    for (int layer = 0; layer < patch.getNumLayers(); ++layer)
        if (auto* synth = dynamic_cast<SynthSource*> (patch.getLayer (layer).source.object.get()))
            function (*synth);
}
} // namespace

ZidurazeSection::ZidurazeSection (EngineTopology& patchToHear, const Transport& transportToFollow)
    : patch (patchToHear), transport (transportToFollow), settings (GlobalSettings::instance (Edition::instrument))
{
}

void ZidurazeSection::prepare (double newSampleRate) noexcept
{
    sampleRate = newSampleRate;
    // The length of the ear's windows in seconds depends on the sample rate, so a new ear starts
    // from nothing.
    ear = ZidurazeEar (sampleRate);
}

void ZidurazeSection::process (float* left, float* right, int numSamples, int hostBlockSize, bool isOffline) noexcept
{
    // Before the click, or the ear would take the ticks for part of the music.
    adviseSynths (left, right, numSamples);

    bool isRunning = false;
    forEachSynth (patch, [&] (SynthSource& synth) { isRunning |= synth.getZiduraze().isEnabled(); });

    // The bar length is in quarter notes: 6/8 gives 3 and 7/8 gives 3.5. The clock is read only
    // when a Ziduraze runs, as takeLead() returns before using it otherwise.
    click.process ({ .isSwitchedOn = settings.getStarClick(),
                     .isZidurazeRunning = isRunning,
                     .isPlaying = transport.isPlaying(),
                     .isOffline = isOffline,
                     .sampleRate = sampleRate,
                     .tempo = transport.getTempo(),
                     .ppqPosition = transport.getPpqPosition(),
                     .lastBarStart = transport.getLastBarStart(),
                     .barLength = 4.0 * transport.getNumerator() / transport.getDenominator(),
                     .hostBlockSize = hostBlockSize,
                     .milliseconds = isRunning ? juce::Time::getMillisecondCounter() : 0 },
                   left,
                   right,
                   numSamples);
}

void ZidurazeSection::adviseSynths (const float* left, const float* right, int numSamples) noexcept
{
    bool isWanted = false, aNoteHasBegun = false;

    forEachSynth (patch, [&] (SynthSource& synth) {
        isWanted |= synth.getZiduraze().getListenAmount() > 0.0f;
        // With |= the call reaches each synth; || would stop asking after the first one that says
        // yes.
        aNoteHasBegun |= synth.getDriver().voices.takeHasSenderPlayed();
    });

    // When nobody wants advice, a fresh ear drops it at once and keeps nothing old for the next
    // time.
    if (isWanted)
        ear.listen (left, right, numSamples, aNoteHasBegun);
    else
        ear = ZidurazeEar (sampleRate);

    // Runs even without a listener, since zero advice or a zero amount gives the neutral levels 1,
    // 1 and 0. With an amount of 0.5 and shorten at 1, the gate becomes 0.7.
    forEachSynth (patch, [advice = ear.getAdvice()] (SynthSource& synth) {
        const float amount = synth.getZiduraze().getListenAmount();
        const ZidurazePlayer::Levels levels { .gate = 1.0f - 0.6f * amount * advice.shorten,
                                              .velocity = 1.0f - 0.15f * amount * advice.soften,
                                              .thinning = 0.35f * amount * advice.thinOut };

        synth.getZiduraze().setLevels (levels);
        synth.getSequencers().setZidurazeMix (levels.gate, levels.velocity, levels.thinning);
    });
}

} // namespace halcyne
