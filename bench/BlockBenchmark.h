// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <benchmark/benchmark.h>

#include <chrono>

constexpr double benchSampleRate = 48000.0;
constexpr int benchBlockSize = 512;

/** Measures a function that processes one block, and reports which share of the
    block's duration it takes. Used inside a benchmark:

        static void phaser (benchmark::State& state)
        {
            ...
            benchmarkBlock (state, [&] { engine.process (context); });
        }
        BENCHMARK (phaser);
*/
template <typename Process>
void benchmarkBlock (benchmark::State& state, Process&& process)
{
    const auto start = std::chrono::steady_clock::now();

    for (auto _ : state)
        process();

    const std::chrono::duration<double> elapsed = std::chrono::steady_clock::now() - start;
    const auto processed = static_cast<double> (state.iterations()) * benchBlockSize / benchSampleRate;
    state.counters["%realtime"] = 100.0 * elapsed.count() / processed;
}
