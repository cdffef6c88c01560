// SPDX-License-Identifier: AGPL-3.0-or-later
#include "synth/engine/filters/LadderBank.h"

#include "synth/engine/filters/SideBySide.h"

namespace halcyne
{

using namespace simd;

namespace
{
/** By Lambert's continued fraction: within 0.002, and far closer below 2. */
template <typename Register>
forcedinline Register tanhOf (const Register& input) noexcept
{
    // Past this point the fraction would climb over 1 and go on growing like x / 15. At 3.64 it
    // gives about 0.99997, so clamping there leaves hardly a step and keeps the result within 1.
    constexpr float flatFrom = 3.64f;
    const auto x = Register::min (Register::max (input, -flatFrom), flatFrom), x2 = x * x;
    return quotient (x * ((x2 + 105.0f) * x2 + 945.0f), (x2 * 15.0f + 420.0f) * x2 + 945.0f);
}

template <typename Register, size_t size>
forcedinline Lanes<Register, size> tanhOf (const Lanes<Register, size>& x) noexcept
{
    return x.make ([&] (size_t i) { return tanhOf (x.r[i]); });
}

template <typename Register, size_t size>
forcedinline Lanes<Register, size> raisePeak (const Lanes<Register, size>& peak, const Lanes<Register, size>& x) noexcept
{
    return x.make ([&] (size_t i) { return Register::max (peak.r[i], Register::abs (x.r[i])); });
}

/** One ladder in each lane, for the length of a span. */
template <typename L>
class Ladders
{
public:
    // Everything is gathered once for the whole span. Bias and tap weights come from the glide's
    // end alone, so they step from one tick to the next, while the four lines move with each
    // sample.
    template <typename Jobs>
    forcedinline Ladders (const Jobs& jobs, float pole) noexcept
        : gain (jobs, &C::inputGain),
          tuning (jobs, &C::stageCoefficient),
          resonance (jobs, &C::feedback),
          makeup (jobs, &C::driveMakeup),
          bias (jobs.gather ([] (auto& job) { return job.glide->to.bias; })),
          shapedBias (tanhOf (bias)),
          blockerPole (pole)
    {
        for (size_t i = 0; i < taps.size(); ++i)
            taps[i] = jobs.gather ([=] (auto& job) { return job.glide->to.tapWeights[i]; });

        for (size_t i = 0; i < state.size(); ++i)
            state[i] = jobs.gather ([=] (auto& job) { return job.state->values[i]; });
    }

    /** The place is the sample's in its tick. */
    forcedinline L process (const L& input, float place) noexcept
    {
        // The feedback is halved because step() multiplies it by the sum of two fourth-stage
        // values, not by their mean.
        const L x = input * gain.at (place), c = tuning.at (place), k = resonance.at (place) * 0.5f;
        // Two half steps per sample. The first gets the sum of the last input and this one, which
        // is twice their midpoint: after 0.2, an input of 0.4 gives 0.6, and the second step then
        // gets 0.8.
        step (x + std::exchange (state[S::lastInput], x), c, k);
        const L start = step (x + x, c, k); // where high-pass poles begin, too, or the feedback would bring back the basses

        const L stages = state[S::stage1] * taps[1] + state[S::stage2] * taps[2] + state[S::stage3] * taps[3] + state[S::stage4] * taps[4];
        // The half undoes the doubling of the stages and of the start.
        const L y = (start * taps[0] + stages) * 0.5f * makeup.at (place);
        // Blocks DC: the change in y plus the decaying last output. The old output is read before
        // the assignment replaces it.
        return state[S::blockerOutput] = y - std::exchange (state[S::blockerInput], y) + state[S::blockerOutput] * blockerPole;
    }

    template <typename Jobs>
    forcedinline void save (const Jobs& jobs) const noexcept
    {
        for (size_t i = 0; i < state.size(); ++i)
            jobs.scatter (state[i], [=] (auto& job) -> float& { return job.state->values[i]; });
    }

private:
    using C = SynthFilterCoefficients;
    using S = LadderState;

