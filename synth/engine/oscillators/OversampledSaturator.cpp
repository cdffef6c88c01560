// SPDX-License-Identifier: AGPL-3.0-or-later
#include "synth/engine/oscillators/OversampledSaturator.h"

#include "dsp/Avx2.h"
#include "dsp/SoftClip.h"
#include "synth/engine/oscillators/WarpStages.h"

#include <numeric>

namespace halcyne
{

namespace
{
/** A sinc that ends at half the outer rate, under a Blackman window. */
std::array<float, 33> designLowPass() noexcept
{
    constexpr double pi = juce::MathConstants<double>::pi;
    std::array<double, 33> h;

    // The middle tap would be 0 / 0, so it gets the limit 0.25 by hand. The window is 0 at both
    // ends (0.42 - 0.5 + 0.08) and 1 at the middle.
    for (int i = 0; i < (int) h.size(); ++i)
        h[(size_t) i] = (i == 16 ? 0.25 : std::sin ((i - 16) * pi / 4.0) / ((i - 16) * pi))
                        * (0.42 - 0.5 * std::cos (pi * i / 16.0) + 0.08 * std::cos (pi * i / 8.0));

    std::array<float, 33> taps;
    // Dividing by the sum gives the filter a gain of 1 for a constant signal.
    const double sum = std::accumulate (h.begin(), h.end(), 0.0);
    std::ranges::transform (h, taps.begin(), [sum] (double tap) { return (float) (tap / sum); });
    return taps;
}

/** The rest is what silence gives: it would thump. */
HALCYNE_ALSO_FOR_AVX2 void saturate (float* samples, TickSpan span, TickRamp gain, TickRamp offset, TickRamp rest) noexcept
{
    for (int i = 0, place = span.start; i < span.length; ++i, ++place)
        samples[i] = fastTanh (gain.at (place) * samples[i] + offset.at (place)) - rest.at (place);
}
} // namespace

void OversampledSaturator::prepare (double sampleRate)
{
    static_assert (SynthTick::length <= Oversampler::longestRun);
    static const auto taps = designLowPass();
    oversampler.prepare (taps, 4);
    // The pole of a high-pass at 20 Hz: at 48000 Hz it is about 0.9974.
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
    // The end of the ramp decides, so an amount on its way to 0 already fades out during its last
    // tick.
    const bool isOn = amount.to > lowestAmount;

    // Old filter contents would be heard as a burst. A fade-out that turns back before it reaches
    // off keeps them, since the filters have run all along.
    if (isOn && (isStarting || fade == off))
        clear();

    // A new note has nothing to fade from: it begins wholly shaped or wholly dry.
    if (std::exchange (isStarting, false))
        fade = isOn ? fadeLength : off;

    if (! isOn && fade == off)
        return;

    const TickRamp gain { saturationGain (amount.from), saturationGain (amount.to) };
    const TickRamp rest { fastTanh (offset.from), fastTanh (offset.to) };
    TickSamples shaped;
    std::copy_n (samples, span.length, shaped.begin());

    oversampler.process ({ shaped.data(), (size_t) span.length },
                         [&] (std::span<float> phase) { saturate (phase.data(), span, gain, offset, rest); });
    // An offset curve adds a constant that depends on the signal, which subtracting the rest can't
    // remove.
    blockOffset (shaped.data(), span.length);
    // The makeup brings an input of 1 back to about 1 when there is no offset.
    fadeTo (shaped.data(), samples, span, { 1.0f / fastTanh (gain.from), 1.0f / fastTanh (gain.to) }, isOn ? 1 : -1);
}

void OversampledSaturator::blockOffset (float* samples, int numSamples) noexcept
{
    const float pole = blockerPole;
    float input = blockerInput, output = blockerOutput;

    for (int i = 0; i < numSamples; ++i)
    {
        // Each output is the change of the input plus the decayed last output, so a constant input
        // dies away.
        const float change = samples[i] - std::exchange (input, samples[i]);
        samples[i] = output = change + pole * output;
    }

    blockerInput = input;
    blockerOutput = output;
}

void OversampledSaturator::fadeTo (const float* shaped, float* samples, TickSpan span, TickRamp makeup, int direction) noexcept
{
    for (int i = 0; i < span.length; ++i)
    {
        // From off, the count passes -15 to 0 in the first 16 samples, which stay dry, and reaches
        // 128 after 144. On the way out the filters likewise run 16 samples longer than they are
        // heard.
        const int heard = std::min (std::max (fade + direction * (i + 1), 0), fadeLength);
        samples[i] = synthMath::mix (samples[i], shaped[i] * makeup.at (span.start + i), (float) heard / fadeLength);
    }

    fade = std::clamp (fade + direction * span.length, off, fadeLength);
}

} // namespace halcyne
