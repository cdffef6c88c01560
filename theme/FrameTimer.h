// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_events/juce_events.h>

namespace halcyne
{

/** Calls back 30 times a second, for whatever moves in a window. Message thread.

    All of these share one timer: the thread wakes once for a frame, and what they ask for is painted in one go.
*/
class FrameTimer
{
public:
    static constexpr int frameMilliseconds = 33;

    /** A window that rests, silent and left alone, is painted in one of so many frames. */
    static constexpr int framesPerRestingPicture = 3;

    explicit FrameTimer (std::function<void()> onFrame);
    ~FrameTimer();

    void stop();

    /** Which of these frames it is; a resting window is painted at 0. */
    int getBeat() const noexcept;

    /** Whether to paint now. A change that has to wait for the beat is not forgotten. */
    bool isTimeToPaint (bool hasChanged, bool isResting) noexcept;

private:
    class Clock;

    const std::function<void()> onFrame;
    const juce::SharedResourcePointer<Clock> clock;
    bool changeWaits = false;

    JUCE_DECLARE_NON_COPYABLE (FrameTimer)
};

} // namespace halcyne
