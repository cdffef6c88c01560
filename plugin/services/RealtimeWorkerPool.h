// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_audio_basics/juce_audio_basics.h>

#include <array>
#include <atomic>
#include <memory>

namespace halcyne
{

/** A few real-time threads that share the work of one audio block with the thread that calls parallelFor().

    Only one thread at a time may call parallelFor(). It allocates nothing and takes no lock.
*/
class RealtimeWorkerPool
{
public:
    using Task = void (*) (void* context, int index);

    static constexpr int maxWorkers = 16;

    RealtimeWorkerPool();
    ~RealtimeWorkerPool();

    /** Sees to it that so many workers run, 16 at most. Those that run already go on, and blocks may play meanwhile. */
    void ensureWorkers (int numWorkers, int blockSize, double sampleRate);
    void stop();

    int getNumWorkers() const noexcept { return workerCount; }

    void setAudioWorkgroup (const juce::AudioWorkgroup&);

    /** Calls the task once for each index from 0 to count - 1 and returns when all are done. */
    void parallelFor (int count, Task, void* context) noexcept;

    /** The same for a callable that outlives the call. */
    template <typename Function>
    void parallelFor (int count, Function& function) noexcept
    {
        parallelFor (
            count, [] (void* context, int index) { (*static_cast<Function*> (context)) (index); }, &function);
    }

private:
    class Worker;

    void runTasks() noexcept;
    void waitForWorkers() const noexcept;

    std::array<std::unique_ptr<Worker>, maxWorkers> workers;
    std::atomic<int> workerCount { 0 };

    juce::CriticalSection workgroupLock;
    juce::AudioWorkgroup workgroup;
    std::atomic<int> workgroupGeneration { 0 };

    /** Round, number of indices and next index in one word, so that a late worker can't take an index of the
        next round. The task and its context are stored before the word is published. */
    std::atomic<juce::uint64> round { 0 };
    std::atomic<Task> task { nullptr };
    std::atomic<void*> taskContext { nullptr };
    std::atomic<int> pending { 0 };
};

} // namespace halcyne
