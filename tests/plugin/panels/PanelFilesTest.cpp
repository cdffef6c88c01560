// SPDX-License-Identifier: AGPL-3.0-or-later
#include "plugin/panels/PanelFiles.h"

#include <gtest/gtest.h>

using namespace halcyne;

TEST (FileDropTarget, takesTheFirstFileOfItsKindThatExists)
{
    struct Panel final : FileDropTarget
    {
        Panel() : FileDropTarget ("*.wav;*.flac") {}
        void fileDropped (const juce::File& file) override { taken.add (file); }
        juce::Array<juce::File> taken;
    } panel;

    const juce::TemporaryFile text (".txt"), missing (".wav"), folder (".wav"), first (".FLAC"), second (".wav");
    folder.getFile().createDirectory();
    juce::StringArray paths { "relative.wav" };

    for (const auto* file : { &text, &first, &second })
        file->getFile().create();

    for (const auto* file : { &text, &missing, &folder, &first, &second })
        paths.add (file->getFile().getFullPathName());

    EXPECT_FALSE (panel.isInterestedInFileDrag ({ paths[0], paths[1] }));
    EXPECT_TRUE (panel.isInterestedInFileDrag (paths));
    panel.filesDropped (paths, 0, 0);
    EXPECT_EQ (panel.taken, juce::Array<juce::File> { first.getFile() });
}
