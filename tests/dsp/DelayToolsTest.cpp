// SPDX-License-Identifier: AGPL-3.0-or-later
#include "dsp/Allpass.h"
#include "dsp/Hadamard8.h"
#include "dsp/Primes.h"
#include "dsp/SeededRandom.h"

#include <bit>

using namespace halcyne;

// Checks the small parts that delay effects are made of, against values worked out by hand or
// against a simpler twin. Ramps replace audio in the delay line test, since a sample's value then
// tells its age. The line and the allpass that work in runs are compared, sample by sample, with
// versions that take one sample at a time.
TEST (Glide, startsAtItsTargetThenTakesItsTimeAndArrives)
{
    Glide glide;
    glide.prepare (0.05, 192000.0);
    EXPECT_EQ (glide.next (10000.0f), 10000.0f);

    // 0.05 s at 192 kHz is 9600 steps, one time constant: 10000 + 10000 * (1 - 1/e) = 16321.
    for (int i = 0; i < 9600; ++i)
        glide.next (20000.0f);

    EXPECT_NEAR (glide.get(), 16321.0f, 10.0f);

    for (int i = 0; i < 200000; ++i)
        glide.next (20000.0f);

    EXPECT_EQ (glide.get(), 20000.0f);
    glide.reset();
    EXPECT_EQ (glide.next (3.0f), 3.0f);
}

TEST (LongDelayLine, readsAtEveryDistanceAndForgetsAtAReset)
{
    LongStereoDelayLine line;
    line.setMaximumDelay (10);

    // reset() runs between the passes, so the second one reads zeros before its own start only if
    // the old ramp is gone.
    for (int pass = 0; pass < 2; ++pass, line.reset())
        for (int n = 1; n < 45; ++n)
        {
            line.write (makeStereo ((float) n, (float) -n));

            for (int delay = 0; delay <= 10; ++delay)
                ASSERT_EQ (rightOf (line.at (delay)), (float) -std::max (0, n - delay));

            for (const float delay : { 1.0f, 2.25f, 9.5f, 10.0f })
            {
                if (std::abs ((float) n - delay) < 1.0f) // the bend between silence and the ramp
                    continue;

                ASSERT_NEAR (leftOf (line.read (delay)), std::max (0.0f, (float) n - delay), 1.0e-4f) << n << " " << delay;
            }
        }
}

TEST (RunLine, readsWhatAPlainLineDoes)
{
    RunLine line;
    LongStereoDelayLine plain;
    juce::Random random (1);
    plain.setMaximumDelay (111);
    line.setMaximumDelay (111);

    for (int run = 0; run < 1000; ++run)
    {
        if (run % 70 == 0)
        {
            plain.reset();
            line.reset();
        }

        // Between the same two samples, across a few, and across many.
        const float delay = 20.0f + 91.0f * random.nextFloat(), speed = std::array { 0.02f, 0.2f, 1.0f }[(size_t) run % 3];
        const float step = (std::clamp (delay + 32.0f * speed * (random.nextFloat() - 0.5f), 17.0f, 111.0f) - delay) / runLength;
        // These reads come before the run is written, so they can draw only on samples of earlier
        // runs.
        const auto whole = line.read ((int) delay), cubic = line.readCubic (delay, step), linear = line.readLinear (delay, step);

        line.write (makeRun ([&] (size_t i) {
            // The plain line has not yet received sample i, so its newest sample is already one
            // old: hence the - 1, here and in the whole read.
            const float age = delay + step * (float) (i + 1) - 1.0f;
            EXPECT_EQ (rightOf (whole.at (i)), rightOf (plain.at ((int) delay - 1))) << run;
            EXPECT_NEAR (rightOf (cubic.at (i)), rightOf (plain.read (age)), 1.0e-4f) << run;
            const float newer = leftOf (plain.at ((int) age)), older = leftOf (plain.at ((int) age + 1));
            EXPECT_NEAR (leftOf (linear.at (i)), std::lerp (newer, older, age - std::floor (age)), 1.0e-4f) << run;

            const auto sample = makeStereo (random.nextFloat(), random.nextFloat());
            plain.write (sample);
            return sample;
        }));
        // The checks inside the lambda cannot be ASSERTs, as it returns a value. This stops the
        // test at the first bad run instead.
        ASSERT_FALSE (HasFailure());
    }
}

TEST (Allpass, keepsTheEnergyAndEchoesAtItsDelay)
{
    StereoAllpass stereo;
    stereo.setMaximumDelay (37);
    Allpass plain;
    plain.setMaximumDelay (37);
    float energy = 0.0f;

    for (size_t start = 0; start < 4000; start += runLength)
    {
        const auto input = makeRun ([&] (size_t i) { return StereoSample (start + i == 0 ? 1.0f : 0.0f); });
        const auto outputs = stereo.process (input, 37, 0.7f);

        for (size_t i = 0; i < runLength; ++i)
        {
            const float output = leftOf (outputs.at (i));
            ASSERT_NEAR (output, plain.process (leftOf (input.at (i)), 37, 0.7f), 1.0e-6f);
            ASSERT_TRUE ((start + i) % 37 == 0 || output == 0.0f);
            energy += output * output;
        }
    }

    // With a gain of 0.7 the first output carries 0.49 of the energy and the echoes 0.51 * 0.51 /
    // (1 - 0.49) = 0.51, together 1.
    EXPECT_NEAR (energy, 1.0f, 1.0e-4f);
}

TEST (Primes, theNearestIsFoundAndATieGoesUp)
{
    // 4 lies midway between 3 and 5 and goes up. There is no prime below 2, so -5 and 1 give 2.
    for (const auto& [n, prime] :
         { std::pair { -5, 2 }, { 1, 2 }, { 4, 5 }, { 7, 7 }, { 24, 23 }, { 25, 23 }, { 49, 47 }, { 24000, 24001 } })
        EXPECT_EQ (nearestPrime (n), prime);
}

TEST (Hadamard8, isSylvestersMatrixAtTheFullAngle)
{
    for (unsigned column = 0; column < 8; ++column)
    {
        std::array<float, 8> full {};
        std::array<StereoSample, 8> turned {};
        turned[column] = full[column] = 1.0f;
        Hadamard8::mix (full);
        Hadamard8::mix (turned, std::sqrt (0.5f), std::sqrt (0.5f));

        for (unsigned row = 0; row < 8; ++row)
        {
            // A unit input picks out one column of the matrix. Row 3 and column 6 share one set
            // bit, so the sign there is negative.
            const float expected = (std::popcount (row & column) % 2 == 0 ? 1.0f : -1.0f) / std::sqrt (8.0f);
            EXPECT_NEAR (full[row], expected, 1.0e-6f);
            EXPECT_NEAR (leftOf (turned[row]), expected, 1.0e-6f);
        }
    }
}

TEST (SeededRandom, fillsItsRangeEvenly)
{
    SeededRandom random (0);
    std::array<int, 4> counts {};

    // Spreads -1 to 1 over the bins 0 to 3: 0.3 becomes 2.6 and falls in bin 2. at() throws if a
    // value reaches 1.
    for (int i = 0; i < 40000; ++i)
        ++counts.at ((size_t) (2.0f * (random.nextBipolar() + 1.0f)));

    for (const int count : counts)
        EXPECT_NEAR (count, 10000, 300);
}
