// SPDX-License-Identifier: AGPL-3.0-or-later
#include "bench/BlockBenchmark.h"
#include "tests/support/PlayingSynth.h"

using namespace halcyne;
using Values = PlayingSynth::Values;

/** So many held notes from C2 up, all on one thread. Ids with a # stand for all three oscillators. */
static void synthVoices (benchmark::State& state, const Values& values)
{
    PlayingSynth synth;

    // Parameters are set by index here, so the counter has to follow the order of the descriptors.
    // Starting from the defaults makes the patches differ only in what is set below.
    for (int i = 0; const auto& descriptor : synth->getParameterDescriptors())
        synth->setParameter (i++, descriptor.defaultValue);

    // Has to follow the defaults, which would overwrite it.
    synth.set ({ { "voice_cap", 9 } });

    for (int osc = 0; osc < numSynthOscillators; ++osc)
    {
        synth.loadTone (osc);

        // Ids count oscillators from 1, so "osc#_wave" becomes osc1_wave, osc2_wave and osc3_wave
        // in turn. An id without a # is simply set to the same value each time round.
        for (const auto& [id, value] : values)
            synth.set ({ { id.replace ("#", juce::String (osc + 1)), value } });
    }

    // 32 notes reach from 48 to 79. With the argument 0 nothing is played, which gives the cost of
    // a silent synth.
    for (int i = 0; i < state.range (0); ++i)
        synth->noteOn (48 + i, 1.0f, 1, 0);

    std::array<float, PlayingSynth::longestRun> left, right;
    // Plays the beginning of the notes before the timing starts, so that the blocks measured are
    // those of held notes.
    synth.play (9600);

    benchmarkBlock (state,
                    [&] {
                        // A block is split into runs that fit the two arrays. The last run is a
                        // full one too, so a block that is no multiple of it would be rounded up.
                        for (int done = 0; done < benchBlockSize; done += (int) left.size())
                            synth.run (left.data(), right.data(), (int) left.size());
                    });
}

// clang-format off
BENCHMARK_CAPTURE (synthVoices, defaultPatch, Values {})->Arg (0)->Arg (1)->Arg (16)->Arg (32);
BENCHMARK_CAPTURE (synthVoices, stereoSweep, Values { { "osc1_wave", 1 }, { "mix_osc1_pan", 30 }, { "mix_osc2_pan", -30 }, { "f1_env_amount", -50 }, { "analog", 30 } })->Arg (16)->Arg (32);
BENCHMARK_CAPTURE (synthVoices, frequencyModulation, Values { { "fm_amount", 30 } })->Arg (16)->Arg (32);
BENCHMARK_CAPTURE (synthVoices, granular, Values { { "osc1_mode", 1 }, { "mix_osc2_level", 0 } })->Arg (16)->Arg (32);
BENCHMARK_CAPTURE (synthVoices, partials, Values { { "osc1_mode", 2 }, { "mix_osc2_level", 0 }, { "osc1_proc_tilt", 12 } })->Arg (16)->Arg (32);
BENCHMARK_CAPTURE (synthVoices, modal, Values { { "osc1_mode", 3 }, { "mix_osc2_level", 0 } })->Arg (16)->Arg (32);
// The ids with a # set the three oscillators alike, while mix_overload and filter_order have none
// and apply as they stand.
BENCHMARK_CAPTURE (synthVoices, everyWarp, Values { { "mix_osc#_level", 50 }, { "mix_osc#_pan", 30 }, { "osc#_wave", 6 }, { "osc#_pos", 30 }, { "osc#_pd", 30 }, { "osc#_harm", 30 },
                                                    { "osc#_pmdepth", 30 }, { "osc#_fold", 30 }, { "osc#_grit_drive", 30 }, { "mix_overload", 30 }, { "filter_order", 0 } })->Arg (16)->Arg (32);
BENCHMARK_CAPTURE (synthVoices, mostGrains, Values { { "mix_osc#_level", 50 }, { "osc#_mode", 1 }, { "osc#_grain_count", 100 } })->Arg (16)->Arg (32);
// clang-format on

/** What a new layer or a restored patch waits for. */
static void synthConstruction (benchmark::State& state)
{
    // Built outside the timing. It lends the services of its processor to the synths made in the
    // loop and must outlive them.
    PlayingSynth first;

    // The synth is a temporary, so the time covers construction, prepare() and destruction.
    for (auto _ : state)
        SynthSource (first.processor.getSourceServices()).prepare (benchSampleRate, PlayingSynth::longestRun);
}
BENCHMARK (synthConstruction)->Unit (benchmark::kMillisecond);
