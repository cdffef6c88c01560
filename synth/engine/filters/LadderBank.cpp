// SPDX-License-Identifier: AGPL-3.0-or-later
#include "synth/engine/filters/LadderBank.h"

#include "dsp/Avx2.h"
#include "dsp/StereoSample.h"

namespace halcyne
{

namespace
{
using Four = juce::dsp::SIMDRegister<float>;

/** Of all four lanes, where divided() promises only a stereo sample's two. */
forcedinline Four quotient (Four dividend, Four divisor) noexcept
{
#if JUCE_USE_SSE_INTRINSICS
    return divided (dividend, divisor);
#else
    for (size_t i = 0; i < Four::size(); ++i)
        dividend.set (i, dividend.get (i) / divisor.get (i));

    return dividend;
#endif
}

#if HALCYNE_MAY_HAVE_AVX2
/** As much of the framework's register as a ladder needs, twice as wide. */
struct Eight
{
    using Vector = float __attribute__ ((vector_size (32)));

    Eight() = default;
    forcedinline Eight (const Vector& vector) noexcept : value (vector) {}
    forcedinline Eight (float x) noexcept : value { x, x, x, x, x, x, x, x } {}

    static constexpr size_t size() noexcept { return 8; }
    static forcedinline Eight fromRawArray (const float* aligned) noexcept { return *reinterpret_cast<const Vector*> (aligned); }
    static forcedinline Eight min (const Eight& a, const Eight& b) noexcept { return a.value < b.value ? a.value : b.value; }
    static forcedinline Eight max (const Eight& a, const Eight& b) noexcept { return a.value > b.value ? a.value : b.value; }
    static forcedinline Eight abs (const Eight& a) noexcept { return max (a, -a.value); }

    forcedinline Eight operator+ (const Eight& other) const noexcept { return value + other.value; }
    forcedinline Eight operator- (const Eight& other) const noexcept { return value - other.value; }
    forcedinline Eight operator* (const Eight& other) const noexcept { return value * other.value; }
    friend forcedinline Eight quotient (const Eight& a, const Eight& b) noexcept { return a.value / b.value; }

    Vector value;
};
#endif

/** Some registers that go through every step together, so that the processor always has work that need not wait. */
template <typename Register, size_t size>
struct Lanes
{
    template <typename Function>
    static forcedinline Lanes make (Function&& function) noexcept
    {
        return make (function, std::make_index_sequence<size>());
    }

    template <typename Function, size_t... indices>
    static forcedinline Lanes make (Function& function, std::index_sequence<indices...>) noexcept
    {
        return { function (indices)... };
    }

    static forcedinline Lanes load (const float* aligned) noexcept
    {
        return make ([=] (size_t i) { return Register::fromRawArray (aligned + i * Register::size()); });
    }

    forcedinline void store (float* aligned) const noexcept { std::memcpy (aligned, r, sizeof (r)); }

    forcedinline Lanes operator+ (const Lanes& other) const noexcept
    {
        return make ([&] (size_t i) { return r[i] + other.r[i]; });
    }
    forcedinline Lanes operator- (const Lanes& other) const noexcept
    {
        return make ([&] (size_t i) { return r[i] - other.r[i]; });
    }
    forcedinline Lanes operator* (const Lanes& other) const noexcept
    {
        return make ([&] (size_t i) { return r[i] * other.r[i]; });
    }
    forcedinline Lanes operator* (float factor) const noexcept
    {
        return make ([&] (size_t i) { return r[i] * factor; });
    }

    forcedinline Lanes raisedTo (const Lanes& other) const noexcept
    {
        return make ([&] (size_t i) { return Register::max (r[i], Register::abs (other.r[i])); });
    }

    /** By Lambert's continued fraction: within 0.002, and far closer below 2. */
    static forcedinline Register tanhOf (const Register& input) noexcept
    {
        constexpr float flatFrom = 3.64f;
        const auto x = Register::min (Register::max (input, -flatFrom), flatFrom), x2 = x * x;
        return quotient (x * ((x2 + 105.0f) * x2 + 945.0f), (x2 * 15.0f + 420.0f) * x2 + 945.0f);
    }

    forcedinline Lanes tanh() const noexcept
    {
        return make ([&] (size_t i) { return tanhOf (r[i]); });
    }

