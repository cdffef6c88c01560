// SPDX-License-Identifier: AGPL-3.0-or-later
#include "synth/engine/oscillators/ModalOscillator.h"

#include "dsp/Glide.h"
#include "dsp/pitch/Pitches.h"
#include "dsp/SampleMath.h"

namespace halcyne
{

using namespace synthMath;

namespace
{
// Two generators keep the bleed's draws from shifting the exciter's noise, which has to repeat
// after a restart.
constexpr juce::uint32 exciterSeed = 0x01234567, bleedSeed = 0x76543210;

// Rises at once and halves in about 1386 samples without a new peak.
void followPeak (float& peak, float sample) noexcept { peak = std::max (std::abs (sample), 0.9995f * peak); }

/** The gain of one trip round the lowest mode. At the top of the feedback's way it sings by itself. */
float findLoopGain (const ModalParams& p, float noteFrequency) noexcept
{
    // Chosen so that the trips made in pluckDecay seconds multiply to 0.001, a fall of 60 dB. At
    // 100 Hz and 2 s that is 200 trips of 0.966. The floor of 0.5 holds for very short decays.
    if (p.isPlucked)
        return std::max (std::pow (0.001f, 1.0f / (std::clamp (noteFrequency, 20.0f, 5000.0f) * p.pluckDecay)), 0.5f);

    // Feedback 0 gives 0.5, 0.82 gives about 0.968 and 1 gives 1.02. Above a gain of 1 it is the
    // clipping in the string's loop that stops the growth.
    return p.feedback <= 0.95f ? 1.0f - 0.5f * std::pow (1.0f - p.feedback, 1.6f) : 1.0f + 0.4f * (p.feedback - 0.95f);
}

/** From 1/16 to 16 times the exciter's pitch; the last quarter of the knob leads on to half the sample rate. */
float findHoldClock (float knob, float exciterFrequency, float sampleRate) noexcept
{
    const float top = 16.0f * exciterFrequency;
    // Both branches give the top at 0.75, so the knob has no jump there. For an exciter at 100 Hz
    // the top is 1600 Hz, and knob 0.375 gives 1600 / 16 = 100 Hz.
    const float clock = knob <= 0.75f ? top * std::exp2 (8.0f * (knob / 0.75f - 1.0f))
                                      : top * std::pow (0.5f * sampleRate / top, juce::square (4.0f * (knob - 0.75f)));
    // The upper limit also keeps the hold's step at or below half a cycle, which nextNoise()
    // relies on.
    return std::min (std::max (clock, 2.0f), 0.5f * sampleRate);
}
} // namespace

void ModalOscillator::prepare (double newSampleRate)
{
    sampleRate = newSampleRate;
    // The share for a one-pole low-pass at 4 kHz, given as its time constant.
    bleedShare = shareOfWay (1.0 / (twoPi * 4000.0), sampleRate);

    for (int mode = 0; auto& string : strings)
        string.prepare (sampleRate, mode++);

    reset();
}

void ModalOscillator::clearIfNeeded() noexcept
{
    // The exchange makes the clearing happen once for each reset, in whichever of noteOn() and
    // update() comes first.
    if (! std::exchange (needsClearing, false))
        return;

    std::ranges::for_each (strings, &ModalString::clear);
    envelope = {};
    exciter = {};
    meters = {};
    scope = {};
    driftPhases = {};
    glidedFrequency = referenceFrequency;
    random.setSeed (exciterSeed);
    bleedRandom.setSeed (bleedSeed);
}

void ModalOscillator::noteOn (bool restartsExciter, bool isLegato) noexcept
{
    // Has to come before the note is set up: a clearing left to the next update() would wipe the
    // envelope's start and the pending strike.
    clearIfNeeded();
    envelope.start (isLegato);
    // Both are armed whatever the exciter's type, which is looked at only when they fall due.
    exciter.isStrikePending = exciter.isClickArmed = true;
    exciter.onsetTime = 0.0;

    // Without a restart the phases and noises run on, so repeated notes differ slightly. The
    // ringing lines are left alone either way.
    if (restartsExciter)
    {
        exciter.phase = 0.0;
        random.setSeed (exciterSeed);
        std::ranges::for_each (strings, &ModalString::restartExciter);
    }
}

bool ModalOscillator::update (const ModalParams& wanted, float noteFrequency, SynthTick tick) noexcept
{
    clearIfNeeded();
    // Compared before the params are overwritten. Strings beyond the old number of modes were not
    // updated, so their delays must start afresh instead of gliding from stale values.
    const bool breaks = ! tick.isFirst && wanted.modes != params.modes;
    params = wanted;
    // tune() reads the params just stored, and the strings need its result.
    tuning = tune (noteFrequency, tick);
    wetShare.aim (params.dryWet, tick);
    bodyLevel = strings[0].getLevel();

    for (size_t mode = 0; mode < (size_t) params.modes; ++mode)
        strings[mode].update (params, tuning, { tick.elapsed, tick.isFirst || breaks });

    return breaks;
}

ModalTuning ModalOscillator::tune (float noteFrequency, SynthTick tick) noexcept
{
    const auto rate = (float) sampleRate;
    // Tracking bends the pitch around the reference: 1 follows the note fully, 0 stays at the
    // reference, and the semitones shift either.
    const float target =
        referenceFrequency * std::pow (noteFrequency / referenceFrequency, params.resTrack) * ratioOfSemitones (params.semitones);
    glidedFrequency = params.glide > 0.0001f ? mix (glidedFrequency, target, shareOfWay (params.glide, sampleRate, tick.elapsed)) : target;
    frequency = std::clamp (glidedFrequency, 15.0f, 8000.0f);

    // Two slow sines at 0.83 and 0.19 Hz, moved on by the samples elapsed. Their weights add up to
    // 1, so the drift stays within -1..1 and bends the pitch by at most 0.09 octaves.
    driftPhases = { fractionOf (driftPhases[0] + 0.83 * tick.elapsed / sampleRate),
                    fractionOf (driftPhases[1] + 0.19 * tick.elapsed / sampleRate) };
    const float drift = 0.6f * parabolicSine ((float) driftPhases[0]) + 0.4f * parabolicSine ((float) driftPhases[1]);

    // The frequency knob spans 11 octaves and is neutral at 0.5, where full tracking puts the
    // exciter on the resonator's own pitch. The frequency used is the one before drift, clamped
    // above 0 so that the logarithm is finite.
    const float exciterOctaves =
        11.0f * (params.excFreq - 0.5f) + params.excFine / 12.0f + params.track * std::log2 (frequency / referenceFrequency);
    const float exciterFrequency = std::clamp (referenceFrequency * std::exp2 (exciterOctaves), 20.0f, 12000.0f);
    holdStep = findHoldClock (params.shRate, exciterFrequency, rate) / rate;
    // The fall per sample that reaches 0.001 after pluckDecay seconds.
    pluckFall = std::pow (0.001f, 1.0f / (rate * params.pluckDecay));

    // The input filter goes from 32.7 Hz to 21 kHz, and out of the way in its last tenth.
    const float inputShare = shareOfWay (1.0f / (twoPi * 32.7f * std::pow (642.202f, params.inFilter)), sampleRate);

    // A pitch of 240 Hz at 48 kHz makes a delay of 200 samples. With the input filter at 0.95 its
    // share is halfway to 1, and at 1 the low-passes pass their input unchanged. The drive's power
    // of 1.5 makes 0.25 give an eighth of the full level.
    return { .delay = rate / std::max (frequency * std::exp2 (0.09f * params.drift * drift), 15.0f),
             .exciterStep = exciterFrequency / rate,
             .inputShare = mix (inputShare, 1.0f, clamp01 (10.0f * (params.inFilter - 0.9f))),
             .loopGain = findLoopGain (params, noteFrequency),
             .driveLevel = 0.05f * params.drive * std::sqrt (params.drive) };
}

//==============================================================================
void ModalOscillator::render (TickSpan span, const OscillatorInput& input, OscillatorSignal& signal) noexcept
{
    ModalDrive drive;
    TickSamples dry, unfiltered, wet {};
    // Runs once for all modes and must come before them, as it fills the drive that they read. The
    // wet samples start at 0 because the strings add to them.
    excite (span.length, input, drive, dry.data(), unfiltered.data());
    float weights = 0.0f;

    for (size_t mode = 0; mode < (size_t) params.modes; ++mode)
    {
        strings[mode].render (span, params, drive, wet.data());
        weights += strings[mode].getWeight();
    }

    samples::clearNonFinite (wet.data(), span.length);
    // Keeps the sum from growing in step with the modes: two weigh 1 + 0.588, so they are scaled
    // by 0.79. It needs at least one mode, or the division is by 0.
    juce::FloatVectorOperations::multiply (wet.data(), 1.0f / std::sqrt (weights), span.length);

    if (params.clockBleed > 0.0001f)
        addClockBleed (span.length, unfiltered.data(), wet.data());

    // Quiet signals gain 4.2 * 3.81 = 16 times, while loud ones are limited at +-3.81.
    constexpr float gainIn = 4.2f, gainOut = 1.6f / 0.42f;
    float peak = meters.output;

    for (size_t i = 0; i < (size_t) span.length; ++i)
    {
        const float output = gainOut * modalClip (gainIn * mix (dry[i], wet[i], wetShare.at (span.start + (int) i)));
        signal.mid[i] = scope[(scopePosition + i) % scope.size()] = output;
        followPeak (peak, output);
    }

    meters.output = peak;
    scopePosition = (scopePosition + (size_t) span.length) % scope.size();
    signal.hasSide = false;
}

void ModalOscillator::excite (int numSamples, const OscillatorInput& input, ModalDrive& drive, float* dry, float* unfiltered) noexcept
{
    const double sampleSeconds = 1.0 / sampleRate;
    drive.phaseOffsets = input.phaseOffsets;

    for (size_t i = 0; i < (size_t) numSamples; ++i)
    {
        // Tested before the envelope steps, so that even an attack of no length, which is over
        // after one sample, is noticed.
        if (exciter.isClickArmed && envelope.isInAttack())
        {
            const float attack = std::clamp (params.attack, 0.0005f, 1.0f);
            exciter.isClickArmed = false;
            // Only attacks under 0.1 s click, the shorter the louder: 0.02 s gives 0.8, dying away
            // with a time constant of about 15 ms.
            exciter.click = clamp01 (1.0f - 10.0f * attack);
            exciter.clickDecay = 1.0f - shareOfWay (0.012f + 0.04f * clamp01 (4.0f * attack), sampleRate);
        }

        // A loop plucks again. The strike waits through its onset anew, in time with the
        // envelope's.
        if (envelope.step (params, sampleSeconds) && params.isPlucked)
        {
            exciter.isStrikePending = true;
            exciter.onsetTime = 0.0;
        }

        const float level = envelope.getLevel() * tuning.driveLevel, external = input.excitation != nullptr ? input.excitation[i] : 0.0f;
        drive.plucks[i] = exciter.isStrikePending && strikeIfDue();
        drive.level[i] = level;
        drive.noise[i] = nextNoise();
        drive.click[i] = exciter.click > 1.0e-5f
                             ? 2.5f * tuning.driveLevel * std::exchange (exciter.click, exciter.click * exciter.clickDecay)
                             : 0.0f;
        // Cut to 0 when tiny, so that it does not linger as ever smaller numbers.
        exciter.pluckLevel = exciter.pluckLevel > 1.0e-7f ? exciter.pluckLevel * pluckFall : 0.0f;
        // The external input is shaped by the pluck's own decay or by the envelope, never heard
        // ungated.
        drive.external[i] = 2.0f * external * params.scIn * (params.isPlucked ? exciter.pluckLevel * tuning.driveLevel : level);

        // The exciter as it is heard dry; each mode has one of its own.
        exciter.phase = (input.restarts != nullptr && input.restarts[i] ? 0.0 : exciter.phase) + tuning.exciterStep;
        float x = drive.click[i] != 0.0f ? drive.click[i] * random.nextBipolar() : 0.0f;

        if (level != 0.0f)
        {
            const auto phase = (float) fractionOf (exciter.phase + (input.phaseOffsets != nullptr ? input.phaseOffsets[i] : 0.0f));
            x += level * mix (modalExciterWave (phase, params.wave, tuning.exciterStep), drive.noise[i], params.noise);
        }

        // Two one-pole low-passes in a row. The bleed follows the sample from before them.
        exciter.first = mix (exciter.first, x, tuning.inputShare);
        dry[i] = exciter.second = mix (exciter.second, exciter.first, tuning.inputShare);
        unfiltered[i] = x;
        followPeak (meters.exciter, x);
        followPeak (meters.input, external);
    }

    exciter.phase = fractionOf (exciter.phase);
}

bool ModalOscillator::strikeIfDue() noexcept
{
    // Only a plucked exciter counts the onset. Any other falls through, which drops the pending
    // strike without a pluck.
    if (params.isPlucked && (exciter.onsetTime += 1.0 / sampleRate) < params.onset)
        return false;

    exciter.isStrikePending = false;
    exciter.pluckLevel = params.isPlucked ? 1.0f : 0.0f;
    return params.isPlucked;
}

forcedinline float ModalOscillator::nextNoise() noexcept
{
    if (params.shRate >= 0.999f)
        return random.nextBipolar();

    // One subtraction is enough, as the step is at most 0.5. Keeping the remainder holds the
    // clock's average rate true.
    if ((exciter.holdPhase += holdStep) >= 1.0)
    {
        exciter.holdPhase -= 1.0;
        exciter.heldNoise = random.nextBipolar();
    }

    return exciter.heldNoise;
}

void ModalOscillator::addClockBleed (int numSamples, const float* unfiltered, float* wet) noexcept
{
    for (int i = 0; i < numSamples; ++i)
    {
        const float noise = 0.5f * (bleedRandom.nextBipolar() + exciter.lastBleed);
        exciter.lastBleed = bleedRandom.nextBipolar();
        exciter.bleedLow = mix (exciter.bleedLow, noise, bleedShare);
        // Subtracting the low-passed noise leaves what lies above about 4 kHz. It opens with the
        // exciter and the body, fully at a body level of 0.125, and is silent when both are.
        wet[i] += std::min (std::abs (unfiltered[i]) + 8.0f * bodyLevel, 1.0f) * (noise - exciter.bleedLow) * params.clockBleed * 0.065f;
    }
}

//==============================================================================
void ModalOscillator::showState (SynthDisplay::Modal& display) const noexcept
{
    display.envelope = envelope.getLevel();
    display.bodyLevel = std::min (6.0f * bodyLevel, 1.0f);
    display.exciterPeak = std::min (meters.exciter, 1.0f);
    display.outputPeak = std::min (meters.output, 1.0f);
    display.inputPeak = std::min (meters.input, 1.0f);
    display.ringPhase = strings[0].getRingPhase();
    display.frequency = frequency;
    display.exciterFrequency = tuning.exciterStep * (float) sampleRate;
    display.wave = params.wave;
    display.inputFilter = params.inFilter;
    display.feedback = params.feedback;
    display.feedbackFilter = params.fbFilter;
}

void ModalOscillator::showScope (SynthDisplay::Modal& display) const noexcept
{
    // The write position is also the oldest sample, so reading from there gives the samples in
    // order of time.
    for (size_t i = 0; i < scope.size(); ++i)
        display.scope[i] = scope[(scopePosition + i) % scope.size()];

    display.scopeFrequency = frequency;
    display.scopeSpread = params.spread;
    display.scopeModes = params.modes;
}

} // namespace halcyne
