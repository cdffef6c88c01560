// SPDX-License-Identifier: AGPL-3.0-or-later
#include "dsp/CubicCombFilter.h"

#include <gtest/gtest.h>

using namespace halcyne;

namespace
{
// Feeds a fresh comb filter a single 1 followed by zeros and judges it by what comes back: how the
// echoes decay at a whole delay, and where they land at fractional ones.
std::vector<float> impulseResponse (double sampleRate, float delay, float feedback, int length)
{
    CubicCombFilter comb;
    comb.prepare (sampleRate);
    std::vector<float> response ((size_t) length);

    for (size_t i = 0; i < response.size(); ++i)
        response[i] = comb.process (i == 0 ? 1.0f : 0.0f, delay, feedback);

    return response;
}
} // namespace

TEST (CubicCombFilter, repeatsAfterItsDelay)
{
    const auto response = impulseResponse (48000.0, 100.0f, 0.5f, 301);

    for (size_t i = 0; i < response.size(); ++i)
        EXPECT_FLOAT_EQ (response[i], i == 0     ? 1.0f
                                      : i == 100 ? 0.5f
                                      : i == 200 ? 0.25f
                                      : i == 300 ? 0.125f
                                                 : 0.0f)
            << i;
}

TEST (CubicCombFilter, delaysByFractionsUpToTheLowestComb)
{
    struct Case
    {
        double sampleRate;
        float delay;
    };

    for (const auto& c :
         { Case { 48000.0, 10.25f }, Case { 48000.0, 10.75f }, Case { 48000.0, 2399.5f }, Case { 192000.0, 9600.0f } })
    {
        // At full feedback a second echo follows at twice the delay, so the record stops at one
        // and a half: for 10.25 it holds 15 samples, well short of 20.5.
        const auto response = impulseResponse (c.sampleRate, c.delay, 1.0f, (int) (1.5f * c.delay));
        double centre = 0.0, sum = 0.0;

        for (size_t i = 1; i < response.size(); ++i)
        {
            // An interpolated echo is spread over neighbouring samples, so its weighted mean
            // position stands for the delay. The direct sample at 0 is left out.
            centre += (double) i * response[i];
            sum += response[i];
        }

        EXPECT_NEAR (sum, 1.0, 1.0e-5);
        EXPECT_NEAR (centre, c.delay, 1.0e-3 * c.delay);
    }
}
