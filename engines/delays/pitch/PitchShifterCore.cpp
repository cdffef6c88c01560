// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/delays/pitch/PitchShifterCore.h"

#include "dsp/pitch/Pitches.h"

namespace halcyne
{

namespace
{
// Runs a stereo pair of vocoders whose interval glides to its target and whose FFT size can change
// between fades. process picks the target and the scale once a block, then lets the clock
// alternate control steps with runs of samples. A change of quality waits in followQuality until
// the output gain has reached zero, so the sample loop and the control step work together through
// the gains.
constexpr double glideSeconds = 0.015, fadeSeconds = 0.005;
} // namespace

void PitchShifterCore::prepare (double newSampleRate) noexcept
{
    for (auto& vocoder : vocoders)
        vocoder.prepare (newSampleRate);

    vocoders[1].follow (vocoders[0]);

    // The glide advances once per control step and not once per sample, so it is given the clock's
    // interval.
    semitones.prepare (glideSeconds, newSampleRate, ControlClock::interval);
    // At 48 kHz a full fade takes 240 samples.
    fadeStep = (float) (1.0 / (fadeSeconds * newSampleRate));
    reset();
}

// Clearing hasPlayed lets the next control step take a new FFT size at once, without a fade.
void PitchShifterCore::reset() noexcept
{
    for (auto& vocoder : vocoders)
        vocoder.reset();

    clock.reset();
    semitones.reset();
    hasPlayed = false;
    inputGain = outputGain = 1.0f;
}

void PitchShifterCore::process (const Settings& settings, float* left, float* right, int numSamples) noexcept
{
    const auto* scale = settings.scale > 0 ? &pitchScales[(size_t) settings.scale] : nullptr;
    // A scale acts in one place only: it snaps the interval here, or in chords mode goes to the
    // vocoders and leaves the interval as set.
    const bool snapsInterval = scale != nullptr && ! settings.makesChords;
    const float target = snapsInterval ? snapNoteToScale (settings.semitones, *scale) : settings.semitones;
    shift.scale = settings.makesChords ? scale : nullptr;
    shift.formant = settings.formant;

    clock.run (
        numSamples,
        [&] {
            followQuality (settings.quality);
            shift.ratio = ratioOfSemitones (semitones.next (target));
        },
        [&] (int start, int count) {
            // Fades out while the wanted size differs from the one in use. If the setting returns
            // before silence, the output simply rises again.
            const float outputStep = quality == settings.quality ? fadeStep : -fadeStep;

            for (int i = start; i < start + count; ++i)
            {
                inputGain = std::min (inputGain + fadeStep, 1.0f);
                outputGain = std::clamp (outputGain + outputStep, 0.0f, 1.0f);
                const float l = left[i], r = right[i]; // they may be the same place
                left[i] = outputGain * vocoders[0].process (inputGain * l, shift);
                right[i] = outputGain * vocoders[1].process (inputGain * r, shift);
            }
        });

    currentShift = semitones.get();
}

void PitchShifterCore::followQuality (int wanted) noexcept
{
    // A switch needs silence, except before anything has played.
    if (wanted != quality && (outputGain <= 0.0f || ! hasPlayed))
    {
        for (auto& vocoder : vocoders)
            vocoder.setFftSize (wanted);

        quality = wanted;
        // After a fade this is 0, so the input rises from silence; on the first step it is still 1
        // and nothing fades.
        inputGain = outputGain;
    }

    hasPlayed = true;
}

} // namespace halcyne
