// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

/** Put this first into a test that opens a window. Without a display it runs the test again, by itself, under a virtual
    one, and ends it with that result. */
#define HALCYNE_REQUIRE_DISPLAY()                     \
    if (! display::isAvailable())                     \
    {                                                 \
        display::runCurrentTestUnderVirtualDisplay(); \
        return;                                       \
    }

namespace halcyne::display
{
bool isAvailable();
void runCurrentTestUnderVirtualDisplay();
} // namespace halcyne::display
