// SPDX-License-Identifier: AGPL-3.0-or-later
// CMakeLists.txt gives this file the options that turn its loops into vector instructions.
#include "synth/sources/particles/Particle.h"

#include "dsp/Avx2.h"
#include "dsp/pitch/Pitches.h"
#include "synth/sources/particles/ParticleTables.h"

namespace halcyne
{

namespace
{
// Takes one short-lived voice through its life in chunks. For each chunk steer() goes first: it
// bends the drifts with the free envelope and the LFOs, and leaves an increment, a table position
// and two gain ramps. render() then reads the table with these, fades the samples and adds them to
// the outputs, and moves age and phase on at its end. setLife() must come before the first chunk,
// since drifts and envelopes measure age against it.
constexpr float pi = juce::MathConstants<float>::pi;

float raisedCosine (int done, int length) noexcept
{
    return done >= length ? 1.0f : 0.5f - 0.5f * std::cos (pi * (float) std::max (done, 0) / (float) length);
}

/** sin (pi / 2 × x) for 0 to 1, within 0.0001: Hastings' polynomial. */
float getPanGain (float x) noexcept
{
    return x * (1.5706268f + x * x * (-0.6432292f + x * x * 0.0727102f));
}

/** One chunk. The neighbours are fetched first, so that all the arithmetic is done in bulk. */
HALCYNE_ALSO_FOR_AVX2 void readHarmonics (const float* cycle, std::uint32_t phase, std::uint32_t step, float* __restrict output) noexcept
{
    constexpr auto stepsInSample = (std::uint32_t) (0x1p32 / harmonicCycleSize);
    float around[particleChunkSize][2];

    // The phase's 32 bits span one cycle, so it wraps by overflow. The last index fetches a
    // neighbour too, so the cycle needs one sample beyond harmonicCycleSize.
    for (std::uint32_t i = 0; i < particleChunkSize; ++i)
        std::memcpy (around[i], cycle + (phase + i * step) / stepsInSample, sizeof (around[i]));

    for (std::uint32_t i = 0; i < particleChunkSize; ++i)
    {
        // The remainder fits a signed integer, which AVX2 converts to float directly, unlike an
        // unsigned one.
        const float fraction = (float) (std::int32_t) ((phase + i * step) % stepsInSample) / stepsInSample;
        output[i] = around[i][0] + (around[i][1] - around[i][0]) * fraction;
    }
}

HALCYNE_ALSO_FOR_AVX2 void addPanned (const float* samples,
                                      Particle::GainRamp leftGain,
                                      Particle::GainRamp rightGain,
                                      float* __restrict left,
                                      float* __restrict right) noexcept
{
    for (int i = 0; i < particleChunkSize; ++i)
    {
        left[i] += samples[i] * leftGain.at (i);
        right[i] += samples[i] * rightGain.at (i);
    }
}
} // namespace

/** Where a particle is in one chunk. */
struct Particle::Targets
{
    float pitch, position, pan, level;

    void modulate (ParticleSettings::Destination destination, float value) noexcept
    {
        constexpr float fullSemitones = 24.0f;

        // Pitch, position and pan are shifted, but level is scaled: 0.5 adds 12 semitones or a
        // quarter of the pan's width, and makes the level 1.5 times as high. At -1 the level is 0,
        // and it goes no lower.
        switch (destination)
        {
            case ParticleSettings::Destination::pitch:
                pitch += fullSemitones * value;
                break;
            case ParticleSettings::Destination::position:
                position += value;
                break;
            case ParticleSettings::Destination::pan:
                pan += 0.5f * value;
                break;
            case ParticleSettings::Destination::level:
                level *= std::max (1.0f + value, 0.0f);
                break;
        }
    }

