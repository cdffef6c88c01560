// SPDX-License-Identifier: AGPL-3.0-or-later
#include "dsp/SpectralFrame.h"
#include "dsp/SpectrumMath.h"

#include "tests/support/RealtimeGuard.h"
#include "tests/support/TestSignals.h"

#include <gtest/gtest.h>

using namespace halcyne;

// Checks the transform, the overlapping frames built on it and the spectrum functions against slow
// or standard reference calculations. The objects and buffers are made once for the largest size,
// and changes of size and the processing itself then run under a guard that reports violations.
// With a callback that does nothing, the frames must return their input late by one frame.
TEST (RealFft, agreesWithTheDefinitionAtEverySizeWithoutAllocating)
{
    RealFft fft (RealFft::highestOrder);
    const auto noise = signals::noise (fft.getSize());
    const float* samples = noise.getReadPointer (0);
    std::vector<Bin> bins ((size_t) fft.getNumBins());
    std::vector<float> again ((size_t) fft.getSize());

    for (int order = RealFft::lowestOrder; order <= RealFft::highestOrder; ++order)
    {
        const int size = 1 << order;
        const RealtimeGuard guard;
        fft.setOrder (order);
        fft.forward (samples, bins.data());
        fft.inverse (bins.data(), again.data());
        ASSERT_EQ (guard.violations(), "") << order;

        // The two ends, their neighbours and two bins in between. Bins 0 and size / 2 are purely
        // real and easily go wrong in a transform of real input.
        for (const int k : { 0, 1, size / 4, size / 3, size / 2 - 1, size / 2 })
        {
            std::complex<double> sum;

            // The product starts with a double, so k * i is never formed as an integer that could
            // overflow.
            for (int i = 0; i < size; ++i)
                sum += (double) samples[i] * std::polar (1.0, -juce::MathConstants<double>::twoPi * k * i / size);

            // The bins of noise grow with the root of the size, and so does the limit: 0.000032
            // for 1024 samples.
            EXPECT_LT (std::abs (Bin (sum) - bins[(size_t) k]), 1.0e-6 * std::sqrt (size)) << order << " " << k;
        }

        // The inverse has to scale by itself, as nothing is divided here.
        for (int i = 0; i < size; ++i)
            ASSERT_NEAR (again[(size_t) i], samples[i], 1.0e-6f) << order;
    }
}

TEST (SpectralFrame, delaysByItsSizeAtEverySizeAndOverlapWithoutAllocating)
{
    SpectralFrame frame (13, 2, 2);
    const auto input = signals::noise (20000);

    for (int order = RealFft::lowestOrder; order <= 13; ++order)
    {
        auto signal = input;
        RealtimeGuard guard;
        // Goes through overlaps of 4, 8 and 16 as the order rises.
        frame.setOverlap (4 << (order % 3));
        frame.setOrder (order);

        for (int done = 0, length = 1; done < signal.getNumSamples(); done += length)
        {
            // Uneven blocks of 1 to 701 samples, which begin with 1, 8, 64 and 512, so frame
            // borders fall anywhere in a block. The last one is cut to what remains.
            length = std::min (1 + done * 7 % 701, signal.getNumSamples() - done);
            float* channels[] { signal.getWritePointer (0, done), signal.getWritePointer (1, done) };
            // Input and output are the same memory, so a sample has to be read before its place is
            // written.
            frame.process (channels, channels, length, [] {});
        }

        ASSERT_EQ (guard.violations(), "") << order;

        // The frame is used again for each order, so the zeros at the start also show that a
        // change of size clears the old sound.
        for (int channel : { 0, 1 })
            for (int i = 0, size = 1 << order; i < signal.getNumSamples(); ++i)
                ASSERT_NEAR (signal.getSample (channel, i), i < size ? 0.0f : input.getSample (channel, i - size), 2.0e-6f) << order;
    }
}

