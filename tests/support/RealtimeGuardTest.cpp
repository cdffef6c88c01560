// SPDX-License-Identifier: AGPL-3.0-or-later
#include "tests/support/RealtimeGuard.h"

#include "plugin/Framework.h"

#include <gtest/gtest.h>

#include <mutex>

#if JUCE_LINUX
/** By way of the framework's library: the compiler may leave out what it sees whole. */
static void allocateAndFree()
{
    juce::MemoryBlock (100);
}

// The guard counts from its construction on, so the first check finds nothing, and the temporary
// block then adds one allocation and, as it is destroyed, one free.
TEST (RealtimeGuard, countsAllocationsFreesAndLocksOfItsThread)
{
    std::mutex mutex;
    const RealtimeGuard guard;
    EXPECT_EQ (guard.violations(), "");

    allocateAndFree();
    EXPECT_EQ (guard.violations(), "1 allocations, 1 frees");

    mutex.lock();
    mutex.unlock();
    EXPECT_EQ (guard.counts().locks, 1);

    // Creating a thread may allocate on this one, so from here on just the lock count is compared,
    // not the whole text.
    std::thread ([&mutex] { const std::scoped_lock lock (mutex); }).join();
    EXPECT_EQ (guard.counts().locks, 1) << "other threads are not watched";

    {
        const RealtimeGuard::Pause pause;
        allocateAndFree();
    }

    // A guard made later starts from zero, whatever the outer one has counted.
    const RealtimeGuard inner;
    EXPECT_EQ (inner.violations(), "");
}

TEST (RealtimeGuard, seesWorkerThreadsWhenAsked)
{
    struct Worker final : juce::Thread
    {
        Worker() : Thread ("HC-RT-Worker-0") {}
        void run() override { allocateAndFree(); }
    };

    const RealtimeGuard own, all (RealtimeGuard::withWorkers);
    // Starting a thread allocates on the caller too. The pause keeps that out of both guards, so
    // what `all` counts comes from the worker.
    const RealtimeGuard::Pause pause;
    Worker worker;
    worker.startThread();
    // -1 waits without a time limit, so the worker has done its allocation before the counts are
    // read.
    worker.waitForThreadToExit (-1);

    EXPECT_EQ (own.violations(), "");
    EXPECT_GE (all.counts().allocations, 1);
}
#endif
