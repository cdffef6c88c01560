// SPDX-License-Identifier: AGPL-3.0-or-later
#include "bench/FedEngine.h"
#include "bench/Memory.h"

#include <numeric>

using namespace halcyne::fed;

// These go to the common engine benchmarks. The measurements of tails, memory and frames are
// registered separately, at the end.
static const RegisteredCostlySettings reverbs {
    { "nightsky", { { "decay", 100.0f }, { "shimmer", 100.0f }, { "low", 9.0f }, { "high", 9.0f } }, "size" },
    { "fdnreverb", { { "decay", 100.0f }, { "shimmer", 100.0f }, { "wander", 100.0f }, { "reverse", 1.0f } }, "size" },
    { "blackhole", { { "feedback", 110.0f }, { "low", 200.0f }, { "high", 5000.0f }, { "reso", 100.0f } }, "size" },
    { "supermassive", { { "mode", 4.0f }, { "feedback", 100.0f } }, "delay" },
    { "lustre", { { "shimmer", 100.0f }, { "drift", 100.0f }, { "bloom", 100.0f }, { "freeze", 1.0f } }, "size" },
};

namespace
{
// The engines that get a decay time, a memory figure and a frame benchmark with the same settings
// for all.
constexpr std::array ids { "nightsky", "fdnreverb", "blackhole", "supermassive", "lustre" };

/** The peaks of the first and of the last ten seconds of a minute after a burst, and the mean of ten more. */
void fullFeedback (benchmark::State& state, const char* id, const Settings& settings)
{
    for (auto _ : state)
    {
        // A new engine at time 0, so the burst sounds again and no older tail is left in it.
        FedEngine fed (id, settings);
        juce::Random random (1);
        // The values lie between -0.25 and 0.75, with a mean of 0.25. From sample 12000 on the
        // input is silent, so what still sounds comes from the engine's own feedback.
        const auto burst = [&] (juce::int64 time) { return time < 12000 ? random.nextFloat() - 0.25f : 0.0f; }; // with an offset
        state.counters["first"] = fed.play (10.0, burst);
        // Plays from 10 to 50 s without a measurement. A "last" above "first" then shows a tail
        // that grows instead of fading.
        fed.play (40.0, burst);
        state.counters["last"] = fed.play (10.0, burst);

        const auto start = fed.time;
        double sum = 0.0;

        while ((double) (fed.time - start) < 10.0 * benchSampleRate)
        {
            // play() keeps only its last block in left. The request is so short that it plays just
            // one, provided that a block lasts a millisecond or more; a longer one would leave
            // blocks out of the sum.
            fed.play (0.001, burst);
            sum = std::accumulate (fed.left.begin(), fed.left.end(), sum);
        }

        // Divided by the samples really played, which whole blocks can make a little more than ten
        // seconds. A mean away from 0 shows that the offset of the burst still circulates.
        state.counters["offset"] = sum / (double) (fed.time - start);
    }
}

/** The time for 60 dB, from the slope of the tail's energy between -5 and -35 dB (Schroeder's backward integral), after
    a sweep over two thirds of an octave. */
void decayTime (benchmark::State& state, const char* id, const Settings& settings)
{
    // play() has a guard of its own; this one covers the energies. The square of a faint sample is
    // denormal long before the sample is: 1e-20 gives 1e-40.
    const juce::ScopedNoDenormals noDenormals;

    for (auto _ : state)
    {
        // Each frequency is measured at two sample rates, so that a decay that depends on the rate
        // shows as a difference between two counters.
        for (const auto& [name, frequency, sampleRate] : { std::tuple { "500Hz@44", 500.0, 44100.0 },
                                                           { "500Hz@192", 500.0, 192000.0 },
                                                           { "4kHz@44", 4000.0, 44100.0 },
                                                           { "4kHz@192", 4000.0, 192000.0 } })
        {
            FedEngine fed (id, settings);
            // Replaces the rate that the constructor prepared for. play() still converts seconds
            // with benchSampleRate, so the code below counts blocks and does its own conversion.
            fed.engine->prepare (sampleRate, benchBlockSize);
            const auto sweep = [&, f = frequency, rate = sampleRate] (juce::int64 time) {
                // The phase grows with 0.8 + 0.2 t / length, so the frequency, its derivative,
                // runs from 0.8 f to 1.2 f: 400 to 600 Hz for 500 Hz. The squared sine brings both
                // ends to 0, so no click spreads the energy to other frequencies.
                const double t = (double) time / rate, length = 0.1, pi = std::numbers::pi;
                return t < length ? (float) (0.1 * std::sin (2.0 * pi * f * t * (0.8 + 0.2 * t / length))
                                             * juce::square (std::sin (pi * t / length)))
                                  : 0.0f;
            };
            // One entry for each whole block in 15 s; with blocks of 512 samples at 44100 Hz that
            // would be 1291.
            std::vector<double> remaining ((size_t) (15.0 * sampleRate / benchBlockSize));

            for (auto& energy : remaining)
            {
                fed.play (0.001, sweep);
                energy = std::inner_product (fed.left.begin(), fed.left.end(), fed.left.begin(), 0.0);
            }

            // Sums from the back, in place, so that an entry holds the energy from its block to
            // the end: 4, 2, 1 becomes 7, 3, 1. The entries can't rise from one to the next, so
            // the first one below a limit marks the crossing.
            std::partial_sum (remaining.rbegin(), remaining.rend(), remaining.rbegin());
            const auto fallenTo = [&] (double share) {
                // Gives the end of the list if no entry is low enough. With silence both searches
                // end there, and the time is 0.
                return std::ranges::find_if (remaining, [&] (double energy) { return energy < share * remaining[0]; });
            };
            // 0.316 is -5 dB and 0.000316 is -35 dB in energy. The distance covers 30 dB and is
            // doubled for 60: 100 blocks of 512 samples at 44100 Hz would give 2.32 s.
            state.counters[name] = 2.0 * (double) (fallenTo (0.000316) - fallenTo (0.316)) * benchBlockSize / sampleRate;
        }
    }
}

/** What one prepared engine takes from the heap, in megabytes. */
void memory (benchmark::State& state, const char* id)
{
    for (auto _ : state)
    {
        const double before = allocatedMegabytes();
        FedEngine fed (id, {});
        state.counters["MB@48"] = allocatedMegabytes() - before;
        fed.engine->prepare (192000.0, benchBlockSize);
        // Also counted from before the engine existed, so this is the whole amount after the
        // second prepare(), not the increase. The buffers of FedEngine itself lie on the stack and
        // don't count.
        state.counters["MB@192"] = allocatedMegabytes() - before;
    }
}

// Takes the arguments by value, because the benchmark runs long after the lists and strings of the
// registration are gone. One iteration is enough: the results are the counters, not the time.
template <typename... Arguments>
void registerOnce (const std::string& name, Arguments... arguments)
{
    benchmark::RegisterBenchmark (("reverbs/" + name).c_str(), arguments...)->Iterations (1)->Unit (benchmark::kMillisecond);
}

// The lambda is called at once to initialise a constant, so the benchmarks are registered before
// main() runs them.
const bool registered = [] {
    for (const auto& [name, id, settings] : std::vector<std::tuple<std::string, const char*, Settings>> {
             { "nightsky", "nightsky", { { "decay", 100.0f }, { "tone", 0.0f } } },
             { "nightsky/shimmer", "nightsky", { { "decay", 100.0f }, { "shimmer", 100.0f } } },
             { "nightsky/boosted", "nightsky", { { "decay", 100.0f }, { "low", 9.0f }, { "high", 9.0f }, { "tone", 0.0f } } },
             { "fdnreverb", "fdnreverb", { { "decay", 100.0f } } },
             { "fdnreverb/shimmer", "fdnreverb", { { "decay", 90.0f }, { "shimmer", 100.0f } } },
             { "blackhole", "blackhole", { { "feedback", 110.0f }, { "gravity", 100.0f } } },
             { "blackhole/moving", "blackhole", { { "feedback", 110.0f }, { "gravity", -100.0f }, { "size", -10.0f }, { "moddepth", 100.0f }, { "modrate", 100.0f } } },
             { "lustre", "lustre", { { "decay", 100.0f }, { "damp", 0.0f }, { "shimmer", 100.0f } } },
             { "lustre/unshifted", "lustre", { { "decay", 0.0f }, { "shimmer", 100.0f }, { "shift1", 0.0f }, { "shift2", 0.0f } } },
         })
        registerOnce ("fullFeedback/" + name, fullFeedback, id, settings);

    // One benchmark for each mode from 0 to 4, with the mode as the last part of its name.
    for (int mode = 0; mode < 5; ++mode)
        registerOnce ("fullFeedback/supermassive/" + std::to_string (mode),
                      fullFeedback,
                      "supermassive",
                      Settings { { "mode", (float) mode },
                                 { "feedback", 100.0f },
                                 { "density", 100.0f },
                                 { "low", 20.0f },
                                 { "high", 20000.0f } });

    for (const char* id : ids)
    {
        registerOnce (std::string ("decayTime/") + id, decayTime, id, Settings {});
        registerOnce (std::string ("memory/") + id, memory, id);
        const Settings busiest { { "size", 100.0f }, { "density", 100.0f }, { "smear", 100.0f } };
        // The arguments 1 and 2 are the scales that busyFrame() reads from the state. The number
        // of iterations is left to the library here, since the time is the result.
        benchmark::RegisterBenchmark ((std::string ("reverbs/frame/") + id).c_str(), busyFrame, id, busiest)
            ->Arg (1)
            ->Arg (2)
            ->Unit (benchmark::kMillisecond);
    }

    return true;
}();
} // namespace
