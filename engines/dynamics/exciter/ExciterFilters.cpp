// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/dynamics/exciter/ExciterFilters.h"

#include "dsp/Glide.h"

namespace halcyne
{

namespace
{
// Designs windowed-sinc filters and prepares the oversampler, the steep high-pass and the level
// follower. The oversampler's one low-pass is cut into phases, so that each filtering step works
// at the base rate. Preparing sets sizes and taps, which resetting keeps while it clears the
// remembered samples.
constexpr double twoPi = juce::MathConstants<double>::twoPi;

/** A windowed sinc by Kaiser's rules for its length and its window (Oppenheim and Schafer, "Discrete-Time Signal
    Processing", 7.5). Its order is a multiple of the last argument. */
std::vector<double> designLowPass (double passEdge, double stopEdge, double decibels, double beta, double sampleRate, int multiple)
{
    // At 48 kHz raised four times, the edges 20000 and 28000 Hz give about 153.8 here, which
    // rounds up to an order of 156.
    const double shortest = (decibels - 8.0) / (2.285 * twoPi * (stopEdge - passEdge) / sampleRate);
    const auto order = (size_t) (multiple * std::ceil (shortest / multiple));
    const auto design = juce::dsp::FilterDesign<double>::designFIRLowpassWindowMethod (
        0.5 * (passEdge + stopEdge), sampleRate, order, juce::dsp::WindowingFunction<double>::kaiser, beta);
    return { design->coefficients.begin(), design->coefficients.end() };
}
} // namespace

void ExciterOversampler::prepare (double sampleRate)
{
    constexpr double decibels = 100.0, beta = 0.1102 * (decibels - 8.7);
    const int factor = sampleRate < 88200.0 ? 4 : 2;
    const double passEdge = 20000.0 * std::min (sampleRate / 44100.0, 1.0);

    // What lies between the edges folds back too, but only above the audible band.
    const auto taps = designLowPass (passEdge, sampleRate - passEdge, decibels, beta, factor * sampleRate, factor);
    // Divided by their sum, the taps pass a constant unchanged.
    const double sum = std::accumulate (taps.begin(), taps.end(), 0.0);
    // Going up and coming down each delay by half the order at the raised rate. An order of 156 at
    // factor 4 makes exactly 39 samples.
    const int order = (int) taps.size() - 1, latency = order / factor;
    // Phases reach past both ends of the filter, where a tap counts as zero.
    const auto tapAt = [&] (int index) { return index >= 0 && index <= order ? taps[(size_t) index] / sum : 0.0; };

    inputs.setMaximumDelay (latency);
    phases.assign ((size_t) factor, {});

    for (int offset = 0; auto& phase : phases)
    {
        phase.shaped.setMaximumDelay (latency);

        for (int delay = 0; delay <= latency; ++delay)
        {
            // Raising puts zeros between the samples, so the taps are multiplied by the factor to
            // keep the level.
            phase.upTaps.push_back ((float) (factor * tapAt (delay * factor + offset)));
            phase.downTaps.push_back ((float) tapAt (delay * factor - offset));
        }

        ++offset;
    }
}

void ExciterOversampler::reset() noexcept
{
    inputs.reset();

    for (auto& phase : phases)
        phase.shaped.reset();
}

std::vector<double> designClarityFilter (double sampleRate)
{
    constexpr double decibels = 60.0;
    const double beta = 0.5842 * std::pow (decibels - 21.0, 0.4) + 0.07886 * (decibels - 21.0);
    auto taps = designLowPass (1200.0, 2100.0, decibels, beta, sampleRate, 2);

    // The high-pass is what the low-pass leaves.
    for (auto& tap : taps)
        tap = -tap;

    // The centre tap alone is a pure delay by half the order. An even order gives it a whole
    // sample to sit on.
    taps[taps.size() / 2] += 1.0;
    return taps;
}

void SteepHighPass::tune (double frequency, double sampleRate) noexcept
{
    // The two gains at the cutoff multiply to 0.5412 * 1.3066 = 0.707, or -3 dB.
    first.setCoefficients (BiquadCoefficients::highPass (frequency, 0.5411961, sampleRate));
    second.setCoefficients (BiquadCoefficients::highPass (frequency, 1.3065630, sampleRate));
}

void SteepHighPass::reset() noexcept
{
    first.reset();
    second.reset();
}

void SteepHighPass::process (ExciterRun& run, size_t length) noexcept
{
    first.process (run, run, length);
    second.process (run, run, length);
}

void ExciterLevelFollower::prepare (double sampleRate) noexcept
{
    constexpr double cutoff = 10.0;
    share = shareOfWay (1.0 / (twoPi * cutoff), sampleRate);
}

} // namespace halcyne
