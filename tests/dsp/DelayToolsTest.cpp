// SPDX-License-Identifier: AGPL-3.0-or-later
#include "dsp/Hadamard8.h"
#include "dsp/ModulatedAllpass.h"
#include "dsp/Primes.h"
#include "dsp/SeededRandom.h"

#include <bit>

using namespace halcyne;

TEST (Glide, startsAtItsTargetThenTakesItsTimeAndArrives)
{
    Glide glide;
    glide.prepare (0.05, 192000.0);
    EXPECT_EQ (glide.next (10000.0f), 10000.0f);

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
                ASSERT_NEAR (leftOf (line.readLinear (delay)), std::max (0.0f, (float) n - delay), 1.0e-4f);
            }
        }
}

TEST (RunLine, readsWhatAPlainLineDoes)
{
    RunLine whole, cubic, linear;
    LongStereoDelayLine plain;
    juce::Random random (1);
    plain.setMaximumDelay (101);

    for (auto* line : { &whole, &cubic, &linear })
        line->setMaximumDelay (101);

    for (int run = 0; run < 500; ++run)
    {
        if (run % 70 == 0)
        {
            plain.reset();

            for (auto* line : { &whole, &cubic, &linear })
                line->reset();
        }

        const float delay = 20.0f + 78.0f * random.nextFloat(), step = 0.06f * (random.nextFloat() - 0.5f);
        whole.startRun ((int) delay);
        cubic.startCubicRun (delay, step);
        linear.startLinearRun (makeStereo (delay, 50.5f), makeStereo (step, -step));

        for (int i = 1; i <= RunLine::runLength; ++i)
        {
            const float way = step * (float) i;
            ASSERT_EQ (rightOf (whole.read()), rightOf (plain.at ((int) delay - 1))) << run;
            ASSERT_NEAR (rightOf (cubic.read()), rightOf (plain.read (delay + way - 1.0f)), 1.0e-4f) << run;
            ASSERT_NEAR (leftOf (linear.read()), leftOf (plain.readLinear (delay + way - 1.0f)), 1.0e-4f) << run;
            ASSERT_NEAR (rightOf (linear.read()), rightOf (plain.readLinear (49.5f - way)), 1.0e-4f) << run;

            const auto sample = makeStereo (random.nextFloat(), random.nextFloat());
            plain.write (sample);

            for (auto* line : { &whole, &cubic, &linear })
                line->write (sample);
        }
    }
}

TEST (ModulatedAllpass, keepsTheEnergyAndEchoesAtItsDelay)
{
    ModulatedAllpass modulated;
    modulated.prepare (48000.0, 100);
    Allpass plain;
    plain.setMaximumDelay (37);
    float energy = 0.0f;

    for (int i = 0; i < 4000; ++i)
    {
        if (i % ControlClock::interval == 0)
            modulated.aim ({ .delay = 37.0f });

        const float input = i == 0 ? 1.0f : 0.0f;
        const float output = leftOf (modulated.process (StereoSample (input), 0.7f));
        ASSERT_NEAR (output, plain.process (input, 37, 0.7f), 1.0e-6f);
        ASSERT_TRUE (i % 37 == 0 || output == 0.0f);
        energy += output * output;
    }

    EXPECT_NEAR (energy, 1.0f, 1.0e-4f);
}

TEST (ModulatedAllpass, swingsByItsDepthAtItsRate)
{
    ModulatedAllpass allpass;
    allpass.prepare (48000.0, 100);

    for (int i = 0; i < 4800; ++i)
    {
        if (i % ControlClock::interval == 0)
            allpass.aim ({ .delay = 20.0f, .depth = 8.0f, .rate = 10.0f }); // longer and shorter than a run

        const float delay = (float) i - leftOf (allpass.process (StereoSample ((float) i), 0.0f));
        ASSERT_TRUE (i < 60 || std::abs (delay - 20.0f - 8.0f * std::sin (6.2831853f * (float) i / 4800.0f)) < 0.05f) << i;
    }
}

TEST (Primes, theNearestIsFoundAndATieGoesUp)
{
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

    for (int i = 0; i < 40000; ++i)
        ++counts.at ((size_t) (2.0f * (random.nextBipolar() + 1.0f)));

    for (const int count : counts)
        EXPECT_NEAR (count, 10000, 300);
}
