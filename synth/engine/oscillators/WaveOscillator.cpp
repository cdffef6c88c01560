// SPDX-License-Identifier: AGPL-3.0-or-later
#include "synth/engine/oscillators/WaveOscillator.h"

#include "dsp/StereoSample.h"

namespace halcyne
{

namespace
{
/** Reads the mid and the side of a stereo table. */
struct StereoTableReader
{
    StereoTableReader (const MipSet& set, float position, const MipPick& pick) noexcept
        : left (set.left(), set.numFrames, position, pick), right (set.right(), set.numFrames, position, pick)
    {
    }

    StereoSample operator() (CyclePhase phase) const noexcept
    {
        const float l = left (phase), r = right (phase);
        // Already mid and side, so such a signal needs no conversion from left and right.
        return makeStereo (l + r, l - r) * 0.5f;
    }

    WaveTableReader left, right;
};

// A mono value leaves the side untouched, which is why render has to clear hasSide for such
// readers.
void write (float value, float* mid, float*) noexcept { *mid = value; }

void write (StereoSample value, float* mid, float* side) noexcept
{
    *mid = leftOf (value);
    *side = rightOf (value);
}

template <typename Reader>
void readAt (const Reader& reader, const CyclePhase* phases, size_t numSamples, OscillatorSignal& signal) noexcept
{
    // The shape reader has its own way to render a whole run, and it is always mono.
    if constexpr (std::is_same_v<Reader, ShapeReader>)
        reader.render (phases, { signal.mid.data(), numSamples });
    else
        for (size_t i = 0; i < numSamples; ++i)
            write (reader (phases[i]), &signal.mid[i], &signal.side[i]);
}

/** From the samples at the tick's start to the others at its end. */
void fadeAcrossTick (TickSamples& samples, const TickSamples& others, TickSpan span) noexcept
{
    // The weight counts from the start of the tick and not of the span, so a tick that is split
    // into spans fades without a step.
    for (int i = 0; i < span.length; ++i)
        samples[(size_t) i] = synthMath::mix (samples[(size_t) i], others[(size_t) i], (float) (span.start + i) / SynthTick::length);
}

template <typename Reader>
void readInBulk (TickSpan span, const Reader& from, const Reader* to, const CyclePhase* phases, OscillatorSignal& signal) noexcept
{
    readAt (from, phases, (size_t) span.length, signal);

    if (to == nullptr)
        return;

    OscillatorSignal other;
    readAt (*to, phases, (size_t) span.length, other);
    fadeAcrossTick (signal.mid, other.mid, span);

    // Asks the signal that render has marked. The other one's flag is never set.
    if (signal.hasSide)
        fadeAcrossTick (signal.side, other.side, span);
}
} // namespace

void WaveChoice::renderCycle (float position, OscCycle& cycle) const noexcept
{
    // A fixed pitch picks the mip levels, so the curve of the folder doesn't depend on the note
    // that plays.
    constexpr float pitch = 110.0f;

    const auto fill = [&] (const auto& reader) {
        for (size_t i = 0; i < cycle.samples.size(); ++i)
            cycle.samples[i] = reader ((double) i / OscCycle::length);
    };

    if (! isTable())
        fill (ShapeReader (getBandLimitedTables(), wave, shapeParamFromPosition (position), pickShapeMipLevels (pitch)));
    else if (set != nullptr)
        fill (WaveTableReader (set->left(), set->numFrames, position, pickWaveTableMipLevels (pitch)));
    else
        cycle.samples.fill (0.0f);

    // The folder reads the integral and the mean, so they must follow every change of the samples,
    // silence included.
    cycle.integrate();
}

//==============================================================================
bool WaveOscillator::update (const ControlValues& values,
                             const SynthParameters::Warp& p,
                             const WaveChoice& wanted,
                             const OscCycle* foldCycle,
                             float frequency,
                             SynthTick tick) noexcept
{
    const auto foldType = (FoldType) values.whole (p.foldType);
    // Compared before the members are overwritten. Another fold curve counts as a break only if
    // the folder was in use until now.
    const bool breaks = wanted != choice || (warp.fold > 0.0f && (foldType != warp.foldType || foldCycle != warp.foldCycle));

    choice = wanted;
    // The values stand in the order of the fields of WarpParams.
    warp = { values.share (p.phaseDistortion), values.share (p.fold), values.share (p.symmetry), foldType, foldCycle,
             values.share (p.harmonic), values.share (p.pmDepth), values.share (p.pmAsymmetry) };
    grit = { values.share (p.drive), values.share (p.character), values[p.bits], values.share (p.rate) };

    distortion.aim (warp.pd, tick);
    harmonic.aim (warp.harm, tick);
    fold.aim (warp.fold, tick);
    symmetry.aim (warp.symmetry, tick);
    drive.aim (grit.drive, tick);
    offset.aim (0.5f * grit.character, tick);

    // Warping reads the wave faster, so the mip levels are picked for the fastest reading. At 110
    // Hz, a distortion of 0.5 doubles the speed and a harmonic of 0.5 allows for the fifth, which
    // makes 1100 Hz.
    const float highest = frequency * phaseDistortBandwidth (warp.pd) * harmonicBandwidth (warp.harm);
    pick = choice.isTable() ? pickWaveTableMipLevels (highest) : pickShapeMipLevels (highest);

    if (tick.isFirst)
    {
        // Otherwise the first samples of a note would be modulated by the end of the last one.
        feedback = lastOutput = 0.0f;
        holdCount = -1.0f;
        folder.reset();
        saturator.reset();
    }

    // In a first tick there is no earlier sound that could break off.
    return breaks && ! tick.isFirst;
}

void WaveOscillator::render (TickSpan span, const TickRamp& position, const OscillatorInput& input, OscillatorSignal& signal) noexcept
{
    // While the position moves, the waves at both ends of the tick are read, and faded.
    const auto readWith = [&] (auto&& makeReader) {
        const auto from = makeReader (position.from);

        // A position at rest needs one reader only, which halves the work.
        if (position.from == position.to)
            return read (span, from, input, signal);

        const auto to = makeReader (position.to);
        read (span, from, input, signal, &to);
    };

    const auto* set = choice.set;
    // Set before anything is read, because readInBulk consults it.
    signal.hasSide = set != nullptr && set->isStereo();

    if (! choice.isTable())
        readWith ([&] (float at) { return ShapeReader (getBandLimitedTables(), choice.wave, shapeParamFromPosition (at), pick); });
    else if (signal.hasSide)
        readWith ([&] (float at) { return StereoTableReader (*set, at, pick); });
    else if (set != nullptr)
        readWith ([&] (float at) { return WaveTableReader (set->left(), set->numFrames, at, pick); });
    else
        signal.mid.fill (0.0f);

    // Taken before the folder and the saturator, so that the feedback hears the plain wave, as it
    // does within a span. The span must not be empty.
    lastOutput = signal.mid[(size_t) span.length - 1];
    // The stages work in place and in this order, on the mid alone. The side stays as it was read.
    folder.process (signal.mid.data(), span, fold, symmetry, warp);
    saturator.process (signal.mid.data(), span, drive, offset);
    reduce (signal.mid.data(), span.length);
}

forcedinline double WaveOscillator::findPhase (const OscillatorInput& input, TickSpan span, int i) const noexcept
{
    // The phase is bent first and the offset added afterwards, so the modulation from outside
    // isn't distorted along with it.
    return phaseDistort (input.phases[i].bits * 0x1p-32, distortion.at (span.start + i))
           + (input.phaseOffsets != nullptr ? input.phaseOffsets[i] : 0.0f);
}

template <typename Reader>
void WaveOscillator::read (
    TickSpan span, const Reader& from, const OscillatorInput& input, OscillatorSignal& signal, const Reader* to) noexcept
{
    // When the depth comes up again, the feedback starts from rest and not from an old value.
    if (warp.pmDepth <= 0.0f)
        feedback = 0.0;

    // Feedback needs each output before the next phase is known, and harmonics need two reads for
    // each sample, so neither can go in bulk.
    if (warp.pmDepth > 0.0f || harmonic.isAboveZero())
        return readOneByOne (span, from, to, input, signal);

    // Nothing alters the phases here, so they are read where they are, without a copy.
    if (! distortion.isAboveZero() && input.phaseOffsets == nullptr)
        return readInBulk (span, from, to, input.phases, signal);

    std::array<CyclePhase, SynthTick::length> phases;

    for (int i = 0; i < span.length; ++i)
        phases[(size_t) i] = findPhase (input, span, i);

    readInBulk (span, from, to, phases.data(), signal);
}

template <typename Reader>
void WaveOscillator::readOneByOne (
    TickSpan span, const Reader& from, const Reader* to, const OscillatorInput& input, OscillatorSignal& signal) noexcept
{
    float *const mid = signal.mid.data(), *const side = signal.side.data();
    const bool feedsBack = warp.pmDepth > 0.0f;

    for (int i = 0; i < span.length; ++i)
    {
        const int place = span.start + i;

        // Fades between the two positions for a single phase, so it can be called for both
        // harmonics of a sample.
        const auto valueAt = [&] (double phase) {
            const auto value = from (phase);
            return to == nullptr ? value : value + ((*to) (phase) -value) * ((float) place / SynthTick::length);
        };

        // Distortion comes first, then feedback, then the choice of harmonics, which multiplies a
        // phase that is already modulated.
        double phase = findPhase (input, span, i);

        if (feedsBack)
        {
            // The first sample of a span follows the last one of the span before.
            const double previous = i > 0 ? mid[i - 1] : lastOutput;
            // A low-pass that grows stronger with the depth: at full depth only a quarter of each
            // new output gets in. This tames the harshness of strong feedback.
            feedback = previous + (feedback - previous) * (0.75f * warp.pmDepth);
            phase = applyPhaseModulation (phase, feedback, warp);
        }

        if (harmonic.isAboveZero())
        {
            // A harmonic of 0.5 is place 4.5: the fourth and the fifth are read and mixed half and
            // half.
            const auto [lower, higher, blend] = harmonicPhases (phase, harmonic.at (place));
            const auto value = valueAt (lower);
            write (value + (valueAt (higher) - value) * blend, mid + i, side + i);
        }
        else
        {
            write (valueAt (phase), mid + i, side + i);
        }
    }
}

void WaveOscillator::reduce (float* samples, int numSamples) noexcept
{
    if (grit.rate > 0.0f)
    {
        // The rate of 0..1 becomes a hold of 1 to 100 samples, which need not be a whole number.
        const float period = 99.0f * grit.rate + 1.0f;

        for (int i = 0; i < numSamples; ++i)
        {
            // A negative count takes a sample at once, and isn't raised first.
            if (holdCount < 0.0f || ++holdCount >= period)
            {
                // What the count has beyond the period is carried over: a period of 2.5 holds for
                // 3 samples and 2 in turn. The upper limit keeps a period that suddenly shrinks
                // from leaving a large remainder.
                holdCount = std::clamp (holdCount - period, 0.0f, 1.0f);
                held = samples[i];
            }

            samples[i] = held;
        }
    }
    else
    {
        // Makes the next use start with a fresh sample and not with the one held long ago.
        holdCount = -1.0f;
    }

    // The number of steps is computed once for the span, when the lambda is made.
    if (grit.bits < 16.0f)
        std::transform (samples, samples + numSamples, samples, [steps = std::exp2 (grit.bits - 1.0f)] (float x) {
            return reduceBits (x, steps);
        });
}

} // namespace halcyne
