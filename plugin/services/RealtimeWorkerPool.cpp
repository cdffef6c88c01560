// SPDX-License-Identifier: AGPL-3.0-or-later
#include "plugin/services/RealtimeWorkerPool.h"

#include <span>
#include <thread>

namespace halcyne
{

namespace
{
// Spreads the indices of a parallelFor over sleeping workers and the calling thread. The caller
// stores the task and the number of pending indices, publishes a new round word, wakes workers and
// then runs the same runTasks loop as they do. Each index is claimed by a compare-and-swap on that
// word, and each finished one lowers pending. The caller returns when pending is zero, so the
// context has to live until then.
constexpr int stopTimeoutMilliseconds = 2000;
constexpr int realtimePriority = 5;

/** Round number, number of indices and next index of a parallelFor, in one word. */
struct Round
{
    static constexpr int bitsForIndex = 16;
    static constexpr juce::uint64 indexMask = (1u << bitsForIndex) - 1;

    static juce::uint64 make (juce::uint64 number, int count) noexcept
    {
        // Round 3 with 5 indices gives 0x300050000: the next index in the low 16 bits, the count
        // in the 16 above, the round number over both. Adding 1 to the word thus claims an index.
        // The count must not exceed 65535, or it would spill into the round number.
        return (number << (2 * bitsForIndex)) | ((juce::uint64) count << bitsForIndex);
    }

    static juce::uint64 numberOf (juce::uint64 word) noexcept { return word >> (2 * bitsForIndex); }
    static int countOf (juce::uint64 word) noexcept { return (int) ((word >> bitsForIndex) & indexMask); }
    static int nextIndexOf (juce::uint64 word) noexcept { return (int) (word & indexMask); }
};
} // namespace

//==============================================================================
class RealtimeWorkerPool::Worker final : public juce::Thread
{
public:
    Worker (RealtimeWorkerPool& poolToServe, int index)
        : juce::Thread ("HC-RT-Worker-" + juce::String (index)), pool (poolToServe)
    {
    }

    /** Returns when the thread is at work: what the system does to start one doesn't belong into an audio block. */
    void start (double periodMilliseconds)
    {
        const auto options =
            juce::Thread::RealtimeOptions {}.withPriority (realtimePriority).withMaximumProcessingTimeMs (periodMilliseconds);

        // Where the system refuses a real-time thread, an ordinary one of the highest priority
        // serves. If neither starts, waiting would never end, as only run() sets hasStarted.
        if (startRealtimeThread (options) || startThread (juce::Thread::Priority::highest))
            hasStarted.wait (false);
    }

    /** Takes no lock, unlike the framework's own events. */
    void wakeUp() noexcept
    {
        wakeUps.fetch_add (1, std::memory_order_release);
        wakeUps.notify_one();
    }

    void run() override
    {
        hasStarted = true;
        hasStarted.notify_one();

        const juce::ScopedNoDenormals noDenormals;
        int seenWakeUps = 0;

        while (! threadShouldExit())
        {
            // Returns at once if the counter has moved since it was last seen, so a wake-up that
            // comes while tasks run isn't lost. Several of them merge into one pass.
            wakeUps.wait (seenWakeUps, std::memory_order_acquire);
            seenWakeUps = wakeUps.load (std::memory_order_acquire);

            if (threadShouldExit())
                break;

            joinWorkgroup();
            pool.runTasks();
        }

        workgroupToken.reset();
    }

private:
    void joinWorkgroup()
    {
        // Read before the workgroup: if a new one is set in between, the older number is
        // remembered and the next wake-up joins again.
        const int generation = pool.workgroupGeneration.load();

        if (generation == joinedGeneration)
            return;

        const juce::ScopedLock lock (pool.workgroupLock);
        pool.workgroup.join (workgroupToken);
        joinedGeneration = generation;
    }

