// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/reverbs/convolver/MultiRateConvolver.h"

#include "dsp/Biquad.h"
#include "dsp/RealFft.h"
#include "engines/reverbs/convolver/PartitionedConvolver.h"

#include <juce_dsp/juce_dsp.h>

#include <bit>

namespace halcyne
{

namespace
{
/** A stretch of the response, and by how much its rate is divided. */
struct Segment
{
    int start, end, divisor;
};

/** Two Butterworth sections that keep a signal below half of a divided rate. */
class BandLimit
{
public:
    BandLimit (int divisor, double sampleRate)
    {
        const double cutoff = std::min (21600.0, 0.49 * sampleRate) / divisor;

        for (auto* section : { &first, &second })
            section->setCoefficients (BiquadCoefficients::lowPass (cutoff, BiquadCoefficients::butterworthQ, sampleRate));

        // Each delays low frequencies by 1 / (Q w), with w warped by the bilinear transform.
        delay = 1.0 / (BiquadCoefficients::butterworthQ * std::tan (juce::MathConstants<double>::pi * cutoff / sampleRate));
    }

    double getDelay() const noexcept { return delay; }

    void reset() noexcept
    {
        first.reset();
        second.reset();
    }

    forcedinline StereoSample process (StereoSample sample) noexcept { return second.process (first.process (sample)); }

private:
    Biquad<StereoSample> first, second;
    double delay;
};

/** The segment at its own rate, behind as much silence as lets it be heard in its place at this latency. */
juce::AudioBuffer<float> cutOut (const juce::AudioBuffer<float>& response, Segment segment, double sampleRate, int latency)
{
    const auto [start, end, divisor] = segment;
    const bool isDivided = divisor > 1;
    BandLimit filter (divisor, sampleRate);

    constexpr int numFilters = 3; // of the input, of the segment and of the output
    const int filterDelay = isDivided ? juce::roundToInt (numFilters * filter.getDelay()) : 0;
    const int shift = latency - divisor * PartitionedConvolver::latency - filterDelay;
    const int rungOut = end + 4 * filterDelay;

    // The samples that are kept stand in for those left out: once in the sum, and once between the output's samples.
    const auto gain = (float) (divisor * divisor);

    juce::AudioBuffer<float> result (2, (rungOut + shift) / divisor + 1);
    result.clear();
    const auto* const* from = response.getArrayOfReadPointers();
    auto* const* to = result.getArrayOfWritePointers();

    for (int i = start; i < rungOut; ++i)
    {
        const auto sample = i < end ? makeStereo (from[0][i], from[1][i]) : StereoSample {};
        const auto kept = (isDivided ? filter.process (sample) : sample) * gain;

        if (const int place = i + shift; place >= 0 && place % divisor == 0)
        {
            to[0][place / divisor] = leftOf (kept);
            to[1][place / divisor] = rightOf (kept);
        }
    }

    return result;
}

/** How many samples of silence it starts with. */
int findOnset (const juce::AudioBuffer<float>& response)
{
    int onset = response.getNumSamples();

    for (int channel : { 0, 1 })
    {
        const float* samples = response.getReadPointer (channel);
        onset = (int) (std::find_if (samples, samples + onset, [] (float sample) { return std::abs (sample) > 0.0f; }) - samples);
    }

    return onset;
}

float findHighestGain (const juce::AudioBuffer<float>& response)
{
    // More than twice as long as the response, as a peak may lie between two bins.
    const juce::dsp::FFT fft (std::bit_width ((unsigned) response.getNumSamples()) + 1);
    float highestEnergy = 0.0f;

    for (int channel : { 0, 1 })
    {
        std::vector<Bin> bins ((size_t) fft.getSize());
        auto* samples = reinterpret_cast<float*> (bins.data());
        std::copy_n (response.getReadPointer (channel), response.getNumSamples(), samples);
        fft.performRealOnlyForwardTransform (samples, true);

        for (size_t i = 0; i <= bins.size() / 2; ++i)
            highestEnergy = std::max (highestEnergy, std::norm (bins[i]));
    }

    return std::sqrt (highestEnergy);
}

/** That of the slowest branch, and a little for its filters. */
int latencyOfThreeRates (double sampleRate)
{
    return juce::roundToInt (4 * PartitionedConvolver::latency + 16.0 * 48000.0 / sampleRate);
}
} // namespace

/** Convolves with one segment, at that one's rate. */
class MultiRateConvolver::Branch
{
public:
    Branch (const juce::AudioBuffer<float>& response, Segment segment, double sampleRate, int totalLatency)
        : divisor (segment.divisor),
          decimation (divisor, sampleRate),
          interpolation (divisor, sampleRate),
          convolver (cutOut (response, segment, sampleRate, totalLatency))
    {
    }

    void reset() noexcept
    {
        decimation.reset();
        interpolation.reset();
        convolver.reset();
        phase = 0;
    }

    void add (const float* left, const float* right, float* outLeft, float* outRight, int numSamples) noexcept
    {
        for (int i = 0; i < numSamples; ++i)
        {
            const auto sample = makeStereo (left[i], right[i]);
            const auto result = divisor == 1 ? convolver.process (sample) : processDivided (sample);
            outLeft[i] += leftOf (result);
            outRight[i] += rightOf (result);
        }
    }

private:
    forcedinline StereoSample processDivided (StereoSample sample) noexcept
    {
        const auto limited = decimation.process (sample);
        const auto stuffed = phase == 0 ? convolver.process (limited) : StereoSample {};
        phase = phase + 1 < divisor ? phase + 1 : 0;
        return interpolation.process (stuffed);
    }

    const int divisor;
    BandLimit decimation, interpolation;
    PartitionedConvolver convolver;
    int phase = 0;
};

//==============================================================================
MultiRateConvolver::MultiRateConvolver (const juce::AudioBuffer<float>& response, double sampleRate, Rates rates)
    : latency (rates == Rates::one ? PartitionedConvolver::latency : latencyOfThreeRates (sampleRate))
{
    const int length = response.getNumSamples(), onset = findOnset (response);
    const auto upTo = [&] (double seconds) {
        return rates == Rates::one ? length : std::min (length, onset + juce::roundToInt (seconds * sampleRate));
    };
    const int earlyLength = upTo (0.2), midEnd = upTo (1.0);

    for (const auto segment : { Segment { 0, earlyLength, 1 }, Segment { earlyLength, midEnd, 2 }, Segment { midEnd, length, 4 } })
        if (segment.start < segment.end)
            branches.push_back (std::make_unique<Branch> (response, segment, sampleRate, latency));

    highestGain = findHighestGain (response); // last: a FftPlan has made FFTW's planner safe for threads by then
}

MultiRateConvolver::~MultiRateConvolver() = default;

void MultiRateConvolver::reset() noexcept
{
    for (auto& branch : branches)
        branch->reset();
}

void MultiRateConvolver::process (const float* left, const float* right, float* outLeft, float* outRight, int numSamples) noexcept
{
    std::fill_n (outLeft, numSamples, 0.0f);
    std::fill_n (outRight, numSamples, 0.0f);

    for (auto& branch : branches)
        branch->add (left, right, outLeft, outRight, numSamples);
}

} // namespace halcyne
