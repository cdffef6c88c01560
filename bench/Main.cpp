// SPDX-License-Identifier: AGPL-3.0-or-later
#include "bench/CostTable.h"
#include "bench/EngineBench.h"
#include "plugin/Framework.h"

#include <benchmark/benchmark.h>

// Prints the cost table if "--table" is the only argument; otherwise parses the library's flags,
// stops with 1 at an unknown one, then registers the engines' benchmarks and runs them with those
// registered statically.
int main (int argc, char* argv[])
{
    const juce::ScopedJuceInitialiser_GUI framework;

    if (argc == 2 && std::string_view (argv[1]) == "--table")
    {
        printCostTable();
        return 0;
    }

    benchmark::Initialize (&argc, argv);

    if (benchmark::ReportUnrecognizedArguments (argc, argv))
        return 1;

    registerEngineBenchmarks();
    benchmark::RunSpecifiedBenchmarks();
    benchmark::Shutdown();
    return 0;
}