    Register r[size];
};
} // namespace

template <typename Register, size_t numRegisters>
forcedinline void LadderBank::run() noexcept
{
    using L = Lanes<Register, numRegisters>;
    using C = SynthFilterCoefficients;
    constexpr size_t width = numRegisters * Register::size();
    const auto numSamples = (size_t) span.length;

    // Lanes without a job repeat the first one, and are thrown away.
    const auto jobAt = [this] (size_t lane) -> const Job& { return jobs[lane < count ? lane : 0]; };

    const auto gather = [&] (auto&& read) {
        alignas (Register) float values[width];

        for (size_t lane = 0; lane < width; ++lane)
            values[lane] = read (jobAt (lane));

        return L::load (values);
    };

    struct Line
    {
        L from, step;
    };

    const auto line = [&] (float C::*member) {
        const auto from = gather ([=] (const Job& job) { return job.glide->from.*member; });
        return Line { from, (gather ([=] (const Job& job) { return job.glide->to.*member; }) - from) * (1.0f / SynthTick::length) };
    };

    const Line gain = line (&C::inputGain), tuning = line (&C::stageCoefficient), resonance = line (&C::feedback),
               makeup = line (&C::driveMakeup);
    const L bias = gather ([] (const Job&job) { return job.glide->to.bias; }), shapedBias = bias.tanh();
    std::array<L, 5> taps;
    std::array<L, LadderState::numValues> state;
    alignas (Register) float samples[SynthTick::length][width];

    for (size_t i = 0; i < taps.size(); ++i)
        taps[i] = gather ([=] (const Job& job) { return job.glide->to.tapWeights[i]; });

    for (size_t i = 0; i < state.size(); ++i)
        state[i] = gather ([=] (const Job& job) { return job.state->values[i]; });

    for (size_t lane = 0; lane < width; ++lane)
        for (size_t i = 0; i < numSamples; ++i)
            samples[i][lane] = jobAt (lane).samples[i];

    auto [s1, s2, s3, s4, t1, t2, t3, lastS4, lastInput, blockerInput, blockerOutput, peak] = state;

    // The stages are kept at twice their value, which is what every tanh wants.
    for (size_t i = 0; i < numSamples; ++i)
    {
        const auto place = (float) ((size_t) span.start + i);
        const L x = L::load (samples[i]) * (gain.from + gain.step * place);
        const L c = tuning.from + tuning.step * place, k = (resonance.from + resonance.step * place) * 0.5f;
        L doubledInput = x + lastInput;

        for (int half = 0; half < 2; ++half)
        {
            const L u = doubledInput - k * (s4 + lastS4);
            peak = peak.raisedTo (u);
            lastS4 = s4;
            s1 = s1 + c * ((u + bias).tanh() - (shapedBias + t1));
            t1 = s1.tanh();
            s2 = s2 + c * (t1 - t2);
            t2 = s2.tanh();
            s3 = s3 + c * (t2 - t3);
            t3 = s3.tanh();
            s4 = s4 + c * (t3 - s4.tanh());
            doubledInput = x + x;
        }

        const L y = (x * taps[0] + (s1 * taps[1] + s2 * taps[2] + s3 * taps[3] + s4 * taps[4]) * 0.5f)
                    * (makeup.from + makeup.step * place);
        blockerOutput = y - blockerInput + blockerOutput * blockerPole;
        blockerInput = y;
        lastInput = x;
        blockerOutput.store (samples[i]);
    }

    state = { s1, s2, s3, s4, t1, t2, t3, lastS4, lastInput, blockerInput, blockerOutput, peak };
    alignas (Register) float values[LadderState::numValues][width];
    std::memcpy (values, state.data(), sizeof (values));

    for (size_t lane = 0; lane < count; ++lane)
    {
        for (size_t i = 0; i < numSamples; ++i)
            jobs[lane].samples[i] = samples[i][lane];

        for (size_t i = 0; i < state.size(); ++i)
            jobs[lane].state->values[i] = values[i][lane];
    }
}

#if HALCYNE_MAY_HAVE_AVX2
__attribute__ ((target ("avx2"))) void LadderBank::runInEights() noexcept
{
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

    if (count > 16)
        run<Four, 8>();
    else if (count > 8)
        run<Four, 4>();
    else if (count > 4)
        run<Four, 2>();
    else if (count > 0)
        run<Four, 1>();

    count = 0;
}

} // namespace halcyne
