// SPDX-License-Identifier: AGPL-3.0-or-later
#include "plugin/services/HandOver.h"

#include "tests/support/RealtimeGuard.h"

#include <thread>

using namespace halcyne;

TEST (HandOver, theOldObjectLivesUntilItIsCollected)
{
    HandOver<const int> handOver;
    handOver.set (std::make_shared<int> (1));
    // A weak pointer watches the first object without keeping it alive, so it shows when the last
    // owner lets go.
    const std::weak_ptr first = handOver.get();
    EXPECT_EQ (handOver.current(), nullptr);
    EXPECT_TRUE (handOver.take());
    EXPECT_FALSE (handOver.take());

    handOver.set (std::make_shared<int> (2));
    // The second object is only offered, not taken, so collecting now must leave the first one
    // current.
    handOver.collect();
    EXPECT_EQ (*handOver.current(), 1);

    EXPECT_TRUE (handOver.take());
    EXPECT_FALSE (first.expired());
    handOver.collect();
    EXPECT_TRUE (first.expired());
    EXPECT_EQ (*handOver.current(), 2);
}

TEST (HandOver, theAudioThreadNeverFreesAndEndsWithTheLastOffer)
{
    constexpr int numOffers = 5000;
    HandOver<const int> handOver;

    std::thread audio (
        [&] {
            RealtimeGuard guard;

            // Offers may be overwritten before they are taken, so the loop waits for the last
            // value instead of counting. A lost last offer would keep it spinning.
            while (handOver.current() == nullptr || *handOver.current() != numOffers)
                handOver.take();

            EXPECT_EQ (guard.violations(), "");
        });

    for (int i = 1; i <= numOffers; ++i)
        handOver.set (std::make_shared<int> (i));

    audio.join();
}
