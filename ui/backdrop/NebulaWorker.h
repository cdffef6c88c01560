// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "theme/ImageStretcher.h"

#include <atomic>
#include <mutex>

namespace halcyne
{

/** Makes the pictures of the clouds over the whole backdrop, on a thread of its own.

    The clouds move so slowly that they are only worked out now and then; the pictures between are blends of two such keys.
*/
class NebulaWorker final : private juce::Thread
{
public:
    static constexpr int ticksPerKey = 8, restingTicksPerKey = 16;
    static constexpr float timePerTick = 0.012f; // in silence

    NebulaWorker();
    ~NebulaWorker() override;

    /** Moves on by one tick. The clouds drift faster when the music is loud. */
    void advance (float level, bool isResting);

    /** Has the picture for this moment made, which paint() draws from then on. */
    void prepareNextPicture() { notify(); }

    /** The next pictures fit the screen's own pixels in this area, which makes them quick to draw. */
    void paint (juce::Graphics&, juce::Rectangle<int> area);

private:
    struct Key
    {
        juce::Image small, large;
    };

    void run() override;
    void makePicture();

    std::atomic<float> time { 0.0f }, paletteTime { 0.0f };
    std::atomic<int> ticksSinceKey { 0 }, ticksForNextKey { ticksPerKey };
    std::atomic<int> width, height; // of the pictures that are wanted

    Key older, newer;
    int ticksToBlend = ticksPerKey; // from the one to the other
    ImageStretcher stretcher;
    juce::Image back, front;
    std::mutex frontLock; // held while the front picture is drawn or exchanged
};

} // namespace halcyne
