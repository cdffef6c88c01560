// SPDX-License-Identifier: AGPL-3.0-or-later
#include "dsp/Biquad.h"
#include "dsp/LevelFollower.h"
#include "dsp/Oversampler.h"
#include "dsp/ShelvingFilter.h"
#include "dsp/StateVariableFilter.h"
#include "tests/support/TestSignals.h"

#include <gtest/gtest.h>

using namespace halcyne;

namespace
{
// Measures filters by what they do to test signals, and compares the result with expected gains,
// another filter's response or time constants. Gains come from impulse responses: gainOf() sends
// an impulse through a callable and reads the magnitude at one frequency. The oversampler is run
// over sines in uneven pieces instead, unshaped to show a pure delay and cubed to show aliasing.
// Filters keep state, so each measurement starts from a new or a reset one.
constexpr double rate = 48000.0;

template <typename Filter>
signals::Signal filtered (signals::Signal signal, Filter&& filter)
{
    for (auto& sample : std::span (signal.getWritePointer (0), (size_t) signal.getNumSamples()))
        sample = filter (sample);

    return signal;
}

// The response has to die away within 8192 samples, as whatever comes later is not measured.
template <typename Filter>
double gainOf (Filter&& filter, double frequency)
{
    return signals::magnitudeAt (filtered (signals::impulse (8192), filter), frequency, rate);
}

// The cut-off is the Nyquist frequency of the outer rate, seen from the raised one: 24 kHz at 192
// kHz for a factor of 4. An order of 32 makes 33 taps.
std::vector<float> lowPassTaps (size_t order, int factor)
{
    const auto design = juce::dsp::FilterDesign<double>::designFIRLowpassWindowMethod (
        0.5 * rate, factor * rate, order, juce::dsp::WindowingFunction<double>::blackman);
    return { design->coefficients.begin(), design->coefficients.end() };
}

/** The left channel, in runs of every length. */
template <typename Shaper>
signals::Signal oversampled (Oversampler& oversampler, signals::Signal signal, Shaper shape)
{
    std::span rest (signal.getWritePointer (0), (size_t) signal.getNumSamples());

    // The lengths go longestRun, 1, 2, 3 and so on up to longestRun again. The last run takes what
    // is left.
    for (size_t length = Oversampler::longestRun; ! rest.empty(); length = length % Oversampler::longestRun + 1)
    {
        const auto run = rest.first (std::min (length, rest.size()));
        oversampler.process (run, [&] (std::span<float> phase) { std::ranges::transform (phase, phase.begin(), shape); });
        rest = rest.subspan (run.size());
    }

    return signal;
}
} // namespace

TEST (StateVariableFilter, hasTheResponsesOfTheBiquadsInEachChannel)
{
    constexpr float q = 3.0f;
    const auto tuning = StateVariableCoefficients::tuned (1000.0f, q, (float) rate);
    using Filter = StateVariableFilter<StereoSample>;

    // The band output is expected to be q times as loud as the biquad's band pass, here three
    // times.
    for (const auto& [output, twin, scale] : { std::tuple { &Filter::Outputs::low, BiquadCoefficients::lowPass (1000.0, q, rate), 1.0f },
                                               { &Filter::Outputs::band, BiquadCoefficients::bandPass (1000.0, q, rate), q },
                                               { &Filter::Outputs::high, BiquadCoefficients::highPass (1000.0, q, rate), 1.0f } })
        for (const double frequency : { 100.0, 1000.0, 9000.0 })
        {
            // The left channel is held at 1 throughout, so a leak into the right one would spoil
            // the measured gain.
            auto right = [&, output = output, filter = Filter()] (float x) mutable {
                return rightOf (filter.process (makeStereo (1.0f, x), tuning).*output);
            };
            EXPECT_NEAR (gainOf (right, frequency), scale * std::abs (twin.responseAt (frequency, rate)), 1.0e-3) << frequency;
        }
}

