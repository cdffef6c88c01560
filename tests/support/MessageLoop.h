// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_events/juce_events.h>

namespace juce::detail
{
bool dispatchNextMessageOnSystemQueue (bool returnIfNoPendingMessages);
}

/** Runs the message loop until a message sets the flag. The framework's own loop would end once and for all, and the tests
    after it would wait for ever. */
inline void runMessagesUntil (const bool& isOver)
{
    while (! isOver)
        juce::detail::dispatchNextMessageOnSystemQueue (false);
}

/** Runs the message loop for a while. */
inline void runMessagesFor (int milliseconds)
{
    bool isOver = false;

    // On a busy machine the time may be up before what was posted earlier has had its turn.
    juce::Timer::callAfterDelay (milliseconds, [&] { juce::MessageManager::callAsync ([&] { isOver = true; }); });
    runMessagesUntil (isOver);
}

/** Runs the message loop until this holds. Without success it gives up after a time that is long even on a busy machine. */
template <typename Condition>
bool comesTrue (Condition&& condition)
{
    for (int i = 0; i < 1000 && ! condition(); ++i)
        runMessagesFor (10);

    return condition();
}
