// SPDX-License-Identifier: AGPL-3.0-or-later
#include "synth/sources/particles/Particle.h"

#include "dsp/pitch/Pitches.h"
#include "synth/sources/particles/ParticleTables.h"

namespace halcyne
{

namespace
{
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
} // namespace

/** Where a particle is in one chunk. */
struct Particle::Targets
{
    float pitch, position, pan, level;

    void modulate (ParticleSettings::Destination destination, float value) noexcept
    {
        constexpr float fullSemitones = 24.0f;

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
    fadeIn = fadeOut = std::min (life / 5, (int) (fadeSeconds * sampleRate));
}

bool Particle::hastenDeath (float sampleRate) noexcept
{
    const int length = (int) (fadeSeconds * sampleRate);

    if (end - age <= length)
        return false;

    // Its life stays as it was, or the envelopes and drifts would jump to their ends.
    end = age + length;
    fadeOut = length;
    return true;
}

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

void Particle::readTable (const ParticleScene& scene, const Targets& targets, float increment, Chunk output) noexcept
{
    const float hz = increment * scene.sampleRate;
    const auto readSet = [&] { return WaveTableReader (set->left(), set->numFrames, targets.position, pickWaveTableMipLevels (hz)); };

    if (set != nullptr)
        return readCycles (readSet(), phase, increment, output);

    if (isHarmonicParticleTable (table))
        return readCycles ([cycle = getHarmonicParticleCycle (table)] (
                               CyclePhase at) { return CyclePlace (at, harmonicCycleSize).read (cycle); },
                           phase,
                           increment,
                           output);

    // A sine stands in for a table that is still being built.
    const bool isShape = table < numBasicShapes;
    const ShapeReader shape (getBandLimitedTables(),
                             isShape ? table : 0,
                             isShape ? shapeParamFromPosition (targets.position) : 1.0f,
                             pickShapeMipLevels (hz));
    shape.render (phase, increment, output);

    if (table == scene.settings.table && scene.set != nullptr)
    {
        set = scene.set;
        std::array<float, particleChunkSize> arrived;
        readCycles (readSet(), phase, increment, arrived);

        for (size_t i = 0; i < output.size(); ++i)
            output[i] = std::lerp (output[i], arrived[i], (float) i / (float) output.size());
    }
}

void Particle::applyFades (Chunk samples) const noexcept
{
    if (age < fadeIn || age + (int) samples.size() > end - fadeOut)
        for (int at = age; auto& sample : samples)
        {
            sample *= raisedCosine (at, fadeIn) * raisedCosine (end - at, fadeOut);
            ++at;
        }
}

float Particle::render (const ParticleScene& scene, float* left, float* right) noexcept
{
    constexpr float highestIncrement = 0.45f;
    const auto& settings = scene.settings;
    const float envelope = settings.isAudible (generation)
                               ? settings.getLevelEnvelope ((float) age / scene.sampleRate, (float) life / scene.sampleRate)
                               : 0.0f;
    const auto targets = findTargets (scene, envelope);
    const float increment = std::min (targets.getHz() / scene.sampleRate, highestIncrement);
    const float toLeft = getPanGain (1.0f - targets.pan) * targets.level, toRight = getPanGain (targets.pan) * targets.level;
    const float fromLeft = age > 0 ? leftGain : toLeft, fromRight = age > 0 ? rightGain : toRight;
    const int count = particleChunkSize - std::exchange (startOffset, 0);

    if (targets.level > 0.0f || fromLeft + fromRight > 0.0f)
    {
        std::array<float, particleChunkSize> samples {};
        const auto sounding = Chunk (samples).last ((size_t) count);
        readTable (scene, targets, increment, sounding);
        applyFades (sounding);

        // One loop for each side, which the compiler can turn into vector instructions.
        const auto addTo = [&samples] (float* output, float from, float to) {
            for (int i = 0; i < particleChunkSize; ++i)
                output[i] += samples[(size_t) i] * (from + (to - from) / particleChunkSize * (float) i);
        };

        addTo (left, fromLeft, toLeft);
        addTo (right, fromRight, toRight);
    }

    leftGain = toLeft;
    rightGain = toRight;
    phase += (double) count * increment;
    age += count;
    return envelope;
}

} // namespace halcyne
