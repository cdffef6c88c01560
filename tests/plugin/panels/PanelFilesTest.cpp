// SPDX-License-Identifier: AGPL-3.0-or-later
#include "plugin/panels/PanelFiles.h"

#include "tests/support/MessageLoop.h"
#include "theme/DesignSystem.h"

#include <gtest/gtest.h>

#include <cstdlib>

using namespace halcyne;

TEST (PanelFiles, alsoListsNamesInCapitals)
{
    // Stands in for the desktop's own dialogue, and finds its only file if it may.
    const juce::TemporaryFile folder;
    const auto dialogue = folder.getFile().getChildFile ("zenity"), sample = folder.getFile().getChildFile ("AMEN.WAV");
    // Creating the sample also creates the folder around it, which the script needs before it can
    // be written.
    sample.create();
    // The script prints the sample's path if its arguments contain "*.WAV" literally. Asking for
    // "*.wav" alone would find nothing. Its lines end in a plain newline, as the shell needs.
    dialogue.replaceWithText (
        "#!/bin/sh\ncase \"$*\" in *\"*.WAV\"*) echo '" + sample.getFullPathName() + "';; esac\n", false, false, "\n");
    // A file that can't be executed is passed over when a program is looked up in PATH.
    dialogue.setExecutePermission (true);

    const juce::String path (std::getenv ("PATH"));
    // Puts PATH back on every way out, including the skip below. It refers to path and folder, so
    // both must be declared before it.
    const juce::ScopeGuard tidy { [&] {
        setenv ("PATH", path.toRawUTF8(), true);
        folder.getFile().deleteRecursively();
    } };
    // The folder goes in front, so that this script is found before a real zenity.
    setenv ("PATH", (folder.getFile().getFullPathName() + ":" + path).toRawUTF8(), true);

    if (! juce::FileChooser::isPlatformDialogAvailable())
        GTEST_SKIP() << "an earlier test has looked for it";

    juce::Component panel;
    DesignSystem theme;
    PanelFiles files (panel, theme);
    juce::File chosen;
    files.chooseToOpen ({ "Load", "*.wav;*.flac", juce::File::getCurrentWorkingDirectory() }, [&] (const auto& file) { chosen = file; });

    // The answer arrives later through the message loop, so the test has to wait for it.
    EXPECT_TRUE (comesTrue ([&] { return chosen == sample; }));
}

TEST (FileDropTarget, takesTheFirstFileOfItsKindThatExists)
{
    struct Panel final : FileDropTarget
    {
        Panel() : FileDropTarget ("*.wav;*.flac") {}
        void fileDropped (const juce::File& file) override { taken.add (file); }
        juce::Array<juce::File> taken;
    } panel;

    // These make one candidate for each reason to refuse: a wrong ending, a file that is never
    // created, and a folder named like a sound. The capitals of ".FLAC" must not matter.
    const juce::TemporaryFile text (".txt"), missing (".wav"), folder (".wav"), first (".FLAC"), second (".wav");
    folder.getFile().createDirectory();
    juce::StringArray paths { "relative.wav" };

    for (const auto* file : { &text, &first, &second })
        file->getFile().create();

    // The order decides the result, because the unsuitable paths stand before the two good ones.
    for (const auto* file : { &text, &missing, &folder, &first, &second })
        paths.add (file->getFile().getFullPathName());

    // Neither a relative path nor a text file is enough to accept the drag. One suitable file
    // among the others is.
    EXPECT_FALSE (panel.isInterestedInFileDrag ({ paths[0], paths[1] }));
    EXPECT_TRUE (panel.isInterestedInFileDrag (paths));
    panel.filesDropped (paths, 0, 0);
    // The second good file is ignored, so a drop leads to a single call.
    EXPECT_EQ (panel.taken, juce::Array<juce::File> { first.getFile() });
}
