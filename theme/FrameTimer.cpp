// SPDX-License-Identifier: AGPL-3.0-or-later
#include "theme/FrameTimer.h"

namespace halcyne
{

// Drives all FrameTimers from one shared timer, moving the beat on before it calls them, so that
// they all see the same beat within a frame.
class FrameTimer::Clock final : private juce::Timer
{
public:
    Clock() { startTimer (frameMilliseconds); }

    juce::ListenerList<FrameTimer> timers;
    int beat = 0;

private:
    void timerCallback() override
    {
        beat = (beat + 1) % framesPerRestingPicture;
        timers.call ([] (FrameTimer& timer) { timer.onFrame(); });
    }
};

FrameTimer::FrameTimer (std::function<void()> callback) : onFrame (std::move (callback))
{
    clock->timers.add (this);
}

FrameTimer::~FrameTimer()
{
    stop();
}

void FrameTimer::stop()
{
    clock->timers.remove (this);
}

int FrameTimer::getBeat() const noexcept
{
    return clock->beat;
}

bool FrameTimer::isTimeToPaint (bool hasChanged, bool isResting) noexcept
{
    changeWaits |= hasChanged;
    // The order matters: at beats 1 and 2 a resting window stops before the exchange, so the
    // change stays noted until beat 0.
    return (! isResting || getBeat() == 0) && std::exchange (changeWaits, false);
}

} // namespace halcyne
