// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/delays/nimbral/HeadShifter.h"

#include <gtest/gtest.h>

using namespace halcyne;

TEST (HeadShifter, soundsLikeAVocoderThatNeverSlept)
{
    HeadShifter shifter;

    // At once, before a frame is full, on either side of a hop, and after the ring has gone round.
    for (const int firstShiftedRun : { 0, 70, 159, 160, 500 })
    {
        PitchVocoder vocoder (2);
        shifter.reset();
        juce::Random random (1);
        float error = 0.0f;

        for (int run = 0; run < firstShiftedRun + 300; ++run)
        {
            const float ratio = run < firstShiftedRun ? 1.0f : 1.5f;
            MonoRun input;
            std::ranges::generate (input, [&] { return random.nextFloat() - 0.5f; });
            const auto output = shifter.read();
            shifter.write (input, ratio);

            for (size_t i = 0; i < input.size(); ++i)
                error = std::max (error, std::abs (output[i] - vocoder.process (input[i], { .ratio = ratio })));
        }

        EXPECT_LT (error, 1.0e-5f) << firstShiftedRun;
    }
}
