// SPDX-License-Identifier: AGPL-3.0-or-later
#include "synth/engine/control/SynthLfo.h"

#include "plugin/parameters/TempoDivisions.h"

namespace halcyne
{

using namespace synthMath;

// Turns a phase into the value of an LFO's wave. The phase moves either by advance, which adds
// cycles, or by lockTo, which takes it from the song; both draw new values for the random waves as
// cycles pass. The output then reads the wave at that phase and smooths it.
float lfoWaveValue (SynthLfoWave wave, double phase, float held, float next) noexcept
{
    const auto p = (float) fractionOf (phase);

    switch (wave)
    {
        case SynthLfoWave::sine:
            return std::sin (twoPi * p);
        case SynthLfoWave::triangle:
            // The shift by a quarter cycle starts the triangle at 0 and rising, as the sine does:
            // it is 1 at a phase of 0.25 and -1 at 0.75.
            return 1.0f - 4.0f * std::abs ((float) fractionOf (p + 0.25) - 0.5f);
        case SynthLfoWave::saw:
            return 2.0f * p - 1.0f;
        case SynthLfoWave::ramp:
            return 1.0f - 2.0f * p;
        case SynthLfoWave::square:
            return p < 0.5f ? 1.0f : -1.0f;
        case SynthLfoWave::sampleAndHold:
            return held;
        case SynthLfoWave::random:
            return mix (held, next, p);
    }

    return 0.0f;
}

SynthLfoSettings
buildLfoSettings (const ControlValues& values, const SynthParameters::Lfo& p, double sampleRate, double beatsPerMinute) noexcept
{
    const bool sync = values.isOn (p.sync);
    const double beatSeconds = 60.0 / beatsPerMinute;
    const double periodBeats = tempoDivisionBeats (values.whole (p.division));
    const double longestFade = sync ? 4.0 * beatSeconds : 2.0;

    return { .wave = (SynthLfoWave) values.whole (p.wave),
             .phaseInc = (sync ? 1.0 / (periodBeats * beatSeconds) : values[p.rate]) / sampleRate,
             .sync = sync,
             .periodBeats = periodBeats,
             .fadeSamples = (float) (values.share (p.fade) * longestFade * sampleRate),
             .retrig = values.isOn (p.retrigger),
             .smoothSamples = values[p.smooth] > 0.01f ? (float) std::max (1.0, values[p.smooth] * 0.001 * sampleRate) : 0.0f };
}

void SynthLfo::advance (double cycles) noexcept
{
    for (phase += cycles; phase >= 1.0; phase -= 1.0)
        draw();
}

void SynthLfo::lockTo (double cycles) noexcept
{
    constexpr double mostDraws = 8.0;
    const double cycle = std::floor (cycles), passed = cycle - lastCycle.value_or (cycle);

    // The first call draws nothing, a jump back draws once, and a jump 100 cycles ahead draws 8
    // times, which bounds the work.
    for (auto draws = passed < 0.0 ? 1 : (int) std::min (passed, mostDraws); draws > 0; --draws)
        draw();

    lastCycle = cycle;
    phase = cycles - cycle;
}

float SynthLfo::output (const SynthLfoSettings& settings, int elapsed) noexcept
{
    const float wave = lfoWaveValue (settings.wave, phase, held, next);
    // After one time constant, about 37 % of the old distance from the wave is left.
    smoothed = settings.smoothSamples > 0.0f ? mix (wave, smoothed, std::exp ((float) -elapsed / settings.smoothSamples)) : wave;
    return smoothed;
}

} // namespace halcyne
