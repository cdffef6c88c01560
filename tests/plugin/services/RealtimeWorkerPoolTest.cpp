// SPDX-License-Identifier: AGPL-3.0-or-later
#include "plugin/services/RealtimeWorkerPool.h"

#include "tests/support/RealtimeGuard.h"

using namespace halcyne;

TEST (RealtimeWorkerPool, runsEveryIndexExactlyOnceInEveryRound)
{
#if HALCYNE_SANITISE
    constexpr int numRounds = 20'000;
#else
    constexpr int numRounds = 200'000;
#endif

    RealtimeWorkerPool pool;
    pool.ensureWorkers (7, 512, 48000.0);
    std::array<std::atomic<int>, 8> runs {};
    // The counters are atomic because several workers may run the job at once.
    auto job = [&] (int index) { runs[(size_t) index].fetch_add (1, std::memory_order_relaxed); };
    // The guard starts after the workers exist, so that setting them up is not counted as a
    // violation.
    const RealtimeGuard guard;

    for (int round = 0; round < numRounds; ++round)
    {
        // The count cycles from 2 to 8: round 0 gives 2, round 6 gives 8 and round 7 gives 2
        // again.
        const int count = 2 + round % 7;
        pool.parallelFor (count, job);

        // Reading also resets the counter, so a job that runs late shows up in the next round.
        for (int i = 0; i < 8; ++i)
            ASSERT_EQ (runs[(size_t) i].exchange (0, std::memory_order_relaxed), i < count ? 1 : 0) << "round " << round;
    }

    EXPECT_EQ (guard.violations(), "");
}

TEST (RealtimeWorkerPool, worksWithoutWorkersAndKeepsToItsLimits)
{
    RealtimeWorkerPool pool;
    std::vector<int> order;
    auto job = [&] (int index) { order.push_back (index); };
    pool.parallelFor (3, job);
    EXPECT_EQ (order, (std::vector { 0, 1, 2 }));

    // A negative number counts as none, a smaller one does not shrink the pool, and 40 is cut to
    // 16.
    for (const auto& [asked, got] : { std::pair { -3, 0 }, { 7, 7 }, { 2, 7 }, { 40, 16 } })
    {
        pool.ensureWorkers (asked, 512, 48000.0);
        EXPECT_EQ (pool.getNumWorkers(), got);
    }

    pool.stop();
    EXPECT_EQ (pool.getNumWorkers(), 0);
}
