// SPDX-License-Identifier: AGPL-3.0-or-later
#include "synth/sources/sampler/SampleVoice.h"

namespace halcyne
{

// Turns one note into sound, run by run: playback fills the voice's own buffer, the filter and
// both envelopes shape it, and the declicker covers the places where the sound breaks off. start()
// and an early release() leave flags that the next render() uses up. The amp envelope alone
// decides whether the voice is active. prepare() has to come first, as it sizes the buffer, and no
// run may exceed maxBlockSize.
void SampleVoice::prepare (double sampleRate, int maxBlockSize)
{
    output.setSize (2, maxBlockSize);
    playback.prepare (sampleRate);
    filter.prepare (sampleRate);
    reset();
}

void SampleVoice::reset() noexcept
{
    stop();
    declicker.reset();
}

void SampleVoice::start (const Note& newNote) noexcept
{
    if (isActive())
        declicker.markJump();

    note = newNote;
    isStarting = true;
    releasesAfterStart = false;
    ampEnvelope.start();
    filterEnvelope.start();
    playback.reset();
    playback.start();
}

void SampleVoice::release() noexcept
{
    if (isStarting)
    {
        releasesAfterStart = true;
        return;
    }

    ampEnvelope.release();
    filterEnvelope.release();
}

void SampleVoice::stop() noexcept
{
    // Has to precede the resets, because isActive() reads the amp envelope.
    if (isActive())
        declicker.markJump();

    ampEnvelope.reset();
    filterEnvelope.reset();
    playback.reset();
}

void SampleVoice::rewind() noexcept
{
    if (isActive())
        playback.start();
}

void SampleVoice::render (const PlaybackSettings& playbackSettings, const SampleVoiceSettings& settings, int numSamples) noexcept
{
    auto* left = output.getWritePointer (0);
    auto* right = output.getWritePointer (1);

    if (! isActive())
        return declicker.writeRest (left, right, numSamples);

    if (isStarting || filter.getMode() != settings.filterMode)
    {
        filter.restart (settings.filterMode, settings.cutoff);
        clock.reset();
        filterInput.reset();

        // After a start this is skipped: start() has already marked the jump if the voice was
        // sounding.
        if (! std::exchange (isStarting, false)) // the old filter's sound fades out, and the new one is led in gently
        {
            declicker.markJump();
            filterInput.markJump();
        }
    }

    const float gain = std::pow (note.velocity, settings.velocityExponent) * note.keyGain;
    const int numPlayed = playback.render (playbackSettings, { std::exp2 (note.semitonesFromRoot / 12.0), gain }, left, right, numSamples);
    shape (settings, left, right, numPlayed);

    if (std::exchange (releasesAfterStart, false))
        release();

    // Catches a sample that ends before its envelope: stop() marks the jump, and the fade fills
    // the rest of the buffer.
    if (! isActive() || ! playback.isPlaying())
        stop();

    declicker.writeRest (left + numPlayed, right + numPlayed, numSamples - numPlayed);
}

void SampleVoice::shape (const SampleVoiceSettings& settings, float* left, float* right, int numSamples) noexcept
{
    const float keyOctaves = (float) note.semitonesFromRoot / 12.0f * settings.keyTrack;

    const auto aimFilter = [&] {
        // With a cutoff of 1000, keyOctaves 1, level 0.5 and filterOctaves 2, the exponent is 2
        // and the aim 4000.
        filter.aim (settings.cutoff * std::exp2 (keyOctaves + filterEnvelope.getLevel() * settings.filterOctaves),
                    settings.resonance);
    };

    const auto renderRun = [&] (int start, int count) {
        // Both must rest, since this path advances neither envelope and holds one gain for the
        // run.
        if (ampEnvelope.isResting (settings.amp) && filterEnvelope.isResting (settings.filter))
            return filter.process (left + start, right + start, count, [level = ampEnvelope.getLevel()] { return level; });

        auto ampNow = ampEnvelope, filterNow = filterEnvelope; // in registers

        filter.process (left + start, right + start, count, [&] {
            filterNow.next (settings.filter);
            return ampNow.next (settings.amp);
        });

        ampEnvelope = ampNow;
        filterEnvelope = filterNow;
    };

    filterInput.process (left, right, numSamples);
    clock.run (numSamples, aimFilter, renderRun);
    declicker.process (left, right, numSamples);
}

} // namespace halcyne
