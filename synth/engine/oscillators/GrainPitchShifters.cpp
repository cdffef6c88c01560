// SPDX-License-Identifier: AGPL-3.0-or-later
#include "synth/engine/oscillators/GrainPitchShifters.h"

namespace halcyne
{

using namespace synthMath;

// Shifts each voice's stereo signal in place, by one of two methods fixed at construction. Just
// the chosen method's vector gets an entry per voice, so reset and process must branch on the
// algorithm before they index one. Each channel keeps its own state from call to call.
GrainPitchShifters::GrainPitchShifters (int algorithmToUse)
    : algorithm (algorithmToUse), delays (algorithm == 0 ? numSynthVoices : 0), vocoders (algorithm == 0 ? 0 : numSynthVoices)
{
}

void GrainPitchShifters::reset (int voice) noexcept
{
    if (algorithm == 0)
        delays[(size_t) voice] = {};
    else
        std::ranges::for_each (vocoders[(size_t) voice], &StftShifter::reset);
}

void GrainPitchShifters::process (int voice, float* left, float* right, int numSamples, float ratio) noexcept
{
    for (size_t channel = 0; float* samples : { left, right })
    {
        if (algorithm == 0)
            delays[(size_t) voice][channel].process (samples, numSamples, ratio);
        else
            for (int i = 0; i < numSamples; ++i)
                samples[i] = vocoders[(size_t) voice][channel].processSample (samples[i], ratio);

        ++channel;
    }
}

void GrainPitchShifters::DelayShifter::process (float* samples, int numSamples, float ratio) noexcept
{
    const auto tap = [this] (double way) {
        // The delay runs from 4 to 3076 samples, which fits the line's 4096; that size is a power
        // of two, so the mask wraps negative places.
        const double back = 4.0 + way * sweep;
        const auto whole = (int) back;
        const auto at = [&] (int distance) { return line[(size_t) ((position - distance) & (size - 1))]; };
        return mix (at (whole), at (whole + 1), (float) (back - whole));
    };

    for (int i = 0; i < numSamples; ++i)
    {
        line[(size_t) position] = samples[i];
        // At ratio 2 the phase falls by 1/3072, so the delay shrinks by one sample per sample and
        // the tap reads twice as fast.
        phase = fractionOf (phase + (1.0 - ratio) / sweep);

        // Each tap is silent while it jumps back.
        samples[i] = mix (tap (fractionOf (phase + 0.5)), tap (phase), juce::square (sineOfCycles (0.5f * (float) phase)));
        position = (position + 1) & (size - 1);
    }
}

} // namespace halcyne
