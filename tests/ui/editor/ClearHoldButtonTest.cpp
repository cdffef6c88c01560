// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/editor/ClearHoldButton.h"

#include <gtest/gtest.h>

using namespace halcyne;

namespace
{
/** Lets timers run until the function is true or the time is over. */
template <typename Function>
bool runTimersUntil (int milliseconds, Function&& isDone)
{
    const auto end = juce::Time::getMillisecondCounterHiRes() + milliseconds;

    while (! isDone() && juce::Time::getMillisecondCounterHiRes() < end)
    {
        juce::Thread::sleep (1);
        juce::Timer::callPendingTimersSynchronously();
    }

    return isDone();
}

TEST (ClearHoldButtonTest, ActsOnceAndOnlyWhenHeld)
{
    ClearHoldButton button;
    auto numCalls = 0;
    button.onClear = [&] { ++numCalls; };

    const juce::MouseEvent event { juce::Desktop::getInstance().getMainMouseSource(), {}, {}, 0, 0, 0, 0, 0, &button, &button, {}, {}, {}, 1, false };
    const auto hasActed = [&] { return numCalls > 0; };

    button.mouseDown (event);
    button.mouseUp (event);
    EXPECT_FALSE (runTimersUntil (600, hasActed));

    const auto start = juce::Time::getMillisecondCounterHiRes();
    button.mouseDown (event);
    EXPECT_TRUE (runTimersUntil (30000, hasActed));
    EXPECT_GT (juce::Time::getMillisecondCounterHiRes() - start, 400.0);

    runTimersUntil (600, [&] { return numCalls > 1; });
    EXPECT_EQ (numCalls, 1);
}
} // namespace
