// SPDX-License-Identifier: AGPL-3.0-or-later
#include "synth/engine/oscillators/PartialsOscillator.h"

#include "dsp/runs/Lanes.h"

#include <bit>

namespace halcyne
{

using namespace synthMath;

namespace
{
using namespace simd;

/** The distance to the nearest whole number: adding this much leaves a float no digits behind the point. */
template <typename L>
forcedinline L centred (const L& phase) noexcept
{
    // At this size neighbouring floats are 1 apart, so the sum rounds to a whole number: 0.75
    // becomes 1 and gives -0.25. The two steps must not be merged by the compiler, and the result
    // lies in -0.5..0.5.
    constexpr float rounder = 0x1.8p23f;
    return phase - ((phase + rounder) - rounder);
}

/** Sixteen partials during one span. Each is a mass on a spring, which takes one product for a sample and is set from the
    partial's phase anew in every span, so that its errors never add up. */
template <typename Register>
struct Sines
{
    static constexpr size_t size = 16;
    using L = Lanes<Register, size / Register::size()>;

    /** Moves the phases on to the span's end. */
    template <typename Channel>
    forcedinline Sines (Channel& channel, const float* increments, size_t first, TickSpan span) noexcept
    {
        const auto phase = L::load (&channel.phases[first]), increment = L::load (increments + first);
        // The chord is twice the sine of half the angle between two samples, and its square is the
        // exact stiffness for that pitch. With an increment of 0.25 and a phase of 0, the
        // stiffness is 2 and the speed 1, which gives 0, 1, 0, -1.
        const auto chord = sineOfCycles (centred (increment * 0.5f)) * 2.0f; // of one sample's arc
        sine = sineOfCycles (phase);
        speed = chord * sineOfCycles (centred (phase + increment * 0.5f + 0.25f)); // the cosine, half a sample ahead
        stiffness = chord * chord;
        // The phases move on here and not in next, so a group that is too quiet to be rendered
        // still keeps its place.
        centred (phase + increment * (float) span.length).store (&channel.phases[first]);

        const auto from = L::load (&channel.from[first]), to = L::load (&channel.to[first]);
        // Amplitudes are never negative, so the sum is 0 only if all sixteen are silent at both
        // ends of the tick.
        isHeard = addedUp (from + to).sum() > 0.0f;
        // The slope belongs to the whole tick. A span that starts later in it enters the ramp at
        // its own start.
        step = (to - from) * (1.0f / SynthTick::length);
        amplitude = from + step * (float) span.start;
    }

    forcedinline Four next (float sample) noexcept
    {
        const auto value = sine * (amplitude + step * sample);
        // The order matters: the speed must react to the sine that has just moved, or the swing
        // would grow with each sample.
        sine = sine + speed;
        speed = speed - stiffness * sine;
        return addedUp (value);
    }

