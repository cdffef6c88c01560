// SPDX-License-Identifier: AGPL-3.0-or-later
#include "synth/engine/oscillators/GranularOscillator.h"

#include "dsp/pitch/Scales.h"
#include "dsp/runs/Lanes.h"
#include "plugin/parameters/TempoDivisions.h"

namespace halcyne
{

using namespace synthMath;

namespace
{
// Turns a sample into overlapping windowed grains, one tick at a time. renderGrains asks the clock
// for the next due sample, spawns a free grain or a burst there, and plays the waiting grains in
// as few passes as it can. Spawning settles a grain's start, speed, length and gain; playing reads
// it with a cubic spline, multiplies in its fades and level line, and drops it once its age
// reaches its length. The grains sit in a fixed array whose first numGrains entries are in use. A
// source must be set before its trim, and the trim before rendering.
constexpr double shortestPeriod = 8.0; // samples between free grains
constexpr double shortestFadeSeconds = 0.01;
constexpr float silentRms = 1.0e-6f;

using simd::Four, simd::load;

/** What the Catmull-Rom spline takes of each of four neighbours, times a gain. The fractions wrap around by themselves. */
HALCYNE_ALSO_FOR_AVX2 void findSplineWeights (
    float (*__restrict weights)[4], juce::uint32 fraction, juce::uint32 step, const float* gains, int count) noexcept
{
    for (int i = 0; i < count; ++i, fraction += step)
    {
        // Dropping 8 bits leaves 24, which a float holds exactly. With gain 1 and t = 0.5 the
        // weights are -0.0625, 0.5625, 0.5625 and -0.0625; they add up to the gain for any t.
        const float t = (float) (juce::int32) (fraction >> 8) * 0x1p-24f, rest = 1.0f - t;
        const float towardsNext = gains[i] * t, bow = -0.5f * towardsNext * rest;
        const float before = bow * rest, after = bow * t;
        weights[i][0] = before;
        weights[i][1] = (gains[i] - towardsNext) + (after - 2.0f * before);
        weights[i][2] = towardsNext + (before - 2.0f * after);
        weights[i][3] = after;
    }
}

/** Goes up or down a fade of this length, from a place on it or beyond its top. */
HALCYNE_ALSO_FOR_AVX2 void applyFade (float* gains, int place, int step, float length, int count) noexcept
{
    const float scale = 1.0f / length;

    for (int i = 0; i < count; ++i, place += step)
        gains[i] *= raisedCosine (std::min ((float) place * scale, 1.0f));
}

/** Reads a sample along a straight line. */
class CubicReader
{
public:
    /** For a tick's samples at most, each with its own gain. */
    CubicReader (const GrainSample& sampleToRead, double start, double increment, const float* gains, int numSamples) noexcept
        : sample (sampleToRead), first (toFixed (start)), step (toFixed (std::clamp (increment, -1.0e7, 1.0e7))), count (numSamples)
    {
        // The casts keep the low 32 bits, which are the fraction. This holds for a negative step
        // too, since unsigned addition wraps the same way.
        findSplineWeights (weights, (juce::uint32) first, (juce::uint32) step, gains, numSamples);
    }

    /** Hands each sample's index to the function, and for both channels the four weighted neighbours, yet to be added up. */
    template <typename Function>
    forcedinline void forEach (Function&& function) const noexcept
    {
        const float *left = sample.left.data(), *right = sample.right.data();
        const juce::int64 last = sample.frames - 1;

        // The shift by 32 rounds down, also below zero, so the frame always matches the fraction
        // that the weights were made from.
        auto walk = [&, position = first, stride = step, end = count] (auto around) mutable {
            for (int i = 0; i < end; ++i, position += stride)
            {
                const auto weight = Four::fromRawArray (weights[i]);
                function (i, around (left, position >> 32) * weight, around (right, position >> 32) * weight);
            }
        };

        // The path is straight, so its two ends bound every frame between them. If one frame
        // before and two after the whole range exist, the neighbours load without a check for
        // each.
        if (const auto [lowest, highest] = std::minmax ({ first >> 32, (first + step * count) >> 32 });
            lowest >= 1 && highest + 2 <= last) [[likely]]
            return walk ([] (const float* channel, juce::int64 frame) { return load (channel + frame - 1); });

        // Near the sample's ends the missing neighbours repeat the first or last frame.
        walk ([last] (const float* channel, juce::int64 frame) {
            const auto at = [&] (int distance) { return channel[std::clamp (frame + distance, juce::int64 { 0 }, last)]; };
            return load (std::array { at (-1), at (0), at (1), at (2) }.data());
        });
    }

private:
    // A double cannot hold every sum of small steps, but these integers add up without drift
    // within a tick.
    static juce::int64 toFixed (double frames) noexcept { return (juce::int64) (frames * 0x1p32); }

