// SPDX-License-Identifier: AGPL-3.0-or-later
#include "synth/sources/particles/ParticleCloud.h"

#include "dsp/Glide.h"

namespace halcyne
{

// Keeps a fixed pool of particles and mixes them chunk by chunk. A place is free while its serial
// is 0; spawn fills a place, release frees it, and both keep the display in step. render steers
// and mixes the living, adds those that have lost their place, evens out the level, and only then
// buries the dead and spawns their children, which are therefore first heard in the next chunk.
// Clearing leaves the random stream and the birth count alone; restartChance sets those back.
void ParticleCloud::clear() noexcept
{
    forEachLiving ([this] (size_t place) { release (place); });

    while (numDisplaced > 0)
        displaced[--numDisplaced].set = nullptr;

    numPlacesUsed = 0;
    gain = 1.0f;
}

void ParticleCloud::spawn (const ParticleScene& scene, const ParticleOrigin& origin) noexcept
{
    // The first free place, or else that of the oldest.
    const auto end = serials.begin() + scene.settings.max, free = std::find (serials.begin(), end, 0u);
    // Serials grow with each birth, so the smallest is the oldest. Only the first max places are
    // searched, so max must not exceed maxParticles.
    const auto place = (size_t) ((free != end ? free : std::min_element (serials.begin(), end)) - serials.begin());

    if (free == end)
    {
        if (particles[place].hastenDeath (scene.sampleRate))
            return;

        displace (place);
    }

    constexpr juce::uint32 goldenPrime = 2654435761, goldenRatio = 2654435769; // Knuth's multiplicative hash
    // Counted up before use, because a serial of 0 would mark the place as free.
    serials[place] = ++numBirths;
    particles[place] = drawParticle (scene, origin, globalLfoPhase, random);
    // Set after the draw, which overwrites the whole particle. Serial and place give each birth a
    // seed that can be repeated.
    particles[place].random = { (juce::uint32) numBirths * goldenPrime ^ (juce::uint32) place * 40503u ^ goldenRatio };
    numPlacesUsed = std::max (numPlacesUsed, place + 1);
    show (place);
}

void ParticleCloud::show (size_t place) noexcept
{
    const auto& particle = particles[place];
    display.dots[place] = { 0.0f,
                            particle.generation,
                            particle.level,
                            particle.pitch.birth,
                            particle.pitch.death,
                            particle.pan.birth,
                            particle.pan.death };
    // A read and a separate write, which count right only with a single writing thread.
    display.liveCount = display.liveCount + 1;

    auto& births = display.pitchClassBirths[(size_t) getPitchClass (particle.pitch.birth)];
    births = births + 1;
}

void ParticleCloud::displace (size_t place) noexcept
{
    // Copied before release takes the table set away. When the spare places are full, the particle
    // is cut off.
    if (particles[place].age > 0 && numDisplaced < displaced.size())
        displaced[numDisplaced++] = particles[place];

    release (place);
}

// Call it once for a living place only, or the live count goes wrong.
void ParticleCloud::release (size_t place) noexcept
{
    serials[place] = 0;
    particles[place].set = nullptr;
    display.dots[place].progress = -1.0f;
    display.liveCount = display.liveCount - 1;
}

void ParticleCloud::silence (float sampleRate) noexcept
{
    // Free places are passed over without a check, as a birth overwrites them whole.
    for (size_t place = 0; place < numPlacesUsed; ++place)
    {
        particles[place].hastenDeath (sampleRate);
        particles[place].canBreed = false;
    }
}

void ParticleCloud::render (const ParticleScene& scene, float* left, float* right) noexcept
{
    std::fill_n (left, particleChunkSize, 0.0f);
    std::fill_n (right, particleChunkSize, 0.0f);
    float loudness = 0.0f;

    // Steering is one long chain of results that wait for each other; in a loop of their own, many such chains overlap.
    forEachLiving ([&] (size_t place) { loudness += particles[place].steer (scene); });
    forEachLiving ([&] (size_t place) { particles[place].render (scene, left, right); });
    // Comes before the burial, whose -1 for a free place must be the last word.
    forEachLiving ([&] (size_t place) { display.dots[place].progress = particles[place].getProgress(); });

    renderDisplaced (scene, left, right);
    normalise (loudness, scene.sampleRate, left, right);
    buryAndBreed (scene);
}

void ParticleCloud::renderDisplaced (const ParticleScene& scene, float* left, float* right) noexcept
{
    // Runs downwards, so the one swapped in from the end has already been rendered in this pass.
    for (size_t i = numDisplaced; i-- > 0;)
    {
        displaced[i].steer (scene);
        displaced[i].render (scene, left, right);

        if (displaced[i].isDead())
        {
            std::swap (displaced[i], displaced[--numDisplaced]);
            displaced[numDisplaced].set = nullptr;
        }
    }
}

void ParticleCloud::buryAndBreed (const ParticleScene& scene) noexcept
{
    const auto& children = scene.settings.children;

    for (size_t place = 0; place < numPlacesUsed; ++place)
    {
        const auto& particle = particles[place];

        if (serials[place] == 0 || ! particle.isDead())
            continue;

        // Origin and number of children are taken before the release, because a child may move
        // into this very place and overwrite the particle.
        const ParticleOrigin origin { particle.generation + 1, particle.pitch.death, particle.pan.death };
        const int numChildren = particle.canBreed && particle.generation < children.generations ? children.count : 0;
        release (place);

        for (int i = 0; i < numChildren; ++i)
            spawn (scene, origin);
    }

    // With 5 places used and the last two free, 3 remain; gaps further down stay.
    while (numPlacesUsed > 0 && serials[numPlacesUsed - 1] == 0)
        --numPlacesUsed;
}

/** Unrelated voices add up by their powers. The gain falls well within the time in which newcomers fade in. */
void ParticleCloud::normalise (float loudness, float sampleRate, float* left, float* right) noexcept
{
    constexpr double riseSeconds = 0.05, fallSeconds = 0.001;
    // A loudness of 4 gives 0.5; anything up to 1 leaves the gain at 1.
    const float target = 1.0f / std::sqrt (std::max (loudness, 1.0f));
    const float step = (target - gain) * shareOfWay (target > gain ? riseSeconds : fallSeconds, sampleRate, particleChunkSize)
                       / particleChunkSize;

    for (int i = 0; i < particleChunkSize; ++i)
    {
        left[i] *= gain + step * (float) i;
        right[i] *= gain + step * (float) i;
    }

    // The next chunk starts where this ramp ends, so the gain never jumps.
    gain += step * particleChunkSize;
}

} // namespace halcyne