TEST (SpectralFrame, playsWhatTheCallbackLeavesInTheFirstSpectrum)
{
    SpectralFrame twoToOne (9, 2, 1), single (9);
    const auto input = signals::sine (3000.0, 48000.0, 2048, 1.0f); // bin 32
    // The first input is null. Its spectrum is overwritten in the callback, so the output must
    // come from the second input alone.
    const float* inputs[] { nullptr, input.getReadPointer (0) };
    std::vector<float> output (2048);
    float* outputs[] { output.data() };
    float level = 0.0f;

    twoToOne.process (inputs, outputs, 2048, [&] {
        level = std::abs (twoToOne.spectrum (1)[32]);
        std::ranges::copy (twoToOne.spectrum (1), twoToOne.spectrum (0).begin());
    });

    // A full-scale sine right on a bin gives 512 / 2 = 256, and a window with a mean of one half
    // leaves 128.
    EXPECT_NEAR (level, 128.0f, 0.01f);

    // Equality is exact, although one frame gets the sound in one block and the other sample by
    // sample.
    for (int i = 0; i < 2048; ++i)
        ASSERT_EQ (output[(size_t) i], single.processSample (input.getSample (0, i), [] {}));
}

TEST (SpectrumMath, agreesWithTheStandardLibrary)
{
    juce::Random random (1);
    // Zero, both negative axes and a diagonal are where an angle is most easily wrong. The random
    // bins added to them range from e^-20 to e^10.
    std::vector<Bin> bins { { 0.0f, 0.0f }, { -1.0f, 0.0f }, { 0.0f, -2.0f }, { 3.0f, 3.0f } };

    while (bins.size() < 1001)
        bins.push_back (std::polar (std::exp (random.nextFloat() * 30.0f - 20.0f), random.nextFloat() * 6.3f));

    std::vector<float> magnitudes (bins.size()), phases (bins.size()), logarithms (bins.size()), powers (bins.size());
    std::vector<Bin> again (bins.size());
    spectrum::magnitudes (bins, magnitudes.data());
    spectrum::phases (bins, phases.data());
    spectrum::fromPolar (magnitudes.data(), phases.data(), again);
    spectrum::logarithms (magnitudes, 1.0e-12f, logarithms.data());
    spectrum::exponentials (logarithms, powers.data());

    for (size_t k = 0; k < bins.size(); ++k)
    {
        ASSERT_NEAR (phases[k], std::arg (bins[k]), 1.0e-6f);
        // Must allow equality: for the bin at zero both sides are 0.
        ASSERT_LE (std::abs (again[k] - bins[k]), 2.0e-6f * std::abs (bins[k]));
        // The small offset keeps the logarithm of zero finite, at about -27.6.
        ASSERT_NEAR (logarithms[k], std::log (std::abs (bins[k]) + 1.0e-12f), 5.0e-6f);
        ASSERT_NEAR (powers[k] / std::exp (logarithms[k]), 1.0f, 5.0e-6f);
    }
}

TEST (SpectrumMath, findsAFrequencyBetweenBins)
{
    SpectralFrame frame (10);
    const auto input = signals::sine (100.3 * 48000.0 / 1024.0, 48000.0, 2048);
    std::vector<float> phases (513), lastPhases (513), frequencies (513);

    for (int i = 0; i < 2048; ++i)
        frame.processSample (input.getSample (0, i), [&] {
            spectrum::phases (frame.spectrum(), phases.data());
            // Nothing else writes lastPhases, so the call must leave the present phases there for
            // the next frame. In a hop of 256 the tone turns 25.075 times and bin 100 exactly 25
            // times; the surplus of 0.075 times 1024 / 256 is the 0.3 of a bin.
            spectrum::trueBins (phases, lastPhases.data(), 1024, 256, frequencies.data());
        });

    // The neighbours hear the same tone, so they must name its frequency and not their own.
    for (size_t k : { 99u, 100u, 101u })
        EXPECT_NEAR (frequencies[k], 100.3f, 1.0e-3f);
}
