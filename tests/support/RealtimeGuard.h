// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <string>

/** Counts what audio code must not do: allocate, free, or lock a mutex.

    The thread that makes a guard is watched for as long as the guard lives:

        RealtimeGuard guard;
        processor.processBlock (buffer, midi);
        EXPECT_EQ (guard.violations(), "");

    With RealtimeGuard::withWorkers the real-time workers (the threads named
    "HC-RT-Worker-…") are watched as well. A worker thread of a test's own can
    make a guard for itself.

    Trying a lock is allowed. To see where a violation comes from, run the test
    in a debugger with HALCYNE_GUARD_TRAP=1 set: it stops at the first one.

    In a build with sanitisers allocations and frees are counted through the
    sanitiser. On platforms other than Linux nothing is counted. */
class RealtimeGuard
{
public:
    enum Scope
    {
        thisThread,
        withWorkers
    };

    struct Counts
    {
        int allocations = 0, frees = 0, locks = 0;
    };

    explicit RealtimeGuard (Scope = thisThread);
    ~RealtimeGuard();

    RealtimeGuard (const RealtimeGuard&) = delete;
    RealtimeGuard& operator= (const RealtimeGuard&) = delete;

    /** What has happened so far. */
    Counts counts() const;

    /** The same in words, empty when nothing has happened. */
    std::string violations() const;

    /** Lets the calling thread do anything for a while, for the parts of a test
        that run between blocks. */
    struct Pause
    {
        Pause();
        ~Pause();
    };

private:
    Counts totals() const;

    const Scope scope;
    Counts before;
};
