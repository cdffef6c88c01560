// SPDX-License-Identifier: AGPL-3.0-or-later
#include "synth/engine/oscillators/WaveOscillator.h"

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
        return makeStereo (l + r, l - r) * 0.5f;
    }

    WaveTableReader left, right;
};

void write (float value, float* mid, float*) noexcept { *mid = value; }

void write (StereoSample value, float* mid, float* side) noexcept
{
    *mid = leftOf (value);
    *side = rightOf (value);
}
} // namespace

void WaveChoice::renderCycle (float position, OscCycle& cycle) const noexcept
{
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
    const bool breaks = wanted != choice || (warp.fold > 0.0f && (foldType != warp.foldType || foldCycle != warp.foldCycle));

    choice = wanted;
    warp = { values.share (p.phaseDistortion), values.share (p.fold),    values.share (p.symmetry),   foldType, foldCycle,
             values.share (p.harmonic),        values.share (p.pmDepth), values.share (p.pmAsymmetry) };
    grit = { values.share (p.drive), values.share (p.character), values[p.bits], values.share (p.rate) };

    distortion.aim (warp.pd, tick);
    harmonic.aim (warp.harm, tick);
    fold.aim (warp.fold, tick);
    symmetry.aim (warp.symmetry, tick);
    drive.aim (grit.drive, tick);
    offset.aim (0.5f * grit.character, tick);

    const float highest = frequency * phaseDistortBandwidth (warp.pd) * harmonicBandwidth (warp.harm);
    pick = choice.isTable() ? pickWaveTableMipLevels (highest) : pickShapeMipLevels (highest);

    if (tick.isFirst)
    {
        feedback = lastOutput = 0.0f;
        holdCount = -1.0f;
        folder.reset();
        saturator.reset();
    }

    return breaks && ! tick.isFirst;
}

void WaveOscillator::render (TickSpan span, const TickRamp& position, const OscillatorInput& input, OscillatorSignal& signal) noexcept
{
    // While the position moves, the waves at both ends of the tick are read, and faded.
    const auto readWith = [&] (auto&& makeReader) {
        const auto from = makeReader (position.from);

        if (position.from == position.to)
            return read (span, from, input, signal);

        const auto to = makeReader (position.to);
        read (span, from, input, signal, &to);
    };

    const auto* set = choice.set;
    signal.hasSide = set != nullptr && set->isStereo();

    if (! choice.isTable())
        readWith ([&] (float at) { return ShapeReader (getBandLimitedTables(), choice.wave, shapeParamFromPosition (at), pick); });
    else if (signal.hasSide)
        readWith ([&] (float at) { return StereoTableReader (*set, at, pick); });
    else if (set != nullptr)
        readWith ([&] (float at) { return WaveTableReader (set->left(), set->numFrames, at, pick); });
    else
        signal.mid.fill (0.0f);

    lastOutput = signal.mid[(size_t) span.length - 1];
    folder.process (signal.mid.data(), span, fold, symmetry, warp);
    saturator.process (signal.mid.data(), span, drive, offset);
    reduce (signal.mid.data(), span.length);
}

template <typename Reader>
void WaveOscillator::read (
    TickSpan span, const Reader& from, const OscillatorInput& input, OscillatorSignal& signal, const Reader* to) noexcept
{
    float *const mid = signal.mid.data(), *const side = signal.side.data();
    const bool feedsBack = warp.pmDepth > 0.0f;

    if (! feedsBack)
        feedback = 0.0;

    if (to == nullptr && ! feedsBack && ! distortion.isAboveZero() && ! harmonic.isAboveZero() && input.phaseOffsets == nullptr)
    {
        if constexpr (std::is_same_v<Reader, ShapeReader>)
            from.render (input.phases, { mid, (size_t) span.length });
        else
            for (int i = 0; i < span.length; ++i)
                write (from (input.phases[i]), mid + i, side + i);

        return;
    }

    for (int i = 0; i < span.length; ++i)
    {
        const int place = span.start + i;

        const auto valueAt = [&] (double phase) {
            const auto value = from (phase);
            return to == nullptr ? value : value + ((*to) (phase) -value) * ((float) place / SynthTick::length);
        };

        double phase = phaseDistort (input.phases[i].bits * 0x1p-32, distortion.at (place))
                       + (input.phaseOffsets != nullptr ? input.phaseOffsets[i] : 0.0f);

        if (feedsBack)
        {
            const double previous = i > 0 ? mid[i - 1] : lastOutput;
            feedback = previous + (feedback - previous) * (0.75f * warp.pmDepth);
            phase = applyPhaseModulation (phase, feedback, warp);
        }

        if (harmonic.isAboveZero())
        {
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
        const float period = 99.0f * grit.rate + 1.0f;

        for (int i = 0; i < numSamples; ++i)
        {
            if (holdCount < 0.0f || ++holdCount >= period)
            {
                holdCount = std::clamp (holdCount - period, 0.0f, 1.0f);
                held = samples[i];
            }

            samples[i] = held;
        }
    }
    else
    {
        holdCount = -1.0f;
    }

    if (grit.bits < 16.0f)
        std::transform (samples, samples + numSamples, samples, [steps = std::exp2 (grit.bits - 1.0f)] (float x) {
            return reduceBits (x, steps);
        });
}

} // namespace halcyne
