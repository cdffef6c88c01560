// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/filters/chorus/ChorusWidener.h"
#include "tests/support/TestSignals.h"

#include <gtest/gtest.h>

using namespace halcyne;

namespace
{
constexpr double rate = 48000.0;

signals::Signal widen (signals::Signal signal)
{
    ChorusWidener widener;
    widener.prepare (rate);

    Ramp amount;
    amount.aim (1.0f);

    // Samples go in one by one, but through the same widener and ramp, so the filters keep their
    // state from one to the next.
    for (int i = 0; i < signal.getNumSamples(); ++i)
    {
        auto sample = makeStereo (signal.getSample (0, i), signal.getSample (1, i));
        widener.process ({ &sample, 1 }, amount);
        signal.setSample (0, i, leftOf (sample));
        signal.setSample (1, i, rightOf (sample));
    }

    return signal;
}
} // namespace

TEST (ChorusWidener, leavesTheMiddleAndTheLowsOfTheSides)
{
    const auto middle = signals::noise (10000);
    auto mono = middle;
    // The left channel is copied over the right to leave no difference between them, which is all
    // that the widener may touch.
    mono.copyFrom (1, 0, mono, 0, 0, mono.getNumSamples());
    EXPECT_LT (signals::difference (widen (mono), mono), 1.0e-6f);

    const auto sides = [] (signals::Signal signal) {
        // With equal channels, turning the right one over makes the middle cancel and leaves a
        // signal that is all side.
        signal.applyGain (1, 0, signal.getNumSamples(), -1.0f);
        return signal;
    };

    // Smeared highs are where there was silence; lows pass at their own time.
    const auto highs = widen (sides (signals::impulse ((int) rate)));
    EXPECT_GT (signals::peak (signals::from (highs, 2000)), 0.01f);
    // The response is a full second long, so even 10 Hz is measured over ten periods.
    EXPECT_NEAR (signals::magnitudeInDecibels (highs, 10.0, rate), 0.0, 0.5);
    EXPECT_NEAR (signals::magnitudeInDecibels (highs, 3000.0, rate), 0.0, 0.5) << "an all-pass changes no level";
}
