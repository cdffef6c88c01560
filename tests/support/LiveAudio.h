// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "processor/TransformerProcessor.h"

#include <thread>

/** Plays noise, or notes, through a processor on a thread of its own and in real time, as a host does. */
class LiveAudio
{
public:
    // The processor is prepared before the thread exists, so run() cannot play an unprepared one.
    // It is held by reference and must outlive this object.
    explicit LiveAudio (halcyne::TransformerProcessor& p) : processor (p)
    {
        processor.setRateAndBufferSizeDetails (sampleRate, blockSize);
        processor.prepareToPlay (sampleRate, blockSize);
        thread = std::jthread ([this] (const std::stop_token& stop) { run (stop); });
    }

    // Joining first makes sure that no block is being processed when the resources are released.
    // The thread looks for the stop request once per block, so this can wait for a block and the
    // sleep after it.
    ~LiveAudio()
    {
        thread.request_stop();
        thread.join();
        processor.releaseResources();
    }

    /** 0 for silence. */
    void setLevel (float newLevel) noexcept { level.store (newLevel); }

private:
    static constexpr double sampleRate = 48000.0;
    static constexpr int blockSize = 512;

    void run (const std::stop_token& stop)
    {
        juce::AudioBuffer<float> buffer (4, blockSize);
        juce::MidiBuffer midi;
        // A fixed seed gives the same noise and the same notes in each run.
        juce::Random random (1);
        // 512 / 48000 s, about 10.7 ms.
        const std::chrono::duration<double> blockTime (blockSize / sampleRate);
        auto next = std::chrono::steady_clock::now();

        while (! stop.stop_requested())
        {
            // The noise spans half the level to either side of zero: a level of 0.5 gives -0.25 to
            // 0.25.
            for (int i = 0; i < blockSize; ++i)
                for (int channel = 0; channel < 2; ++channel)
                    buffer.setSample (channel, i, level.load() * (random.nextFloat() - 0.5f));

            midi.clear();
            midi.addEvent (random.nextBool() ? juce::MidiMessage::noteOn (1, 60, 0.8f) : juce::MidiMessage::noteOff (1, 60), 0);

            {
                // Held for the block but not for the sleep, so that other threads get a chance to
                // take the lock.
                const juce::ScopedLock lock (processor.getCallbackLock());
                processor.processBlock (buffer, midi);
            }

            // Counted from the last due time and not from now, so a late block does not delay
            // those after it. After an overrun sleep_until() returns at once until the thread has
            // caught up.
            next += std::chrono::duration_cast<std::chrono::steady_clock::duration> (blockTime);
            std::this_thread::sleep_until (next);
        }
    }

    halcyne::TransformerProcessor& processor;
    std::atomic<float> level { 0.5f };
    std::jthread thread;
};