    float getHz() const noexcept { return frequencyOfNote (pitch); }
};

float Particle::Lfo::advance (const ParticleSettings::Lfo& settings, ParticleRandom& chance) noexcept
{
    // A phase of exactly 0 counts as a start, so that a new LFO draws a value to hold. Later a
    // wrap does: 0.9 plus 0.25 passes 1 and leaves 0.15.
    const bool startsCycle = juce::exactlyEqual (phase, 0.0f) || phase + increment >= 1.0f;
    phase += increment;
    phase -= (float) (int) phase;

    if (startsCycle)
        held = chance.nextBipolar();

    return juce::exactlyEqual (settings.amount, 0.0f) ? 0.0f : settings.amount * getValue (settings.wave, chance);
}

float Particle::Lfo::getValue (ParticleSettings::Lfo::Wave wave, ParticleRandom& chance) const noexcept
{
    using Wave = ParticleSettings::Lfo::Wave;

    switch (wave)
    {
        case Wave::sine:
            return std::sin (2.0f * pi * phase);
        case Wave::triangle:
            // Starts at its peak: 1 at phase 0, -1 at 0.5, then up again.
            return 4.0f * std::abs (phase - 0.5f) - 1.0f;
        case Wave::saw:
            return 1.0f - 2.0f * phase;
        case Wave::ramp:
            return 2.0f * phase - 1.0f;
        case Wave::square:
            return phase < 0.5f ? 1.0f : -1.0f;
        case Wave::random:
            return chance.nextBipolar();
        case Wave::sampleAndHold:
            break;
    }

    return held;
}

void Particle::setLife (float seconds, float sampleRate) noexcept
{
    end = life = std::max (1, (int) (seconds * sampleRate));
    // Each fade takes at most a fifth of the life. At 48000 Hz it is 384 samples, but 192 for a
    // life of 960.
    fadeIn = fadeOut = std::min (life / 5, (int) (fadeSeconds * sampleRate));
}

bool Particle::hastenDeath (float sampleRate) noexcept
{
    const int length = (int) (fadeSeconds * sampleRate);

    if (end - age <= length)
        return false;

    // Its life stays as it was, or the envelopes and drifts would jump to their ends.
    end = age + length;
    // The end is now just this far away, so the fade-out starts from a factor of 1, without a
    // jump.
    fadeOut = length;
    return true;
}

// Moves the LFOs on and may draw from random, so it must run once for each chunk.
Particle::Targets Particle::findTargets (const ParticleScene& scene, float envelope) noexcept
{
    const auto& settings = scene.settings;
    const float progress = getProgress();
    Targets targets { pitch.at (progress), position.at (progress), pan.at (progress), level * envelope };

    const float free = settings.freeEnvelope.getLevel ((float) age / scene.sampleRate, (float) life / scene.sampleRate);
    targets.modulate (settings.freeDestination, free * settings.freeAmount);

    for (size_t i = 0; i < lfos.size(); ++i)
        targets.modulate (settings.lfos[i].destination, lfos[i].advance (settings.lfos[i], random));

    targets.pan = std::clamp (targets.pan, 0.0f, 1.0f);
    return targets;
}

void Particle::readTable (const ParticleScene& scene, Chunk& output) noexcept
{
    const CyclePhase step (increment);
    // Steps back so that the sample at startOffset gets exactly the stored phase. With an offset
    // of 10, sample 10 reads phase and the ten before it are silenced later. Unsigned wrapping
    // covers a step below 0.
    const auto first = phase.bits - (std::uint32_t) startOffset * step.bits;

    if (set == nullptr && isHarmonicParticleTable (table))
        return readHarmonics (getHarmonicParticleCycle (table), first, step.bits, output.data());

    const float hz = increment * scene.sampleRate;
    std::array<CyclePhase, particleChunkSize> phases;

    for (std::uint32_t i = 0; i < phases.size(); ++i)
        phases[i].bits = first + i * step.bits;

    const auto readSet = [&] (Chunk& samples) {
        const WaveTableReader reader (set->left(), set->numFrames, tablePosition, pickWaveTableMipLevels (hz));
        std::ranges::transform (phases, samples.begin(), reader);
    };

    if (set != nullptr)
        return readSet (output);

    // A sine stands in for a table that is still being built.
    const bool isShape = table < numBasicShapes;
    const float width = isShape ? shapeParamFromPosition (tablePosition) : 1.0f;
    ShapeReader (getBandLimitedTables(), isShape ? table : 0, width, pickShapeMipLevels (hz)).render (phases.data(), output);

    // The scene's set belongs to the table now in the settings, which may have changed since
    // birth. Once it fits, this chunk crossfades to it, half way at sample 16, and later chunks
    // use the kept set alone.
    if (table == scene.settings.table && scene.set != nullptr)
    {
        set = scene.set;
        Chunk arrived;
        readSet (arrived);

        for (size_t i = 0; i < output.size(); ++i)
            output[i] = std::lerp (output[i], arrived[i], (float) i / (float) output.size());
    }
}

/** Also silences what lies before its birth. */
void Particle::applyFades (Chunk& samples) const noexcept
{
    // Chunks wholly between the fades are left alone. With an end of 1000 and a fade-out of 200,
    // the chunk at 768 is untouched and the one at 800 is faded.
    if (int at = age - startOffset; at < fadeIn || at + particleChunkSize > end - fadeOut)
        for (auto& sample : samples)
        {
            sample *= at < 0 ? 0.0f : raisedCosine (at, fadeIn) * raisedCosine (end - at, fadeOut);
            ++at;
        }
}

float Particle::steer (const ParticleScene& scene) noexcept
{
    constexpr float highestIncrement = 0.45f;
    const auto& settings = scene.settings;
    const float envelope = settings.isAudible (generation)
                               ? settings.getLevelEnvelope ((float) age / scene.sampleRate, (float) life / scene.sampleRate)
                               : 0.0f;
    const auto targets = findTargets (scene, envelope);
    // Each ramp starts where the last one ended, so gains never step between chunks. At age 0 it
    // is flat, and the fade-in alone shapes the start.
    const auto aim = [&] (GainRamp& gain, float target) { gain = { age > 0 ? gain.to : target, target }; };

    aim (leftGain, getPanGain (1.0f - targets.pan) * targets.level);
    aim (rightGain, getPanGain (targets.pan) * targets.level);
    // Kept below half a cycle per sample, the highest pitch that can be represented: 21600 Hz at
    // 48000 Hz.
    increment = std::min (targets.getHz() / scene.sampleRate, highestIncrement);
    tablePosition = targets.position;
    return envelope;
}

void Particle::render (const ParticleScene& scene, float* left, float* right) noexcept
{
    if (leftGain.from + leftGain.to + rightGain.from + rightGain.to > 0.0f)
    {
        alignas (32) Chunk samples;
        readTable (scene, samples);
        applyFades (samples);
        addPanned (samples.data(), leftGain, rightGain, left, right);
    }

    // Runs for silent chunks too, so the particle still ages. The offset counts once: 10 makes the
    // first chunk advance by 22 samples, and later ones by 32.
    const int count = particleChunkSize - std::exchange (startOffset, 0);
    phase += (double) count * increment;
    age += count;
}

} // namespace halcyne
