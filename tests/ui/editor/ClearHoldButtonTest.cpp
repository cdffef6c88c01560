// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/editor/header/ClearHoldButton.h"

#include "tests/support/Mouse.h"
#include "tests/support/Pictures.h"

#include <gtest/gtest.h>

using namespace halcyne;

// Presses the button twice: a press of 14 frames, let go early, must not call onClear, while one
// kept down must call it once and not again during 15 further frames.
TEST (ClearHoldButton, actsOnceAndOnlyWhenHeld)
{
    ClearHoldButton button;
    auto numCalls = 0;
    button.onClear = [&] { ++numCalls; };
    Mouse mouse (button);

    mouse.press();
    runFrames (14);
    mouse.release();
    runFrames (3);
    EXPECT_EQ (numCalls, 0);

    mouse.press();

    // The cap of 300 frames makes a button that does not fire fail the test instead of hanging it.
    for (int i = 0; i < 300 && numCalls == 0; ++i)
        runFrames (1);

    runFrames (15);
    EXPECT_EQ (numCalls, 1);
}
