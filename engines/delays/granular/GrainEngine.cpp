// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/delays/granular/GrainEngine.h"

#include "dsp/Primes.h"
#include "engines/shared/CoreTools.h"

#include <numeric>

namespace halcyne
{

namespace
{
// Records the input and replaces it with grains cut from that recording. process() turns the
// settings into the grains' shape and the spawn interval, then the clock splits the block into
// runs: startRun() readies the sums and aims the gains, and render() handles the samples. For each
// sample, advance() records first, then spawns what is due and moves the streams on; mixStreams()
// reads their sums afterwards. The suppressor's gain both permits spawning and scales the output.
// Now and then snapshotGrains() copies the grains' state to the display for other threads.
struct SizeClass
{
    // A grain's slot picks one of these, so grains in neighbouring slots differ in length.
    std::array<double, 5> lengths; // milliseconds
    // Holds at density 0 when the grains aren't synced.
    double slowestInterval;        // the same
};

// Indexed by GrainEngine::Size, so the rows must keep its order: small, medium, large, tiny.
constexpr std::array<SizeClass, 4> sizeClasses { {
    { { 787, 997, 1103, 1301, 1511 }, 2000 },
    { { 1889, 2111, 2339, 2543, 2749 }, 2500 },
    { { 3889, 4111, 4339, 4561, 4789 }, 3000 },
    { { 113, 191, 251, 331, 397 }, 500 },
} };

constexpr double secondsBeforeFirstGrain = 2.0, shortestReachSeconds = 0.015;
constexpr double shortestInterval = 100.0; // samples
constexpr double shortestEdgeSeconds = 0.003;
// Settings below the first count as switched off, and input at or below it as silence. The second
// is far lower, so that a stream whose level is turned down glides out before it is skipped.
constexpr float off = 0.001f, faded = 1.0e-6f;
constexpr int grainsAtFullLevel = 4;
constexpr float widestPan = 0.8f;

// The suppressor lets the grains die away when nothing comes in.
constexpr double inputRiseSeconds = 0.00207, inputFallSeconds = 0.208;
constexpr double reopenSeconds = 0.005, fastestFadeSeconds = 0.48, slowestFadeSeconds = 19.2;

constexpr int runsBetweenSnapshots = 32;

/** From a whole note at density 0 to a sixteenth at 1; the divisions between them catch a knob that is near. */
double syncedInterval (float density, double tempo) noexcept
{
    constexpr double numHalvings = 4.0, catchesWithin = 0.02 * numHalvings;
    const double halvings = numHalvings * density, whole = std::round (halvings);
    // A whole note lasts four beats: at a tempo of 120, density 0 gives 2 s and 0.5 gives two
    // halvings, 0.5 s. Density 0.51 makes 2.04 halvings, near enough to be caught at 2.
    return 4.0 * 60.0 / tempo * std::exp2 (-(std::abs (halvings - whole) <= catchesWithin ? whole : halvings));
}
} // namespace

void GrainEngine::prepare (double newSampleRate)
{
    sampleRate = newSampleRate;
    display.sampleRate = (float) sampleRate;
    recording.prepare();

    for (size_t size = 0; size < sizeClasses.size(); ++size)
        for (size_t i = 0; i < numLengths; ++i)
            grainLengths[size][i] = nearestPrime ((int) (sizeClasses[size].lengths[i] * sampleRate / 1000.0));

    prepareGlides (sampleRate, streams[forward].gain, streams[reverse].gain, panorama);

    inputLevel.setTimes (inputRiseSeconds, inputFallSeconds, sampleRate);
    compressor.prepare (sampleRate);
    reset();
}

// The random numbers go on from where they were, so the same input gives other grains after a
// reset.
void GrainEngine::reset() noexcept
{
    for (auto& stream : streams)
    {
        stream.grains.reset();
        stream.sinceSpawn = 0;
        stream.gain.reset();
    }

    // The clock has to restart together with the streams, whose time is back at 0, as both must
    // agree on where a run begins.
    resetAll (clock, recording, panorama, inputLevel, compressor);
    suppressGain.reset (1.0f);
    snapshotGrains();
}

void GrainEngine::restartSpawning() noexcept
{
    for (auto& stream : streams)
        stream.sinceSpawn = 0;
}

void GrainEngine::process (const Settings& settings, float* left, float* right, int numSamples) noexcept
{
    const auto rate = (float) sampleRate;
    // Shared by all sounding grains, so a turned knob reaches them at their next leg; only their
    // length stays as it was at birth.
    shape = { settings.attack * rate, settings.release * rate, (float) shortestEdgeSeconds * rate, settings.smear };
    suppressGain.setTimes (reopenSeconds, std::lerp (slowestFadeSeconds, fastestFadeSeconds, settings.supCom.suppression), sampleRate);
    updateSpawnInterval (settings);

    const auto renderPart = [&] (int start, int count) { render (settings, left + start, right + start, count); };
    clock.run (
        numSamples, [&] { startRun (settings); }, renderPart);
}

/** Free, the density goes evenly by ear from the size's slowest interval to one that keeps all grains busy. */
void GrainEngine::updateSpawnInterval (const Settings& settings) noexcept
{
    const auto& lengths = grainLengths[(size_t) settings.size];
    const double meanLength = std::accumulate (lengths.begin(), lengths.end(), 0.0) / numLengths;
    // A birth every mean length / numGrains keeps that many sounding. Medium lengths average about
    // 2326 ms, so 12 grains need one each 194 ms; at density 0.5 the interval is the geometric
    // mean of that and 2500 ms, about 696 ms.
    const double fastest = std::max (meanLength / settings.numGrains, shortestInterval);
    const double slowest = sizeClasses[(size_t) settings.size].slowestInterval * sampleRate / 1000.0;

    const double interval = settings.syncedTempo > 0.0 ? syncedInterval (settings.density, settings.syncedTempo) * sampleRate
                                                       : slowest * std::pow (fastest / slowest, (double) settings.density);
    spawnInterval = (int) std::max (interval, shortestInterval);
}

void GrainEngine::startRun (const Settings& settings) noexcept
{
    for (size_t s = 0; s < streams.size(); ++s)
    {
        // Comes before the count below, as it also drops the grains that have ended.
        streams[s].grains.startRun();
        // Up to four grains play at full level; beyond that the gain falls with their number, so
        // 12 grains are divided by 3.
        const float crowd = (float) std::max (streams[s].grains.getNumSounding(), grainsAtFullLevel) / grainsAtFullLevel;
        streams[s].gain.aim (settings.levels[s] > off ? settings.levels[s] / crowd : 0.0f);
    }

    panorama.aim (settings.panorama);
    numRendered = 0;

    if (--runsToSnapshot < 0)
        snapshotGrains();
}

void GrainEngine::render (const Settings& settings, float* left, float* right, int numSamples) noexcept
{
    MonoRun openings; // what the suppressor lets through

    // Needs the input, so it runs before the last loop overwrites both channels.
    for (int i = 0; i < numSamples; ++i)
        openings[(size_t) i] = suppress (0.5f * std::abs (left[i] + right[i]), settings.supCom.suppression);

    for (int i = 0; i < numSamples; ++i)
        advance (settings, makeStereo (left[i], right[i]), openings[(size_t) i] >= off);

    // Mixing can wait until the whole part has advanced, because the streams keep their sums by
    // place in the run.
    for (int i = 0; i < numSamples; ++i)
    {
        const auto output = mixStreams (numRendered++) * openings[(size_t) i];
        left[i] = leftOf (output);
        right[i] = rightOf (output);
    }

    if (const float amount = settings.supCom.compression; ! compressor.restsAt (amount))
        processStereo (left, right, numSamples, [&] (StereoSample sample) { return compressor.process (sample, amount); });

    processStereo (left, right, numSamples, [] (StereoSample sample) { return softClipSides (sample); });
}

forcedinline void GrainEngine::advance (const Settings& settings, StereoSample input, bool isOpen) noexcept
{
    recording.write (input);

    const bool spawns = settings.density >= off && isOpen && recording.getFilled() > secondsBeforeFirstGrain * sampleRate;

    for (size_t s = 0; s < streams.size(); ++s)
    {
        auto& stream = streams[s];
        // Falls back to 0 while spawning is barred, so the first grain comes a full interval after
        // it is allowed again.
        stream.sinceSpawn = spawns && settings.levels[s] > off ? stream.sinceSpawn + 1 : 0;

        if (stream.sinceSpawn >= spawnInterval)
            spawnGrain (settings, s);

        stream.grains.advance (recording, shape);
    }
}

forcedinline StereoSample GrainEngine::mixStreams (size_t place) noexcept
{
    GrainStream::Mix mix;

    for (auto& stream : streams)
    {
        // The glide is stepped even for a faded stream, so that it can rise again.
        if (const float gain = stream.gain.next(); gain > faded)
        {
            const auto [plain, panned] = stream.grains.getMix (place);
            mix.plain += plain * gain;
            mix.panned += panned * gain;
        }
    }

    // Scales each grain's side signal by 1 + pan * panorama and leaves the middle alone. At full
    // panorama a pan of 0.8 widens left 1 and right 0 to 1.4 and -0.4, whose sum is still 1.
    const auto moreSide = (mix.panned - withSidesSwapped (mix.panned)) * (0.5f * panorama.next());
    return mix.plain + moreSide;
}

inline float GrainEngine::suppress (float inputMagnitude, float suppression) noexcept
{
    const bool isSilent = inputLevel.process (inputMagnitude) <= off;
    const float gain = suppressGain.process (isSilent && suppression > 0.0f ? 0.0f : 1.0f);
    // Ends the fade in true silence. Spawning has stopped by then, as advance() already counts a
    // gain below 0.001 as closed.
    return gain < 0.1f * off ? 0.0f : gain;
}

void GrainEngine::spawnGrain (const Settings& settings, size_t which) noexcept
{
    auto& stream = streams[which];
    // Cleared even if the stream turns out to be full: a missed grain isn't made up for, and the
    // next try comes an interval later.
    stream.sinceSpawn = 0;
    stream.grains.dropEnded();

    // numGrains must not exceed maxGrains, since getFreeSlot() finds a valid slot only while one
    // is free.
    if (stream.grains.getNumSounding() >= settings.numGrains)
        return;

    const size_t slot = stream.grains.getFreeSlot();
    const int filled = recording.getFilled();
    const int ownLength = grainLengths[(size_t) settings.size][slot % numLengths];
    // When 3 s are recorded, a grain of 4 s is cut to 1.5 s. It never gets shorter than a second
    // here.
    const int body = ownLength > filled ? std::max ((int) sampleRate, filled / 2) : ownLength;

    const int nearest = (int) (shortestReachSeconds * sampleRate);
    // Spray 0 keeps births within about 15 ms of the newest sample, and 1 lets them reach back
    // over nearly all that is recorded.
    const int reach = nearest + (int) ((float) (filled - 1 - nearest) * settings.spray);

    Grain::Nature grain { .distance = (double) random.nextInt (1, std::max (reach, 2)),
                          .length = std::min (body + (int) shape.attack + (int) shape.release, filled),
                          .wobble = random.nextBipolar(),
                          .speed = std::exp2 (drawSemitones (settings) / 12.0) * (which == reverse ? -1.0 : 1.0),
                          .pan = widestPan * random.nextBipolar() };

    // One that is faster than the recording needs a start, or it would catch up and play the input as it comes.
    grain.distance = std::max (grain.distance, std::min ((grain.speed - 1.0) * grain.length, filled - 1.0));
    stream.grains.start (grain);
}

float GrainEngine::drawSemitones (const Settings& settings) noexcept
{
    float semitones = settings.pitch;

    if (settings.pitchRandom > off)
        semitones += 12.0f * settings.pitchRandom * random.nextBipolar();

    // Every other grain, by chance, takes one of the leaps that are switched on.
    if ((settings.addsOctaves || settings.addsFifths) && random.nextUnit() >= 0.5f)
    {
        constexpr std::array leaps { 12.0f, -12.0f, 7.0f, -5.0f };
        const auto quarter = (size_t) (4.0f * random.nextUnit());
        // With one kind of leap, the upper half of the draw goes up and the lower half down; with
        // both, each of the four has a quarter. The -5 is a fifth up and an octave down.
        const size_t upOrDown = quarter >= 2 ? 0 : 1;
        semitones += leaps[! settings.addsFifths    ? upOrDown
                           : ! settings.addsOctaves ? 2 + upOrDown
                                                    : quarter];
    }

    return semitones;
}

void GrainEngine::snapshotGrains() noexcept
{
    runsToSnapshot = runsBetweenSnapshots;

    for (size_t s = 0; s < streams.size(); ++s)
    {
        for (size_t slot = 0; slot < maxGrains; ++slot)
        {
            const auto* grain = streams[s].grains.getGrain (slot);
            auto& record = display.streams[s][slot];
            // A length of 0 marks an empty slot, whose other values stay stale.
            record.length = grain != nullptr ? grain->getNature().length : 0;

            if (grain != nullptr)
            {
                record.distance = (float) grain->getNature().distance;
                record.progress = grain->getProgress (streams[s].grains.getTime());
                record.ratio = (float) std::abs (grain->getNature().speed);
            }
        }
    }
}

} // namespace halcyne
