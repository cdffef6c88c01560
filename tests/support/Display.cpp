// SPDX-License-Identifier: AGPL-3.0-or-later
#include "tests/support/Display.h"

#include "tests/support/Folders.h"

#include <gtest/gtest.h>

namespace halcyne::display
{

// Lets tests that open windows run on a machine without a display. If the desktop reports none,
// the current test is started again in a second process of this same program, and the result of
// that process decides.
bool isAvailable()
{
    return ! juce::Desktop::getInstance().getDisplays().displays.isEmpty();
}

void runCurrentTestUnderVirtualDisplay()
{
    const auto* test = testing::UnitTest::GetInstance()->current_test_info();
    // The filter names exactly one test, as "Suite.name".
    const juce::StringArray command { juce::String (folders::source) + "/tests/support/with-display",
                                      juce::File::getSpecialLocation (juce::File::currentExecutableFile).getFullPathName(),
                                      juce::String ("--gtest_filter=") + test->test_suite_name() + "." + test->name() };

    juce::ChildProcess process;
    ASSERT_TRUE (process.start (command));
    // Reads to the end before waiting, as a full pipe would block the other process.
    const auto output = process.readAllProcessOutput();
    process.waitForProcessToFinish (-1);
    EXPECT_EQ (process.getExitCode(), 0u) << output;
    // The exit code is also 0 when the filter matches nothing or the test is skipped, so the
    // output must report one passed test.
    EXPECT_TRUE (output.contains ("[  PASSED  ] 1 test.")) << output;
}

} // namespace halcyne::display