TEST (Biquad, hasTheGainsThatItsMakersPromise)
{
    using Made = BiquadCoefficients;
    constexpr double q = Made::butterworthQ;

    // At its corner a Butterworth low pass has a gain of 0.707, or -3.01 dB, and a shelf half its
    // decibels. A second-order high pass loses 40 dB at a tenth of its corner. The last corner
    // lies above the Nyquist limit of 24 kHz and still has to leave 1 kHz untouched.
    for (const auto& [made, frequency, decibels] : { std::tuple { Made::lowPass (500.0, q, rate), 500.0, -3.01 },
                                                     { Made::highPass (500.0, q, rate), 50.0, -40.0 },
                                                     { Made::peak (80.0, 1.2, 12.0, rate), 80.0, 12.0 },
                                                     { Made::lowShelf (1000.0, q, -9.0, rate), 20.0, -9.0 },
                                                     { Made::highShelf (1000.0, q, 6.0, rate), 1000.0, 3.0 },
                                                     { Made::lowPass (90000.0, q, rate), 1000.0, 0.0 } })
    {
        Biquad<PreciseStereoSample> filter;
        filter.setCoefficients (made);
        const auto right = [&] (float x) { return (float) rightOf (filter.process (makePreciseStereo (1.0, x))); };
        EXPECT_NEAR (juce::Decibels::gainToDecibels (gainOf (right, frequency)), decibels, 0.05) << frequency;
    }
}

TEST (ShelvingFilter, changesOneSideOfItsCorner)
{
    ShelvingFilter<float> low, high;
    low.setLowShelf (300.0, 0.25f, rate);
    high.setHighShelf (300.0, 2.0f, rate);

    // At 0 Hz and 24 kHz a shelf has fully reached its two gains. At the corner the power lies
    // midway between 1 and 4, which makes the gain sqrt (2.5).
    for (const auto& [shelf, frequency, gain] : { std::tuple { low, 0.0, 0.25 },
                                                  { low, 24000.0, 1.0 },
                                                  { high, 0.0, 1.0 },
                                                  { high, 24000.0, 2.0 },
                                                  { high, 300.0, std::sqrt (2.5) } })
        EXPECT_NEAR (gainOf ([filter = shelf] (float x) mutable { return filter.process (x); }, frequency), gain, 1.0e-3);
}

TEST (LevelFollower, risesAndFallsWithItsTimeConstants)
{
    LevelFollower follower;
    follower.setTimes (0.001, 0.1, rate);

    // 48 samples are the 1 ms rise at 48 kHz, one time constant, so the level covers 1 - 1/e of
    // the way. The 4800 below do the same for the 100 ms fall.
    for (int i = 0; i < 48; ++i)
        follower.process (1.0f);

    EXPECT_NEAR (follower.getLevel(), 1.0 - std::exp (-1.0), 1.0e-5);
    follower.reset (1.0f);

    for (int i = 0; i < 4800; ++i)
        follower.process (0.0f);

    EXPECT_NEAR (follower.getLevel(), std::exp (-1.0), 1.0e-5);
}

TEST (Oversampler, onlyDelaysWhatIsNotShaped)
{
    for (const auto& [order, factor] : { std::pair { 32u, 4 }, { 156u, 4 }, { 22u, 2 } })
    {
        Oversampler oversampler;
        const auto taps = lowPassTaps (order, factor);
        oversampler.prepare (taps, factor);
        const auto input = signals::sine (1000.0, rate, 1000);
        const auto output = oversampled (oversampler, input, std::identity());

        for (int i = 200; i < 1000; ++i)
            ASSERT_NEAR (output.getSample (0, i), input.getSample (0, i - oversampler.getLatencySamples()), 2.0e-3f) << order;

        oversampler.reset();
        // Silence after a reset has to give exact zeros, which a remembered sample would break.
        EXPECT_EQ (oversampled (oversampler, signals::sine (1000.0, rate, 64, 0.0f), std::identity()).getMagnitude (0, 0, 64), 0.0f);
    }
}

TEST (Oversampler, keepsOvertonesFromFoldingBack)
{
    Oversampler oversampler;
    const auto taps = lowPassTaps (156, 4);
    oversampler.prepare (taps, 4);
    // Cubing a sine gives 3/4 of it and 1/4 of its third harmonic, so unfiltered the fold would
    // lie only about 9.5 dB below the tone.
    const auto cube = [] (float x) { return x * x * x; };
    const auto output = signals::from (oversampled (oversampler, signals::sine (15000.0, rate, 5000, 1.0f), cube), 200);

    // The third harmonic, 45 kHz, would come back at 3 kHz.
    EXPECT_LT (signals::magnitudeInDecibels (output, 3000.0, rate), signals::magnitudeInDecibels (output, 15000.0, rate) - 80.0);
}
