// SPDX-License-Identifier: AGPL-3.0-or-later
#include "synth/engine/oscillators/OversampledSaturator.h"

#include "dsp/SoftClip.h"
#include "synth/engine/oscillators/WarpStages.h"

#include <numeric>

namespace halcyne
{

void OversampledSaturator::prepare (double sampleRate)
{
    // A sinc that ends at half the outer rate, under a Blackman window.
    static const auto taps = [] {
        constexpr double pi = juce::MathConstants<double>::pi;
        std::array<double, 33> h;

        for (int i = 0; i < (int) h.size(); ++i)
            h[(size_t) i] = (i == 16 ? 0.25 : std::sin ((i - 16) * pi / 4.0) / ((i - 16) * pi))
                            * (0.42 - 0.5 * std::cos (pi * i / 16.0) + 0.08 * std::cos (pi * i / 8.0));

        std::ranges::transform (h, h.begin(), [sum = std::accumulate (h.begin(), h.end(), 0.0)] (double tap) { return tap / sum; });
        return h;
    }();

    oversampler.prepare (taps, 4);
    blockerPole = std::exp (-synthMath::twoPi * 20.0f / (float) sampleRate);
    reset();
}

void OversampledSaturator::clear() noexcept
{
    oversampler.reset();
    blockerInput = blockerOutput = 0.0f;
}

void OversampledSaturator::process (float* samples, TickSpan span, const TickRamp& amount, const TickRamp& offset) noexcept
{
    const bool isOn = amount.to > lowestAmount;

    if (isOn && (isStarting || fade == off))
        clear();

    if (std::exchange (isStarting, false))
        fade = isOn ? fadeLength : off;

    if (! isOn && fade == off)
        return;

    const TickRamp gain { saturationGain (amount.from), saturationGain (amount.to) };
    const TickRamp makeup { 1.0f / fastTanh (gain.from), 1.0f / fastTanh (gain.to) };
    const TickRamp rest { fastTanh (offset.from), fastTanh (offset.to) }; // what silence gives: it would thump

    for (int i = 0; i < span.length; ++i)
    {
        const int place = span.start + i;
        const float k = gain.at (place), c = offset.at (place), silence = rest.at (place);
        const float shaped = oversampler.process (samples[i], [=] (float x) { return fastTanh (k * x + c) - silence; });

        blockerOutput = shaped - std::exchange (blockerInput, shaped) + blockerPole * blockerOutput;
        fade = std::clamp (fade + (isOn ? 1 : -1), off, fadeLength);
        samples[i] = synthMath::mix (samples[i], blockerOutput * makeup.at (place), (float) std::max (fade, 0) / fadeLength);
    }
}

} // namespace halcyne
