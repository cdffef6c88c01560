// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

namespace halcyne
{

/** Lets the framework ask for the parents of a window that is just being closed.

    On Linux it asks that of the window with the keyboard, which may be the host's and gone by then. Xlib hands such an error
    to the one handler that the whole process has, and many hosts' handlers end the host. A handler of our own would be in the
    way of the host's, or outlive this module. So the question takes a way on which errors come back as answers.

    Needed once after the framework has connected to the display, before a window opens; more often does no harm.
*/
void allowForVanishedWindows();

} // namespace halcyne
