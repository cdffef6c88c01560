// SPDX-License-Identifier: AGPL-3.0-or-later
#include <gtest/gtest.h> // before the headers of X, whose macros it doesn't bear

// Has to precede the first JUCE header, since it makes juce_gui_basics bring in the X types used
// below.
#define JUCE_GUI_BASICS_INCLUDE_XHEADERS 1
#include "tests/support/Display.h"
#include "tests/support/OpenEditor.h"

#if JUCE_LINUX
using namespace halcyne;

namespace
{
// Both stand outside the test because lambdas passed to X as plain function pointers can't
// capture.
Window focusedWindow = 0;
int numErrors = 0;
} // namespace

TEST (VanishedWindows, areNoErrorForTheHost)
{
    HALCYNE_REQUIRE_DISPLAY();
    OpenEditor open (Edition::effect);
    open.editor->addToDesktop (0);
    auto& peer = *open.editor->getPeer();

    auto& x = *juce::X11Symbols::getInstance();
    auto* display = juce::XWindowSystem::getInstance()->getDisplay();
    const auto parent = reinterpret_cast<Window> (peer.getNativeHandle());
    focusedWindow = x.xCreateWindow (display, parent, 0, 0, 1, 1, 0, 0, InputOnly, nullptr, 0, nullptr);

    const juce::ScopedValueSetter<juce::X11Symbols::XGetInputFocus> focus (
        x.xGetInputFocus, [] (Display*, Window* window, int*) { *window = focusedWindow; });
    const auto hostsHandler = x.xSetErrorHandler ([] (Display*, XErrorEvent*) { return ++numErrors; });
    EXPECT_TRUE (peer.isFocused());

    // From here the faked focus names a dead window. Whatever isFocused() asks X about it must
    // neither count as focus nor reach the host's handler.
    x.xDestroyWindow (display, focusedWindow);
    EXPECT_FALSE (peer.isFocused());
    EXPECT_EQ (numErrors, 0);

    // Destroying the same window again is a genuine BadWindow error. X reports errors late, so
    // xSync waits for it before the count is read.
    x.xDestroyWindow (display, focusedWindow);
    x.xSync (display, False);
    EXPECT_EQ (numErrors, 1) << "Other errors are the host's to hear";
    x.xSetErrorHandler (hostsHandler);
}
#endif
