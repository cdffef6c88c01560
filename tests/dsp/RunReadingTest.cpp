// SPDX-License-Identifier: AGPL-3.0-or-later
#include "dsp/runs/RunReading.h"

#include <gtest/gtest.h>

using namespace halcyne;

// Compares runs of reads from a delay line with the same reads made singly, while the line fills
// and wraps. One random signal goes to a mono and a stereo line, whose left sides must agree, so
// the single stereo reads serve as the reference for both kinds of run.
TEST (RunReading, givesWhatSingleReadsGiveAtAnyPlaceAndSpeed)
{
    constexpr int longest = 700;
    LongDelayLine mono;
    LongStereoDelayLine stereo;
    mono.setMaximumDelay (longest);
    stereo.setMaximumDelay (longest);
    juce::Random random (1);

    // From an empty line until the ring has gone round twice, and past both ends of it.
    for (int time = 0; time < 3 * longest; ++time)
    {
        const float left = random.nextFloat() - 0.5f, right = random.nextFloat() - 0.5f;
        mono.write (left);
        stereo.write (makeStereo (left, right));

        for (const double speed : { 1.0, 0.99, 1.03, 0.5, 0.0, -1.0, 2.0, -17.3, 30.0 })
        {
            // Lies between -10 and 710, so some runs start outside the line's range.
            const double anywhere = (longest + 20.0) * random.nextDouble() - 10.0;
            // A third of the runs starts on a whole sample. The last place is that of the
            // sixteenth read, fifteen steps on.
            const double first = time % 3 == 0 ? std::round (anywhere) : anywhere, last = first - 15.0 * speed;
            const auto run = readRun (mono, first, last);
            const auto pairs = readRun (stereo, first, last);
            float error = 0.0f;

            for (size_t i = 0; i < run.size(); ++i)
            {
                const auto expected = stereo.read (first - speed * (double) i);
                error = std::max ({ error,
                                    std::abs (run[i] - leftOf (expected)),
                                    std::abs (leftOf (pairs.at (i)) - leftOf (expected)),
                                    std::abs (rightOf (pairs.at (i)) - rightOf (expected)) });
            }

            // The limit grows with the distance from speed 1: it is 0.000003 there and 0.00009 at
            // speed 30.
            ASSERT_LT (error, 3.0e-6 * (1.0 + std::abs (speed - 1.0))) << "from " << first << " at speed " << speed << ", time " << time;
        }
    }
}
