// SPDX-License-Identifier: AGPL-3.0-or-later
#include "plugin/Framework.h"
#include "plugin/patch/SourceRegistry.h"

#include <gtest/gtest.h>

#include <cstdlib>

namespace
{
/** Tests put sources of their own in place of the real ones. The next test finds the real ones again. */
struct SourceRestorer : testing::EmptyTestEventListener
{
    void OnTestEnd (const testing::TestInfo&) override { halcyne::SourceRegistry::instance() = real; }

    const halcyne::SourceRegistry real = halcyne::SourceRegistry::instance();
};
} // namespace

/** Runs the tests with the framework started, on the message thread, and with a
    home folder of their own, so that no test reads or writes the user's files. */
int main (int argc, char* argv[])
{
    testing::InitGoogleTest (&argc, argv);

    if (testing::GTEST_FLAG (list_tests))
        return RUN_ALL_TESTS();

    const auto home = juce::File::createTempFile ("halcyne-tests");
    home.createDirectory();

#if ! JUCE_WINDOWS
    setenv ("HOME", home.getFullPathName().toRawUTF8(), 1);

    // Without a display the framework would take the first it finds, which may be another test's and end with it.
    setenv ("DISPLAY", "none", 0);

    for (const auto* variable : { "XDG_CONFIG_HOME", "XDG_DATA_HOME", "XDG_CACHE_HOME" })
        unsetenv (variable);
#endif

    testing::UnitTest::GetInstance()->listeners().Append (new SourceRestorer);
    auto result = 0;

    {
        const juce::ScopedJuceInitialiser_GUI framework;
        result = RUN_ALL_TESTS();
    }

    home.deleteRecursively();
    return result;
}
