// SPDX-License-Identifier: AGPL-3.0-or-later
#include "synth/engine/filters/SynthFilter.h"

namespace halcyne
{

using namespace synthMath;

namespace
{
using C = SynthFilterCoefficients;

// Wraps in double precision before narrowing, to keep the phase exact. A phase of 0.75 cycles
// becomes -0.25.
float centredPhase (double cycles) noexcept { return (float) (fractionOf (cycles + 0.5) - 0.5); }
} // namespace

size_t SynthFilter::getCombLength (double sampleRate) noexcept
{
    constexpr double lowestCutoff = 20.0;
    // One period of the lowest cutoff, with some samples to spare for interpolation: 2404 at 48
    // kHz.
    return (size_t) std::ceil (sampleRate / lowestCutoff) + 4;
}

void SynthFilter::prepare (double sampleRate, std::span<float> line) noexcept
{
    // The line is borrowed, so its memory has to outlive its use here. reset() leaves both this
    // and the high-pass share alone, as they are not part of the state.
    combLine = line;
    shifterHighPass = onePoleShare (30.0, sampleRate);
    reset();
}

void SynthFilter::copyStateFrom (const SynthFilter& other) noexcept
{
    state = other.state;

    // Copies just what has been written: everything after a wrap, otherwise the samples before the
    // position. Both lines need the same length, as the copied position refers to either.
    if (state.model == SynthFilterModel::comb)
        std::copy_n (other.combLine.begin(), state.hasCombWrapped ? combLine.size() : (size_t) state.combPosition, combLine.begin());
}

void SynthFilter::process (float* samples, TickSpan span, const SynthFilterGlide& glide, LadderBank& ladders) noexcept
{
    if (const auto model = glide.to.structure.model; model != state.model)
    {
        // The reset also puts the model back to its default, so the new one has to be set
        // afterwards.
        reset();
        state.model = model;
    }

    switch (state.model)
    {
        case SynthFilterModel::ladder:
            // This only queues the work. The samples are not filtered until the bank finishes, and
            // the state, glide and samples have to stay in place until then.
            return ladders.add (state.ladder, glide, samples);
        case SynthFilterModel::zdf:
            return processZdf (samples, span, glide);
        case SynthFilterModel::comb:
            return processComb (samples, span, glide);
        case SynthFilterModel::lpg:
            return processLpg (samples, span, glide);
        case SynthFilterModel::shift:
            return processShift (samples, span, glide);
        case SynthFilterModel::vowel:
            return processVowel (samples, span, glide);
    }
}

void SynthFilter::processZdf (float* samples, TickSpan span, const SynthFilterGlide& glide) noexcept
{
    const auto tuning = glide[&C::tuning], damping = glide[&C::damping];
    const auto type = glide.to.structure.type;
    auto filter = state.twoPole;

    for (int i = 0; i < span.length; ++i)
    {
        const auto [low, band, high] = filter.process (samples[i], { tuning.at (span.start + i), damping.at (span.start + i) });
        samples[i] = type == SynthFilterType::bandPass ? band : (type == SynthFilterType::highPass ? high : low);
    }

    state.twoPole = filter;
}

void SynthFilter::processLpg (float* samples, TickSpan span, const SynthFilterGlide& glide) noexcept
{
    const auto tuning = glide[&C::tuning], damping = glide[&C::damping];
    const float decay = glide.to.lpgDecay;
    auto filter = state.twoPole;
    float gate = state.gate;

    for (int i = 0; i < span.length; ++i)
    {
        // The gate pulls the tuning down with the level, but never below 2 % of it. A gate of 0.25
        // leaves 0.265 of the tuning, and half the level by its square root.
        const StateVariableCoefficients closing ((0.98f * gate + 0.02f) * tuning.at (span.start + i), damping.at (span.start + i));
        samples[i] = filter.process (samples[i], closing).low * std::sqrt (gate);
        // Falls to exactly zero in the end instead of shrinking for ever. From there on the output
        // is silent until the gate is opened again.
        gate = gate * decay < 1.0e-6f ? 0.0f : gate * decay;
    }

    state.twoPole = filter;
    state.gate = gate;
}

void SynthFilter::processComb (float* samples, TickSpan span, const SynthFilterGlide& glide) noexcept
{
    const auto delay = glide[&C::combDelay], feedback = glide[&C::combFeedback];
    const auto size = (int) combLine.size();
    float* const line = combLine.data();

    const auto read = [&] (int back) {
        const int index = state.combPosition - back;
        // Before the first wrap, anything behind the line's start is old memory and reads as zero.
        // After it, position 10 and 100 samples back give -90, which is 2314 in a line of 2404.
        return index >= 0 ? line[index] : (state.hasCombWrapped ? line[index + size] : 0.0f);
    };

    for (int i = 0; i < span.length; ++i)
    {
        // At least 1, because the current place is not written yet. At most two less than the
        // size, because the interpolation also reads one sample further back.
        const float back = std::clamp (delay.at (span.start + i), 1.0f, (float) (size - 2));
        const auto whole = (int) back;
        const float delayed = mix (read (whole), read (whole + 1), back - (float) whole);

        // The mean of two successive delayed samples dulls the highs on each trip round the loop
        // and adds half a sample to its delay.
        samples[i] += 0.5f * (delayed + std::exchange (state.lastDelayed, delayed)) * feedback.at (span.start + i);
        // The output goes into the line, not the input: that is what makes the echoes repeat.
        line[state.combPosition] = samples[i];

        if (++state.combPosition == size)
        {
            state.combPosition = 0;
            state.hasCombWrapped = true;
        }
    }
}

void SynthFilter::processShift (float* samples, TickSpan span, const SynthFilterGlide& glide) noexcept
{
    const auto increment = glide[&C::shiftIncrement], wet = glide[&C::shiftMix];
    auto splitter = state.splitter;
    auto lows = state.shifterLows;
    double phase = state.shifterPhase;

    for (int i = 0; i < span.length; ++i)
    {
        phase += increment.at (span.start + i);
        const auto quadrature = splitter.process (samples[i]);
        // The dry part is the splitter's own output, so that it has the same phase shifts as the
        // shifted part when the two are mixed.
        const float dry = leftOf (quadrature);
        // A quarter of a cycle on, the sine is a cosine. The difference of the two products leaves
        // one sideband and cancels the other.
        float shifted = dry * sineOfCycles (centredPhase (phase + 0.25)) - rightOf (quadrature) * sineOfCycles (centredPhase (phase));

        // Two high-passes in a row: each low follows what reaches it and is then subtracted, and
        // the second gets the first's result.
        for (auto& low : lows)
            shifted -= low += (shifted - low) * shifterHighPass;

        samples[i] = mix (dry, shifted, wet.at (span.start + i));
    }

    state.splitter = splitter;
    state.shifterLows = lows;
    state.shifterPhase = fractionOf (phase);
}

void SynthFilter::processVowel (float* samples, TickSpan span, const SynthFilterGlide& glide) noexcept
{
    // A copy, since a moving glide overwrites its formants for each sample. The smoothing and the
    // number of passes stay at the glide's end values.
    auto c = glide.to;
    const auto passes = (size_t) c.structure.passes;
    auto last = state.formantLast, beforeLast = state.formantBeforeLast;
    float input = state.vowelInput;

    for (int i = 0; i < span.length; ++i)
    {
        const float share = (float) (span.start + i) / SynthTick::length;
        input += (samples[i] - input) * c.vowelSmoothing;
        float sum = 0.0f;

        if (glide.isMoving)
            for (auto member : { &C::formantB0, &C::formantA1, &C::formantA2, &C::formantGain })
                for (size_t f = 0; f < C::numFormants; ++f)
                    (c.*member)[f] = mix ((glide.from.*member)[f], (glide.to.*member)[f], share);

        for (size_t f = 0; f < C::numFormants; ++f)
        {
            float y = input;

            // Each pass runs the same resonator again on the last one's output, with its own
            // memory, for steeper formants. The state has room for two passes.
            for (size_t pass = 0; pass < passes; ++pass)
            {
                y = c.formantB0[f] * y - c.formantA2[f] * beforeLast[pass][f] - c.formantA1[f] * last[pass][f];
                // Moves the memory on by one sample, so it has to come after the line that reads
                // both values.
                beforeLast[pass][f] = std::exchange (last[pass][f], y);
            }

            sum += c.formantGain[f] * y;
        }

        samples[i] = sum * mix (glide.from.vowelGain, glide.to.vowelGain, share);
    }

    state.formantLast = last;
    state.formantBeforeLast = beforeLast;
    state.vowelInput = input;
}

} // namespace halcyne