    const GrainSample& sample;
    const juce::int64 first, step; // in frames, with 32 bits behind the point
    const int count;
    alignas (Four) float weights[SynthTick::length][4];
};

// Measures the left channel alone. Just the end is held to the sample, so the first index must not
// be negative; an empty range gives 0.
float rmsOfEvery (int step, const GrainSample& sample, int first, int end) noexcept
{
    double sum = 0.0;
    int count = 0;

    for (int i = first; i < std::min (end, sample.frames); i += step, ++count)
        sum += juce::square (sample.left[(size_t) i]);

    return count > 0 ? (float) std::sqrt (sum / count) : 0.0f;
}

int nearestInScale (int semitones, unsigned mask) noexcept
{
    // Six semitones either way reach all twelve pitch classes. On a tie the upper note wins: 2
    // between allowed notes 0 and 4 becomes 4.
    for (int distance = 0; distance <= 6; ++distance)
        for (const int note : { semitones + distance, semitones - distance })
            if (scales::contains (mask, note))
                return note;

    return semitones;
}
} // namespace

GrainSettings GrainSettings::read (const ControlValues& values, const SynthParameters::Grains& p) noexcept
{
    // Fades that would exceed the grain together shrink in proportion: 0.8 and 0.8 become 0.5
    // each, while 0.3 and 0.4 stay as they are.
    const float fades = std::max (1.0f, values.share (p.attack) + values.share (p.release));

    // pitchShift is not among the values read here, so it keeps its default of false until the
    // caller sets it.
    return { .count = values.whole (p.count),
             .sizeMs = std::clamp (values[p.size] * values.factor (p.size, 4.0f), p.size.lowest, p.size.highest),
             .spread = values.share (p.spread),
             .jitter = values.share (p.jitter),
             .pitchRandom = values.share (p.pitchRandom),
             .pano = values.share (p.pano),
             .attack = values.share (p.attack) / fades,
             .release = values.share (p.release) / fades,
             .octaves = values.isOn (p.octaves),
             .fifths = values.isOn (p.fifths),
             .scaleMask = (unsigned) values.whole (p.scale),
             .direction = (Direction) values.whole (p.direction),
             .sync = values.isOn (p.sync),
             .syncBeats = tempoDivisionBeats (values.whole (p.division)) };
}

//==============================================================================
void GranularOscillator::prepare (double sampleRate, juce::uint32 seed) noexcept
{
    outputRate = sampleRate;
    generator.seed (seed);
    blocker.prepare (sampleRate);
    // This forgets the sample and drops the grains, so a source and trim must be set again after
    // each prepare.
    setSource (nullptr);
}

void GranularOscillator::reset() noexcept
{
    numGrains = 0;
    hasStarted = false;
    blocker.reset();
}

void GranularOscillator::restartClock (bool isOnGrid, const GridPlace& grid) noexcept
{
    // With lastLine empty, the next grid index read counts as a new line. Off the grid that one is
    // skipped, so the first burst waits for the line after it.
    hasStarted = false;
    skipsNextLine = ! isOnGrid;
    lastLine.reset();
    gridVersion = grid.version;
}

void GranularOscillator::setSource (const GrainSample* sample) noexcept
{
    // A sample of fewer than two frames counts as none, and renderGrains then gives silence.
    // Clearing measuredTrim makes the next setTrim measure the level afresh.
    source = sample != nullptr && sample->frames >= 2 ? sample : nullptr;
    measuredTrim.reset();
    reset();
}

void GranularOscillator::setTrim (SampleTrim trim) noexcept
{
    if (source == nullptr)
        return;

    region = trim.framesOf (source->frames);

    // The trim is compared with the one last measured, not the one last set, so a slow drift still
    // leads to a new measurement once it adds up to 0.002.
    if (! measuredTrim.has_value() || std::abs (trim.offset - measuredTrim->offset) + std::abs (trim.inset - measuredTrim->inset) >= 0.002f)
    {
        // A route may move the trim in every tick of every voice, so a long sample gets no more probes than a short one.
        constexpr int closestProbes = 256, mostProbes = 1024;
        // A region of 2,000,000 frames is read at every 1953rd, one of 100,000 at every 256th.
        regionRms = rmsOfEvery (std::max (closestProbes, region.getLength() / mostProbes), *source, region.getStart(), region.getEnd());
        measuredTrim = trim;
    }
}

void GranularOscillator::setSettings (const GrainSettings& wanted) noexcept
{
    // Going in or out of sync restarts the clock off the grid, so a burst waits for the next line
    // instead of firing at once.
    if (hasStarted && wanted.sync != settings.sync)
        restartClock (false, { .version = gridVersion });

    settings = wanted;
}

double GranularOscillator::random (double low, double high) noexcept
{
    // The upper 21 bits of one draw and all 32 of the other make the 53 bits that a double holds.
    // Every call moves the generator on, so the order of calls decides what a seed gives.
    const juce::uint64 first = generator(), second = generator();
    return low + (double) (second << 21 | first >> 11) * 0x1.0p-53 * (high - low);
}

//==============================================================================
void GranularOscillator::renderGrains (
    float* left, float* right, TickSpan span, const TickRamp& position, double frequency, const GridPlace& grid) noexcept
{
    std::fill_n (left, span.length, 0.0f);
    std::fill_n (right, span.length, 0.0f);

    if (source == nullptr)
        return;

    // A new grid version makes the old line index meaningless, so the clock starts over and stores
    // the version.
    if (settings.sync && grid.version != gridVersion)
        restartClock (false, grid);

    // Frames of the sample per output sample. An octave above the root, with a sample at half the
    // output rate, gives 2 * 0.5 = 1.
    const double rate = (settings.pitchShift ? 1.0 : frequency / getRoot()) * getRateRatio();
    int played = 0;

    for (int i = 0; (i = findDueSample (i, span.length, grid)) < span.length; ++i)
    {
        // One pass over all grains serves the whole span, unless those that have ended by now must make room.
        if (numGrains + (settings.sync ? settings.count : 1) > maxGrains)
        {
            // Playing up to the due sample lets finished grains leave the array before the new
            // ones come in.
            play (left + played, right + played, i - played);
            played = i;
        }

        const auto numBefore = (size_t) numGrains;
        const double centre = (double) clamp01 (position.at (span.start + i)) * (region.getLength() - 1);

        if (settings.sync)
            spawnBurst (centre, rate);
        else
            spawnFreeGrain (centre, rate, frequency);

        // A delay counts from the start of the next play call, which begins at the sample in
        // played, not at the start of the span.
        for (auto& grain : std::span (grains).first ((size_t) numGrains).subspan (numBefore))
            grain.delay += i - played;
    }

    play (left + played, right + played, span.length - played);

    auto running = blocker; // a copy that nothing else can point to stays in registers
    processStereo (left, right, span.length, [&] (StereoSample x) { return running.process (x); });
    blocker = running;
}

int GranularOscillator::findDueSample (int from, int end, const GridPlace& grid) noexcept
{
    if (! std::exchange (hasStarted, true))
        countdown = 1.0;

    if (! settings.sync)
    {
        // A countdown of 1 is due at once. With 2.5 left from sample 0, sample 2 is due and the
        // countdown falls to -0.5, a remainder that carries over into the next period. The limit
        // of end + 1 keeps a long wait within an int.
        const int due = from + std::max ((int) std::ceil (std::min (countdown, end + 1.0)), 1) - 1;
        countdown -= std::min (due + 1, end) - from;
        return due;
    }

    // The order of the two exchanges matters: the skip is used up only when the line has really
    // changed, not by the samples in between.
    for (int i = from; i < end; ++i)
        if (const double line = grid.indexAt (i, settings.syncBeats);
            std::exchange (lastLine, line) != line && ! std::exchange (skipsNextLine, false))
            return i;

    return end;
}

void GranularOscillator::spawnFreeGrain (double centre, double rate, double frequency) noexcept
{
    // Grains that lie whole cycles apart add up in phase.
    double period = std::max ((double) getSizeSamples() / settings.count, shortestPeriod);

    // At 48000 Hz a 480 Hz note has cycles of 100 samples: a period of 240 becomes 200, and one of
    // 30 becomes 100. Periods up to a quarter of a cycle stay as they are.
    if (const double cycle = outputRate / frequency; frequency > 1.0 && cycle >= 2.0 && 4.0 * period > cycle)
        period = std::max (std::round (period / cycle), 1.0) * cycle;

    const double body = std::round (settings.count * period);
    // The tail lets a grain's release overlap the grains that follow. A body of 1600 samples at
    // 48000 Hz with a release of 0.25 gets 480, as 10 ms is more than its share of 400.
    const double tail = std::max (std::min (0.5 * body, shortestFadeSeconds * outputRate), body * settings.release);

    if (auto* grain = spawnGrain (centre, rate, (int) std::lround (body + tail), true))
    {
        // Jitter moves the period of free grains, so the delay that spawnGrain drew is dropped.
        // The gain has to be set before shapeSegments, which multiplies it.
        grain->delay = 0;
        grain->gain = 1.0f / std::sqrt ((float) settings.count);
        shapeSegments (*grain, frequency);
    }

    // Adding to the countdown keeps its fraction, so without jitter the average distance is
    // exactly the period. It also runs on when the array was full and no grain came.
    countdown += std::max (period * (1.0 + random (-1.0, 1.0) * settings.jitter), shortestPeriod);
}

void GranularOscillator::spawnBurst (double centre, double rate) noexcept
{
    const auto first = (size_t) numGrains;

    for (int i = 0; i < settings.count; ++i)
        spawnGrain (centre, rate, getSizeSamples(), false);

    // Equal grains count as one; the others add up in power.
    const auto burst = std::span (grains).subspan (first, (size_t) numGrains - first);
    // Four equal grains get 1/4 each and count as one, so they add up to 1. Four different ones
    // count as four and get 1/2 each. Every grain equals itself, so no count is zero.
    float numDifferent = 0.0f;

    for (auto& grain : burst)
    {
        const auto isEqual = [&] (const Grain& other) { return other.start == grain.start && other.increment == grain.increment; };
        numDifferent += grain.gain = 1.0f / (float) std::ranges::count_if (burst, isEqual);
    }

    for (auto& grain : burst)
        grain.gain /= std::sqrt (numDifferent);
}

GranularOscillator::Grain* GranularOscillator::spawnGrain (double centre, double noteRate, int length, bool avoidsQuietStart) noexcept
{
    if (numGrains == maxGrains)
        return nullptr;

    double start = region.getStart() + drawStart (centre);
    const double rate = drawRate (noteRate), speed = std::max (std::abs (rate), 1.0e-9);

    // Counts the steps from a place to the end of the whole sample, or back to its first frame in
    // reverse. With 1000 frames, frame 799 at speed 2 leaves 100 samples.
    const auto fitting = [&] (double from) {
        return (int) std::max (1.0, std::min ((rate < 0.0 ? from : source->frames - 1 - from) / speed, (double) length));
    };

    // First the length is cut to what fits from the region's most favourable end; the lambda sees
    // the new value when it later cuts to the real start.
    length = fitting (rate < 0.0 ? region.getEnd() - 1 : region.getStart());

    if (avoidsQuietStart && regionRms > silentRms && rate > 0.0)
        start = skipQuietStart (start, speed, length);

    start = findZeroCrossing (start);

    auto& grain = grains[(size_t) numGrains++];
    // The delay is drawn for bursts, where it spreads the grains after the beat by up to the
    // jitter's share of their length.
    grain = { .start = start,
              .increment = rate,
              .age = 0,
              .length = fitting (start),
              .delay = (int) std::ceil (random (0.0, 1.0) * settings.jitter * length),
              .width = (float) random (-0.8, 0.8),
              .gain = 1.0f,
              .numSegments = 0,
              .segments = {} };
    return &grain;
}

double GranularOscillator::drawStart (double centre) noexcept
{
    const double last = region.getLength() - 1, width = std::min (settings.spread * last, last);
    // The range slides inwards at the edges instead of shrinking: with a last frame of 1000, a
    // width of 200 and a centre of 50, starts fall between 0 and 200.
    const double lowest = std::clamp (centre - 0.5 * width, 0.0, last - width);
    return width > 0.0 ? random (lowest, lowest + width) : centre;
}

double GranularOscillator::drawRate (double noteRate) noexcept
{
    double semitones = settings.pitchRandom > 0.001f ? 12.0 * settings.pitchRandom * random (-1.0, 1.0) : 0.0;

    // About half of the grains keep their pitch when an interval is on.
    if ((settings.octaves || settings.fifths) && random (0.0, 1.0) >= 0.5)
    {
        constexpr int intervals[] { 12, -12, 7, -5 };
        // Octaves alone draw from indices 0 and 1, fifths alone from 2 and 3, both from all four.
        // The limit of 3 catches a draw rounded up to 4.
        semitones += intervals[std::min ((int) random (settings.octaves ? 0.0 : 2.0, settings.fifths ? 4.0 : 2.0), 3)];
    }

    // A partial scale rounds to whole semitones, random detuning included. An empty or full mask
    // leaves the pitch continuous.
    if (constexpr unsigned everyNote = 0xfff; settings.scaleMask != 0 && settings.scaleMask != everyNote)
        semitones = nearestInScale ((int) std::lround (semitones), settings.scaleMask);

    const bool isReversed = settings.direction == GrainSettings::Direction::reverse
                            || (settings.direction == GrainSettings::Direction::random && random (0.0, 1.0) >= 0.5);

    return (isReversed ? -noteRate : noteRate) * std::exp2 (semitones / 12.0);
}

double GranularOscillator::skipQuietStart (double start, double speed, int length) const noexcept
{
    // The probe spans 8 ms of output: 384 frames at 48000 Hz and speed 1, of which every eighth is
    // read.
    const auto probe = (int) std::clamp (0.008 * outputRate * speed, 8.0, std::max (8.0, (double) source->frames));
    const auto levelAt = [&] (double place) { return rmsOfEvery (8, *source, (int) place, (int) place + probe); };

    if (levelAt (start) >= 0.1f * regionRms)
        return start;

    // The search gives up halfway along the grain's path or at the region's end, so a quiet sample
    // cannot push the start out of its region. Steps of 4 ms let neighbouring probes overlap.
    const double last = region.getEnd() - 1, limit = std::min (start + 0.5 * length * speed, last);
    const double step = std::floor (std::max (0.004 * outputRate * speed, 1.0));

    // A start is moved only below a tenth of the region's level, but then goes on to a quarter of
    // it, well into the attack.
    while (start + probe < limit && levelAt (start) < 0.25f * regionRms)
        start += step;

    return std::min (start, last);
}

double GranularOscillator::findZeroCrossing (double start) const noexcept
{
    const auto radius = (int) std::max (0.003 * outputRate, 4.0);
    const float* x = source->left.data();

    // The nearest sign change of the left channel wins, the later one on a tie. If that lies
    // outside the region, the start stays where it was, without a further search.
    for (int distance = 0; distance <= radius; ++distance)
        for (const int i : { (int) start + distance, (int) start - distance })
            if (i >= 0 && i + 1 < source->frames && ((x[i] <= 0.0f && x[i + 1] > 0.0f) || (x[i] >= 0.0f && x[i + 1] < 0.0f)))
                return region.contains (i) ? i : start;

    return start;
}

void GranularOscillator::shapeSegments (Grain& grain, double frequency) const noexcept
{
    if (regionRms <= silentRms)
        return;

    // A segment holds two cycles at least, so that evening them out leaves the waveform alone.
    constexpr int numPoints = 256;
    // A grain of 4800 samples at 48000 Hz and 200 Hz holds 20 cycles, hence 10 segments.
    const int numSegments = frequency > 1.0 ? (int) std::min (grain.length * frequency / (2.0 * outputRate), (double) maxSegments) : 0;
    std::array<float, maxSegments> levels {}, counts {};
    const double stride = grain.increment * grain.length / (numPoints - 1);
    float total = 0.0f;
    TickSamples ones;
    ones.fill (1.0f);

    // Each pass reads a full tick, so the number of points must be a multiple of the tick's
    // length.
    for (int first = 0; first < numPoints; first += SynthTick::length)
    {
        CubicReader (*source, grain.start + stride * first, stride, ones.data(), SynthTick::length).forEach ([&] (int i, Four left, Four) {
            const float power = juce::square (left.sum());
            // The last point would land one segment too far, and without segments the index would
            // be -1; both are held in range.
            const auto segment = (size_t) std::max (0, std::min (numSegments * (first + i) / (numPoints - 1), numSegments - 1));
            total += power;
            levels[segment] += power;
            counts[segment] += 1.0f;
        });
    }

    const float level = std::sqrt (total / numPoints);
    // Brings the grain to the region's level within limits: a grain at 0.1 in a region at 0.2 is
    // doubled.
    grain.gain *= std::clamp (regionRms / std::max (level, 1.0e-5f), 0.35f, 4.0f);

    if (numSegments < 2)
        return;

    for (size_t i = 0; i < (size_t) numSegments; ++i)
        levels[i] = std::sqrt (levels[i] / std::max (counts[i], 1.0f));

    // A grain whose loudest segment stays below 1.6 times its quietest is even enough. It keeps
    // numSegments at 0, and play then skips the level line.
    if (const auto [lowest, highest] = std::ranges::minmax (std::span (levels).first ((size_t) numSegments));
        std::max (lowest, 1.0e-6f) * 1.6f > highest)
        return;

    const auto gainOf = [&] (int i) {
        return std::clamp (level / std::max (levels[(size_t) std::clamp (i, 0, numSegments - 1)], 1.0e-5f), 0.5f, 3.0f);
    };

    // Weighting each gain with its neighbours softens jumps between segments; at the ends the
    // outer gain stands in for the missing one.
    for (int i = 0; i < numSegments; ++i)
        grain.segments[(size_t) i] = 0.5f * gainOf (i) + 0.25f * (gainOf (i - 1) + gainOf (i + 1));

    grain.numSegments = numSegments;
}

//==============================================================================
GranularOscillator::Window GranularOscillator::getWindow (const Grain& grain) const noexcept
{
    const auto length = (float) grain.length;
    // At 48000 Hz a fade lasts at least 480 samples, but no more than half the grain, so one of
    // 600 samples gets 300.
    const float shortest = std::min (0.5f * length, (float) (shortestFadeSeconds * outputRate));
    return { length, std::max (shortest, length * settings.attack), std::max (shortest, length * settings.release) };
}

void GranularOscillator::Window::fill (float* gains, int age, int count, float level) const noexcept
{
    std::fill_n (gains, count, level);

    // The two fades may overlap, when one takes the whole grain and the other has its shortest length.
    if ((float) age < attack)
        applyFade (gains, age, 1, attack, count);

    // The release counts down the samples that remain. Places above the fade's top give full gain,
    // so the whole block can go through it.
    if ((float) (age + count) > length - release)
        applyFade (gains, (int) length - age, -1, release, count);
}

void GranularOscillator::play (float* left, float* right, int numSamples) noexcept
{
    const auto sounding = std::span (grains).first ((size_t) numGrains);

    Neighbours sums[SynthTick::length];
    std::fill_n (sums, numSamples, Neighbours { 0.0f, 0.0f });

    for (auto& grain : sounding)
        play (grain, sums, numSamples);

    for (int i = 0; i < numSamples; ++i)
    {
        // A mono sample never fills the right sums, so its right output copies the left.
        left[i] = sums[i].left.sum();
        right[i] = source->isMono ? left[i] : sums[i].right.sum();
    }

    // Finished grains are closed up by moving later ones forward, so a pointer from spawnGrain
    // must not be kept across this call.
    numGrains -= (int) std::ranges::remove_if (sounding, [] (const Grain& grain) { return grain.age >= grain.length; }).size();
}

void GranularOscillator::play (Grain& grain, Neighbours* sums, int numSamples) const noexcept
{
    // A delay of 40 in a block of 32 gives a first of 32 and a count of 0; the grain then waits 8
    // samples of the next block.
    const int first = std::min (grain.delay, numSamples), count = std::min (numSamples - first, grain.length - grain.age);
    const auto window = getWindow (grain);
    // Between -0.4 and 0.4 at full pano, this scales the difference of the channels by 0.2 to 1.8
    // and leaves their sum unchanged.
    const float level = grain.gain, widening = 0.5f * grain.width * settings.pano;
    const int lastSegment = grain.numSegments - 1;
    const float segmentsPerSample = (float) lastSegment / window.length;

    float gains[SynthTick::length];
    window.fill (gains, grain.age, count, level);

    // One straight piece of the segments' line at a time: that way the compiler does four samples at once.
    for (int i = 0; lastSegment > 0 && i < count;)
    {
        // The segment gains are corner points from the grain's start to its end. With 5 of them
        // over 1000 samples, each piece takes 250; at age 240 the first piece ends after 10 more
        // samples. The products need 64 bits.
        const int age = grain.age, segment = std::min ((int) ((juce::int64) (age + i) * lastSegment / grain.length), lastSegment - 1);
        const int end = std::min (count, (int) (((juce::int64) (segment + 1) * grain.length + lastSegment - 1) / lastSegment) - age);
        const float from = grain.segments[(size_t) segment], to = grain.segments[(size_t) segment + 1];

        for (; i < end; ++i)
            gains[i] *= mix (from, to, (float) (age + i) * segmentsPerSample - (float) segment);
    }

    // The place is worked out anew from the age in each block, so rounding does not build up over
    // a long grain.
    const CubicReader reader (*source, grain.start + grain.increment * grain.age, grain.increment, gains, count);
    auto* const sum = sums + first;

    const auto add = [sum] (int i, Four left, Four right) {
        sum[i].left += left;
        sum[i].right += right;
    };

    if (source->isMono)
        reader.forEach ([sum] (int i, Four left, Four) { sum[i].left += left; });
    else if (widening == 0.0f)
        reader.forEach (add);
    else
        reader.forEach (
            [=] (int i, Four left, Four right) { add (i, left + (left - right) * widening, right - (left - right) * widening); });

    grain.delay -= first;
    grain.age += count;
}

int GranularOscillator::collectDisplay (std::span<SynthGrainRecord> records, double frequency) const noexcept
{
    size_t count = 0;

    for (const auto& grain : std::span (grains).first ((size_t) numGrains))
    {
        // Delayed grains are not counted, but sounding ones are even when there is no room, so the
        // result may exceed the number of records written.
        if (grain.delay > 0 || count++ >= records.size())
            continue;

        const double last = region.getLength() - 1, speed = std::abs (grain.increment);
        // Behind a shifter the pitch heard differs from the grain's own speed, so the displayed
        // frequency includes the shifter's ratio.
        const double shift = settings.pitchShift ? getShiftRatio (frequency) : 1.0;
        float window;
        getWindow (grain).fill (&window, grain.age, 1, 1.0f);

        records[count - 1] = { .start = clamp01 ((float) ((grain.start - region.getStart()) / last)),
                               .window = window,
                               .length = clamp01 ((float) (grain.length * speed / last)),
                               .progress = (float) grain.age / (float) grain.length,
                               .increment = (float) grain.increment,
                               .frequency = (float) (speed / getRateRatio() * getRoot() * shift),
                               .attack = settings.attack,
                               .release = settings.release };
    }

    return (int) count;
}

} // namespace halcyne
