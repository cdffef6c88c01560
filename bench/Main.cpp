// SPDX-License-Identifier: AGPL-3.0-or-later
#include "bench/EngineBench.h"
#include "plugin/Framework.h"

#include <benchmark/benchmark.h>

int main (int argc, char* argv[])
{
    benchmark::Initialize (&argc, argv);

    if (benchmark::ReportUnrecognizedArguments (argc, argv))
        return 1;

    const juce::ScopedJuceInitialiser_GUI framework;
    registerEngineBenchmarks();
    benchmark::RunSpecifiedBenchmarks();
    benchmark::Shutdown();
    return 0;
}
