// SPDX-License-Identifier: AGPL-3.0-or-later
#include "tests/support/TestSignals.h"

#include "dsp/SampleMath.h"

#include <complex>

namespace signals
{

// Builds stereo buffers for tests and boils buffers down to single figures or a yes or no. The
// makers return a new buffer by value and the measures only read theirs, so no state passes from
// one call to the next. impulse() builds on silence(), and magnitudeInDecibels() on magnitudeAt().
Signal silence (int numSamples)
{
    Signal result (2, numSamples);
    result.clear();
    return result;
}

Signal impulse (int numSamples)
{
    auto result = silence (numSamples);
    result.setSample (0, 0, 1.0f);
    result.setSample (1, 0, 1.0f);
    return result;
}

Signal sine (double frequency, double sampleRate, int numSamples, float level)
{
    Signal result (2, numSamples);

    for (int i = 0; i < numSamples; ++i)
    {
        // The phase comes from the index instead of a running sum, so rounding errors do not pile
        // up over a long signal.
        const auto value = level * (float) std::sin (juce::MathConstants<double>::twoPi * frequency * i / sampleRate);
        result.setSample (0, i, value);
        result.setSample (1, i, value);
    }

    return result;
}

Signal noise (int numSamples, float level)
{
    // A new generator with a fixed seed for each call is what makes the noise repeatable.
    juce::Random random (1);
    Signal result (2, numSamples);

    // Left and right draw in turn from one generator, so swapping the loops would change every
    // signal made here. nextFloat() gives 0 to just below 1, which becomes -level to level.
    for (int i = 0; i < numSamples; ++i)
        for (int channel = 0; channel < 2; ++channel)
            result.setSample (channel, i, level * (2.0f * random.nextFloat() - 1.0f));

    return result;
}

Signal from (const Signal& signal, int start)
{
    // The start may be at most the signal's length, where the result is empty.
    const int length = signal.getNumSamples() - start;
    Signal result (signal.getNumChannels(), length);

    for (int channel = 0; channel < signal.getNumChannels(); ++channel)
        result.copyFrom (channel, 0, signal, channel, start, length);

    return result;
}

double magnitudeAt (const Signal& signal, double frequency, double sampleRate, int channel)
{
    // The turn for one sample: at 12000 Hz and a rate of 48000 it is a quarter circle backwards.
    const auto step = std::polar (1.0, -juce::MathConstants<double>::twoPi * frequency / sampleRate);
    std::complex<double> sum, turn = 1.0;

    // A single bin of a Fourier transform, not divided by the length: a sine at level 0.5 over
    // 48000 samples in whole cycles gives about 0.5 * 48000 / 2 = 12000.
    for (int i = 0; i < signal.getNumSamples(); ++i, turn *= step)
        sum += turn * (double) signal.getSample (channel, i);

    return std::abs (sum);
}

double magnitudeInDecibels (const Signal& signal, double frequency, double sampleRate, int channel)
{
    // The floor of -200 dB gives silence a finite value.
    return juce::Decibels::gainToDecibels (magnitudeAt (signal, frequency, sampleRate, channel), -200.0);
}

float peak (const Signal& signal)
{
    return signal.getMagnitude (0, signal.getNumSamples());
}

float sharpestBend (const Signal& signal)
{
    float sharpest = 0.0f;

    for (int channel = 0; channel < signal.getNumChannels(); ++channel)
    {
        const auto* x = signal.getReadPointer (channel);

        // The second difference: 0 on a straight line, 2 around a lone sample of 1. It needs three
        // samples; shorter signals give 0.
        for (int i = 2; i < signal.getNumSamples(); ++i)
            sharpest = std::max (sharpest, std::abs (x[i] - 2.0f * x[i - 1] + x[i - 2]));
    }

    return sharpest;
}

float rms (const Signal& signal, int channel)
{
    return signal.getRMSLevel (channel, 0, signal.getNumSamples());
}

float difference (const Signal& a, const Signal& b)
{
    float largest = 0.0f;

    // The size of `a` sets the loops, so `b` needs at least as many channels and samples.
    for (int channel = 0; channel < a.getNumChannels(); ++channel)
        for (int i = 0; i < a.getNumSamples(); ++i)
            largest = std::max (largest, std::abs (a.getSample (channel, i) - b.getSample (channel, i)));

    return largest;
}

bool isFinite (const Signal& signal)
{
    for (int channel = 0; channel < signal.getNumChannels(); ++channel)
        if (! halcyne::samples::areFinite (signal.getReadPointer (channel), signal.getNumSamples()))
            return false;

    return true;
}

} // namespace signals
