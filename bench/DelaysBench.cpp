// SPDX-License-Identifier: AGPL-3.0-or-later
#include "bench/FedEngine.h"

#include <complex>
#include <numbers>

using namespace halcyne::fed;

// Registers the settings that make the delay engines work hardest, and three kinds of runs of its
// own: feedback over a minute, the purity of a shifted tone, and busyFrame for each engine. The
// first two report through counters, as their results are levels and not times. All of this is
// registered while static objects are initialised, before main. In each entry here, the last
// string names the parameter that the engine benchmark moves from block to block.
static const RegisteredCostlySettings delays {
    { "delay", { { "taps", 4.0f }, { "feedback", 100.0f }, { "smear", 100.0f }, { "supcom", 100.0f }, { "sparkle", 100.0f } }, "time" },
    { "granular", { { "size", 3.0f }, { "density", 100.0f }, { "grains", 24.0f }, { "rev", 100.0f }, { "spray", 100.0f }, { "release", 1.0f }, { "supcom", 100.0f } }, "pitch" },
    { "stereoecho", { { "drive", 100.0f }, { "xfeed", 50.0f } }, "timeL" },
    { "nimbraldelay", { { "lshift", -12.0f }, { "rshift", 7.0f }, { "wow", 50.0f }, { "inloop", 1.0f } }, "cshift" },
    { "pitchshifter", { { "scale", 6.0f }, { "chords", 1.0f }, { "formant", 100.0f }, { "fftsize", 3.0f } }, "shift" },
};

namespace
{
/** The peaks of the first and of the last ten seconds of a minute after a burst. */
void fullFeedback (benchmark::State& state, const char* id, const Settings& settings)
{
    for (auto _ : state)
    {
        FedEngine fed (id, settings);
        juce::Random random (1);
        // Noise for 12000 samples, a quarter of a second at 48 kHz, then silence. What sounds
        // later comes from the feedback.
        const auto burst = [&] (juce::int64 time) { return time < 12000 ? 0.5f * random.nextFloat() - 0.25f : 0.0f; };
        state.counters["first"] = fed.play (10.0, burst);
        // Plays the 40 seconds between the two measured stretches. A last peak well above the
        // first shows a loop that grows, one far below it a loop that dies away.
        state.counters["between"] = fed.play (40.0, burst);
        state.counters["last"] = fed.play (10.0, burst);
    }
}

/** What the output of the pitch shifter holds beside a steady tone, in dB, after a second and after ten minutes. */
void steadyTone (benchmark::State& state, float semitones)
{
    for (auto _ : state)
    {
        FedEngine fed ("pitchshifter", { { "shift", semitones } });

        // Both stretches go through the same engine, so the late figure shows whether errors build
        // up with time.
        for (const auto& [name, seconds] : { std::pair { "early", 1.0 }, { "late", 600.0 } })
        {
            fed.play (seconds, [] (juce::int64 time) { return tone (time, 5000.0); });

            // The sine that fits best, by least squares, and what is left over.
            const double step = 2.0 * std::numbers::pi * 5000.0 * std::exp2 (semitones / 12.0) / benchSampleRate;
            // The phase step per sample of the tone expected at the output. For 7 semitones, 5000
            // Hz becomes about 7492 Hz, or 0.981 radians per sample.
            std::complex<double> projection, overlap;
            double residue = 0.0, energy = 0.0;

            for (int i = 0; const double sample : fed.left)
            {
                const auto turn = std::polar (1.0, -step * i++);
                // Dividing by the block size makes these sums means, which holds as long as
                // fed.left is one block long.
                projection += sample * turn / (double) benchBlockSize;
                overlap += turn * turn / (double) benchBlockSize;
            }

            // A block rarely holds whole periods, so the tone and its mirror at the negative
            // frequency aren't quite orthogonal. The overlap corrects for this; without it, a pure
            // tone would leave a residue of its own.
            const auto amplitude = 2.0 * (projection - overlap * std::conj (projection)) / (1.0 - std::norm (overlap));

            for (int i = 0; const double sample : fed.left)
            {
                residue += juce::square (sample - (amplitude * std::polar (1.0, step * i++)).real());
                energy += juce::square (sample);
            }

            // A residue of a thousandth of the energy gives -30 dB.
            state.counters[name] = 10.0 * std::log10 (residue / energy);
        }
    }
}

// The variable exists for its initialiser, which does the registering. Names are apart from ids
// because one engine occurs with several settings.
const bool registered = [] {
    for (const auto& [name, id, settings] : std::vector<std::tuple<std::string, const char*, Settings>> {
             { "delay", "delay", { { "feedback", 100.0f }, { "smear", 100.0f }, { "taps", 4.0f } } },
             { "stereoecho", "stereoecho", { { "fbackL", 100.0f }, { "fbackR", 100.0f } } },
             { "nimbraldelay", "nimbraldelay", { { "feedback", 100.0f }, { "hp", 20.0f } } },
             { "nimbraldelay/inLoop", "nimbraldelay", { { "feedback", 100.0f }, { "hp", 20.0f }, { "inloop", 1.0f } } },
             { "nimbraldelay/falling", "nimbraldelay", { { "feedback", 100.0f }, { "hp", 20.0f }, { "inloop", 1.0f }, { "cshift", -3.0f }, { "center", 2.0f } } },
             { "nimbraldelay/rising", "nimbraldelay", { { "feedback", 100.0f }, { "hp", 20.0f }, { "inloop", 1.0f }, { "cshift", 0.2f }, { "center", 2.0f } } },
         })
        benchmark::RegisterBenchmark (("delays/fullFeedback/" + name).c_str(), fullFeedback, id, settings)
            ->Iterations (1)
            ->Unit (benchmark::kMillisecond);

    // One iteration is enough: it plays more than ten minutes of sound, and a further one would
    // overwrite the counters.
    for (const int semitones : { 0, 7 })
        benchmark::RegisterBenchmark (("delays/steadyTone/" + std::to_string (semitones)).c_str(), steadyTone, (float) semitones)
            ->Iterations (1)
            ->Unit (benchmark::kMillisecond);

    for (const auto& [id, settings] : std::vector<std::pair<const char*, Settings>> {
             { "delay", { { "taps", 4.0f }, { "feedback", 90.0f } } },
             { "granular", { { "size", 3.0f }, { "density", 100.0f }, { "rev", 100.0f }, { "pitchrand", 100.0f } } },
             { "stereoecho", { { "fbackL", 100.0f }, { "fbackR", 100.0f }, { "xfeed", 50.0f } } },
             { "nimbraldelay", { { "left", 1.0f }, { "center", 2.0f }, { "right", 2.0f } } },
             { "pitchshifter", { { "shift", 7.0f }, { "scale", 1.0f } } },
         })
        benchmark::RegisterBenchmark ((std::string ("delays/frame/") + id).c_str(), busyFrame, id, settings)
            ->Arg (1)
            ->Arg (2)
            ->Unit (benchmark::kMillisecond);

    return true;
}();
} // namespace