    /** A coefficient on its way across the tick. */
    struct Line
    {
        template <typename Jobs>
        forcedinline Line (const Jobs& jobs, float C::*member) noexcept
            : from (jobs.gather ([=] (auto& job) { return job.glide->from.*member; })),
              slope ((jobs.gather ([=] (auto& job) { return job.glide->to.*member; }) - from) * (1.0f / SynthTick::length))
        {
        }

        forcedinline L at (float place) const noexcept { return from + slope * place; }

        // The slope is computed from the start value, so that has to be declared first. The end
        // value would be reached at a place of one whole tick, one sample after the last.
        L from, slope;
    };

    /** Half a sample on. Returns what the first stage gets: the input less the feedback. That and the stages are kept at
        twice their value, which is what every tanh wants. */
    forcedinline L step (const L& doubledInput, const L& c, const L& k) noexcept
    {
        // The names bind by position, so their order has to match LadderState::Value.
        auto& [s1, s2, s3, s4, t1, t2, t3, lastS4, lastInput, blockerInput, blockerOutput, peak] = state;
        const L u = doubledInput - k * (s4 + lastS4);
        // Taken after the feedback but before bias and tanh, so it shows how hard the first stage
        // is driven.
        peak = raisePeak (peak, u);
        lastS4 = s4;
        // Subtracting the shaped bias keeps silence at zero: with no input and empty stages both
        // sides are the tanh of the bias. Here t1 is still from the last half step.
        s1 = s1 + c * (tanhOf (u + bias) - (shapedBias + t1));
        t1 = tanhOf (s1);
        // The first stage's new tanh goes in, the second's old one comes out. Moving the updates
        // of t1 to t3 would add delay to the loop and change its tuning.
        s2 = s2 + c * (t1 - t2);
        t2 = tanhOf (s2);
        s3 = s3 + c * (t2 - t3);
        t3 = tanhOf (s3);
        s4 = s4 + c * (t3 - tanhOf (s4));
        return u;
    }

    const Line gain, tuning, resonance, makeup;
    // The shaped bias is initialised from the bias, so this order of declaration matters.
    const L bias, shapedBias;
    const float blockerPole;
    std::array<L, 5> taps;
    std::array<L, S::numValues> state;
};
} // namespace

template <typename Register, size_t numRegisters>
forcedinline void LadderBank::run() noexcept
{
    using L = Lanes<Register, numRegisters>;
    SideBySide<L, Job> signals ({ jobs.data(), count }, span.length);
    Ladders<L> ladders (signals, blockerPole);

    // The place counts from the start of the tick, not of the span, so that a glide runs on when a
    // tick is rendered in several spans.
    for (int i = 0; i < span.length; ++i)
        signals.set (i, ladders.process (signals.get (i), (float) (span.start + i)));

    ladders.save (signals);
    signals.writeBack();
}

#if HALCYNE_MAY_HAVE_AVX2
__attribute__ ((target ("avx2"))) void LadderBank::runInEights() noexcept
{
    // Up to 32 jobs need four registers of eight, and 9 to 16 need two. finish() comes here only
    // with more than eight.
    count > 16 ? run<Eight, 4>() : run<Eight, 2>();
}
#endif

void LadderBank::finish() noexcept
{
#if HALCYNE_MAY_HAVE_AVX2
    if (count > 8 && __builtin_cpu_supports ("avx2"))
    {
        runInEights();
        count = 0;
    }
#endif

    // Takes the smallest width that holds all jobs: ten jobs run in four registers, and the six
    // lanes left over repeat the first job without being written back.
    if (count > 16)
        run<Four, 8>();
    else if (count > 8)
        run<Four, 4>();
    else if (count > 4)
        run<Four, 2>();
    else if (count > 0)
        run<Four, 1>();

    // add() uses the count as its next index, so the bank has to be empty again before more jobs
    // come.
    count = 0;
}

} // namespace halcyne