    RealtimeWorkerPool& pool;
    std::atomic<bool> hasStarted { false };
    std::atomic<int> wakeUps { 0 };
    int joinedGeneration = 0;
    juce::WorkgroupToken workgroupToken;
};

//==============================================================================
RealtimeWorkerPool::RealtimeWorkerPool() = default;

RealtimeWorkerPool::~RealtimeWorkerPool()
{
    stop();
}

void RealtimeWorkerPool::ensureWorkers (int numWorkers, int blockSize, double sampleRate)
{
    const double period = sampleRate > 0.0 ? blockSize / sampleRate * 1000.0 : 0.0;

    for (int i = workerCount; i < juce::jmin (numWorkers, maxWorkers); ++i)
    {
        workers[(size_t) i] = std::make_unique<Worker> (*this, i);
        workers[(size_t) i]->start (period);
        // Counted only once the worker is stored and started, so that a parallelFor on another
        // thread never wakes an empty place.
        ++workerCount;
    }
}

void RealtimeWorkerPool::stop()
{
    const auto running = std::span (workers).first ((size_t) workerCount.exchange (0));

    for (auto& worker : running) // all at once, so that they end side by side
    {
        // The flag comes before the wake-up, or a worker could wake, find no reason to end and
        // sleep again.
        worker->signalThreadShouldExit();
        worker->wakeUp();
    }

    for (auto& worker : running)
    {
        worker->stopThread (stopTimeoutMilliseconds);
        worker.reset();
    }
}

void RealtimeWorkerPool::setAudioWorkgroup (const juce::AudioWorkgroup& newWorkgroup)
{
    {
        const juce::ScopedLock lock (workgroupLock);
        workgroup = newWorkgroup;
    }

    ++workgroupGeneration;
}

//==============================================================================
void RealtimeWorkerPool::parallelFor (int count, Task newTask, void* context) noexcept
{
    if (count <= 1 || workerCount == 0)
    {
        for (int i = 0; i < count; ++i)
            newTask (context, i);

        return;
    }

    task.store (newTask, std::memory_order_relaxed);
    taskContext.store (context, std::memory_order_relaxed);
    pending.store (count, std::memory_order_relaxed);
    // Release order makes the three stores above visible to whoever acquires this word. The number
    // rises each time, so a word kept from an earlier round fails the compare-and-swap even if
    // count and index are the same.
    round.store (Round::make (Round::numberOf (round.load (std::memory_order_relaxed)) + 1, count), std::memory_order_release);

    for (int i = 0; i < juce::jmin (getNumWorkers(), count - 1); ++i)
        workers[(size_t) i]->wakeUp();

    runTasks();
    waitForWorkers();
}

void RealtimeWorkerPool::runTasks() noexcept
{
    auto word = round.load (std::memory_order_acquire);

    while (Round::nextIndexOf (word) < Round::countOf (word))
    {
        // A failure loads the present word into word, so the loop condition tests it afresh. After
        // a success word still holds the index from before the addition, which is the one claimed.
        if (! round.compare_exchange_weak (word, word + 1, std::memory_order_acq_rel, std::memory_order_acquire))
            continue;

        // The round can't end before this index is done, so its task is still the one that was stored for it.
        task.load (std::memory_order_relaxed) (taskContext.load (std::memory_order_relaxed), Round::nextIndexOf (word));
        // Pairs with the acquire in waitForWorkers: a caller that sees zero also sees what the
        // tasks wrote.
        pending.fetch_sub (1, std::memory_order_release);
        word = round.load (std::memory_order_acquire);
    }
}

void RealtimeWorkerPool::waitForWorkers() const noexcept
{
    constexpr int yieldsBeforeSleeping = 200;
    constexpr std::chrono::microseconds nap { 50 };

    for (int i = 0; pending.load (std::memory_order_acquire) > 0; ++i)
    {
        // A real-time thread that only yields can keep an ordinary worker off its core.
        if (i < yieldsBeforeSleeping)
            std::this_thread::yield();
        else
            std::this_thread::sleep_for (nap);
    }
}

} // namespace halcyne
