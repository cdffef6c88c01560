// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/editor/SortPathsByFileName.h"

#include <gtest/gtest.h>

using namespace halcyne;

// Sorts four files that would come out in another order if folders, extensions or capitals
// counted.
TEST (SortPathsByFileName, ignoresFoldersExtensionsAndCase)
{
    const auto folder = juce::File::getSpecialLocation (juce::File::tempDirectory);
    juce::Array<juce::File> files;

    for (const auto* name : { "a/C.seq", "z/a.z", "m/B.a", "x/a 2.a" })
        files.add (folder.getChildFile (name));

    sortPathsByFileName (files);

    juce::StringArray names;

    for (const auto& file : files)
        names.add (file.getFileName());

    // With extensions "a 2.a" would precede "a.z", as a space sorts before a dot; with capitals
    // "B.a" would come first.
    EXPECT_EQ (names, juce::StringArray ({ "a.z", "a 2.a", "B.a", "C.seq" }));
}
