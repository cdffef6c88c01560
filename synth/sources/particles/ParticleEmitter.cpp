// SPDX-License-Identifier: AGPL-3.0-or-later
#include "synth/sources/particles/ParticleEmitter.h"

#include "synth/sources/SongPosition.h"

namespace halcyne
{

void ParticleEmitter::emit (ParticleCloud& cloud, const ParticleScene& scene, std::optional<Playhead> playhead) noexcept
{
    if (scene.settings.active && scene.settings.gridBeats > 0.0 && playhead.has_value())
        return emitOnGrid (cloud, scene, *playhead);

    gridDoneUntil.reset();
    hasJustMetLine = false;

    if (scene.settings.active)
        emitFreely (cloud, scene);
}

void ParticleEmitter::emitFreely (ParticleCloud& cloud, const ParticleScene& scene) noexcept
{
    constexpr float widestScatter = 0.9f;
    accumulated += (double) scene.settings.rate * particleChunkSize / scene.sampleRate;

    while (accumulated >= threshold)
    {
        accumulated -= threshold;
        threshold = 1.0f + cloud.random.nextBipolar() * scene.settings.rateVar * widestScatter;
        cloud.spawn (scene, {});
    }
}

/** Each chunk goes on where the last one ended, so that no rounding lets a line count twice or not at all. After a start, a
    jump or a new key it looks back by a chunk, because these fall anywhere between two chunks; but not when a loop has ended on
    a line, which is the same birth as that of its first line. */
void ParticleEmitter::emitOnGrid (ParticleCloud& cloud, const ParticleScene& scene, Playhead playhead) noexcept
{
    const double interval = scene.settings.gridBeats, length = particleChunkSize * playhead.beatsPerSample;
    const double start = playhead.beats - 0.5 * playhead.beatsPerSample, end = start + length;
    const bool goesOn = gridDoneUntil.has_value() && std::abs (*gridDoneUntil - start) < longestPositionSlip;
    const double from = goesOn           ? *gridDoneUntil
                        : hasJustMetLine ? start + playhead.beatsPerSample
                                         : start - length;

    // No tempo brings two lines into one chunk.
    const double line = std::ceil (from / interval) * interval;
    hasJustMetLine = line < end;
    gridDoneUntil = std::max (from, end);

    if (hasJustMetLine)
        cloud.spawn (scene, { .startOffset = (int) std::clamp ((line - start) / playhead.beatsPerSample, 0.0, particleChunkSize - 1.0) });
}

} // namespace halcyne