    L sine, speed, stiffness, amplitude, step;
    bool isHeard;
};

/** Some groups go through the span together, so that none waits for its own last step. */
template <typename... Groups>
forcedinline void addSines (Four* sums, int numSamples, Groups&&... groups) noexcept
{
    if ((groups.isHeard || ...))
        for (int i = 0; i < numSamples; ++i)
            sums[i] = (sums[i] + ... + groups.next ((float) i));
}

#if HALCYNE_MAY_HAVE_AVX2
/** Takes the groups in pairs, and returns the first partial that it has left. */
template <typename Channel>
__attribute__ ((target ("avx2"))) size_t
addSinesInEights (Four* sums, Channel& channel, const float* increments, size_t numPartials, TickSpan span) noexcept
{
    using Group = Sines<Eight>;
    size_t first = 0;

    // A pair is taken only if its second group has a partial to play. With 40 partials it takes 0
    // to 31 and returns 32, and the caller does the last group by itself.
    for (; first + Group::size < numPartials; first += 2 * Group::size)
        addSines (sums, span.length, Group (channel, increments, first, span), Group (channel, increments, first + Group::size, span));

    return first;
}
#endif

float findFrame (const PartialTable& table, const PartialsOscillator::Tuning& tuning) noexcept
{
    const auto last = (float) (table.numFrames - 1), start = std::min ((float) table.startFrame, last);
    // The trim cuts shares of what follows the start frame. With a last frame of 100, a start of
    // 0, an offset of 0.2, an inset of 0.1 and a position of 0.5, the range is 20 to 90 and the
    // result 55. The range is at least one frame long, so the result may pass the last one, which
    // aim limits.
    const float first = start + (last - start) * tuning.trim.offset;
    return first + std::max (1.0f, last - (last - start) * tuning.trim.inset - first) * tuning.position;
}
} // namespace

PartialBandGains computeGridWeights (const ControlValues& values, const SynthParameters::Partials& p) noexcept
{
    PartialBandGains gains;

    for (size_t band = 0; band < gains.size(); ++band)
    {
        float gain = values[p.bands[band]];

        for (size_t sweep = 0; sweep < 2; ++sweep)
        {
            // A sweep at 0.5 stands at place 3.5, so bands 3 and 4 get a weight of 0.5 and the
            // others 0. With its polarity on, it adds nothing to these two and takes 1 from the
            // rest.
            const float place = values[p.sweeps[sweep]] * (numPartialBands - 1);
            const float weight = std::max (0.0f, 1.0f - std::abs (place - (float) band));

            // One that only adds comes in on its way to the second band, so that at rest it leaves the fundamental alone.
            gain += values.isOn (p.sweepPolarities[sweep]) ? 2.0f * weight - 1.0f : weight * std::min (place, 1.0f);
        }

        gains[band] = std::clamp (gain, 0.0f, 2.0f);
    }

    return gains;
}

void PartialsOscillator::update (const ControlValues& values,
                                 const SynthParameters::Partials& p,
                                 const PartialTable* left,
                                 const PartialTable* right,
                                 const Tuning& tuning,
                                 SynthTick tick) noexcept
{
    if (tick.isFirst)
    {
        fade = numAimed = 0;
        increments = {}; // or partials that are too high to sound would turn as in the voice's last note
        // Settled for the whole note, since the second channel gets its phases only in the first
        // tick.
        isStereo = right != left;
    }

    // Partials that the last tick aimed at must still be rendered if this one drops them, so that
    // they can ramp down to 0.
    numSounding = numAimed;
    hasAir = false;

    if (left == nullptr)
        return;

    // Both of these come before aim, which multiplies by the harmonic gains and tests the
    // increments.
    updateHarmonicGains (values[p.tilt], values.share (p.oddEven));
    numAimed = updateIncrements (*left, tuning, values.share (p.stretch), values[p.shift]);
    numSounding = std::max (numSounding, numAimed);
    width = values.share (p.width);

    const auto bandGains = computeGridWeights (values, p);
    const float airLevel = values[p.air] > 0.5f ? values.share (p.air) * std::sqrt (0.5f) : 0.0f;
    const float frame = findFrame (*left, tuning);

    aim (channels[0], *left, frame, numAimed, bandGains, airLevel, tick);

    if (isStereo)
        aim (channels[1], *right, frame, numAimed, bandGains, airLevel, tick);

    // Must follow aim, which has just loaded the phases. Each partial moves by its own ratio to
    // the note: with a lead of 0.25, a partial at three times the pitch moves on by 0.75 cycles.
    if (tick.isFirst && tuning.lead > 0.0f)
        for (auto& channel : channels)
            for (size_t i = 0; i < numAimed; ++i)
                channel.phases[i] = centred (channel.phases[i] + increments[i] / tuning.increment * tuning.lead);
}

void PartialsOscillator::updateHarmonicGains (float tilt, float oddEven) noexcept
{
    // The powers are costly, so they are computed only when a knob has moved. The empty value at
    // the start differs from any pair.
    if (std::exchange (gainsFor, std::pair (tilt, oddEven)) == std::pair (tilt, oddEven))
        return;

    // A tilt of about -6.02 gives an exponent of -1, so the fourth partial has a quarter of its
    // level.
    const float exponent = tilt / (20.0f * std::log10 (2.0f)); // the tilt is in decibels per octave

    // An even index is an odd partial, as counting starts at 0. A positive value therefore weakens
    // partials 1, 3, 5 and a negative one 2, 4, 6.
    for (size_t i = 0; i < maxPartials; ++i)
        harmonicGains[i] = std::pow ((float) (i + 1), exponent) * (1.0f - std::max (i % 2 == 0 ? oddEven : -oddEven, 0.0f));
}

size_t PartialsOscillator::updateIncrements (const PartialTable& table, const Tuning& tuning, float stretch, float shift) noexcept
{
    size_t count = 0;

    // With an increment of 0.015 and a stretch of 1 it stops after 33 partials, as the 34th would
    // stand at 0.51. Increments past the count keep their last values, so partials that fade out
    // hold their pitch. The shift is the same number of hertz for each partial.
    for (; count < (size_t) table.numPartials && (float) (count + 1) * tuning.increment * stretch < 0.5f; ++count)
        increments[count] = ((table.ratios[count] - 1.0f) * stretch + 1.0f) * tuning.increment + shift / tuning.sampleRate;

    return count;
}

void PartialsOscillator::aim (Channel& channel,
                              const PartialTable& table,
                              float frame,
                              size_t count,
                              const PartialBandGains& bandGains,
                              float airLevel,
                              SynthTick tick) noexcept
{
    const auto stride = (size_t) table.numPartials, lastFrame = (size_t) table.numFrames - 1;
    // Both frames are limited to the table, so at its end they are the same one.
    const size_t first = std::min ((size_t) frame, lastFrame), second = std::min (first + 1, lastFrame);
    const float share = frame - std::floor (frame), reached = (float) tick.elapsed / SynthTick::length;

    // The new ramp starts at the level that the last one has reached, which need not be its target
    // if the tick was cut short. All partials take part, also those above the count.
    for (size_t i = 0; i < maxPartials; ++i)
        channel.from[i] = mix (channel.from[i], channel.to[i], reached);

    // Partials that the loop below doesn't reach thus ramp to 0.
    channel.to = {};

    for (size_t i = 0; i < std::min (count, stride); ++i)
    {
        // The bit width finds the octave: partial 1 is in band 0, 2 and 3 in band 1, 4 to 7 in
        // band 2, and 128 in band 7.
        const float amplitude = mix (table.amplitudes[first * stride + i], table.amplitudes[second * stride + i], share)
                                * bandGains[(size_t) std::bit_width (i + 1) - 1] * harmonicGains[i];

        // Exact zeros let whole groups be skipped. The size of the increment counts, since a shift
        // down can make it negative.
        channel.to[i] = amplitude > 1.0e-5f && std::abs (increments[i]) < 0.45f ? amplitude : 0.0f;
    }

    if (tick.isFirst)
    {
        channel.from = channel.to;

        // The table holds radians, the channel cycles. Every partial of the table gets its phase,
        // also one that is too high now but may sound later in the note.
        for (size_t i = 0; i < stride; ++i)
            channel.phases[i] = table.phases[first * stride + i] / twoPi;
    }

    for (size_t band = 0; band < channel.air.size(); ++band)
    {
        const auto levelIn = [&] (size_t f) { return table.bandLevels[f * PartialAir::numBands + band]; };
        channel.air[band].aim (
            mix (levelIn (first), levelIn (second), share) * bandGains[(size_t) table.bandOctaves[band]] * airLevel, tick);
        // Gathered over both channels, since wantsAir answers for the whole oscillator.
        hasAir |= channel.air[band].isAboveZero();
    }
}

void PartialsOscillator::render (TickSpan span, const PartialAir& air, int quietSamples, OscillatorSignal& signal) noexcept
{
    const std::array outputs { signal.mid.data(), signal.side.data() };

    for (size_t side = 0; side < (isStereo ? 2u : 1u); ++side)
    {
        float* const output = outputs[side];
        renderSines (channels[side], span, output);

        for (size_t band = 0; hasAir && band < PartialAir::numBands; ++band)
            addWithRamp (output, air.bands[side][band].data(), channels[side].air[band], span);

        // With 10 quiet samples in a span of 32, the output is 0 up to sample 10 and then rises.
        // The fade stands at 22 afterwards, which is where the next span goes on.
        if (fade < fadeLength || quietSamples > 0)
            for (int i = 0; i < span.length; ++i)
                output[i] *= raisedCosine (clamp01 ((float) (quietSamples > 0 ? i - quietSamples : i + fade) / fadeLength));
    }

    fade = std::min (fadeLength, span.length + (quietSamples > 0 ? -quietSamples : fade));
    // The two buffers hold left and right until the conversion below, which sets the flag itself.
    signal.hasSide = false;

    if (isStereo)
        signal.convertFromLeftAndRight (span.length, width);
}

void PartialsOscillator::renderSines (Channel& channel, TickSpan span, float* output) const noexcept
{
    Four sums[SynthTick::length];
    std::fill_n (sums, span.length, Four (0.0f));
    size_t first = 0;

#if HALCYNE_MAY_HAVE_AVX2
    if (__builtin_cpu_supports ("avx2"))
        first = addSinesInEights (sums, channel, increments.data(), numSounding, span);
#endif

    // Takes up what the wide version has left, or everything without it. The last group may reach
    // past the count, where the amplitudes are 0.
    for (; first < numSounding; first += Sines<Four>::size)
        addSines (sums, span.length, Sines<Four> (channel, increments.data(), first, span));

    // The four lanes are added only here, once for each sample and not once for each group.
    for (int i = 0; i < span.length; ++i)
        output[i] = sums[i].sum();
}

} // namespace halcyne
