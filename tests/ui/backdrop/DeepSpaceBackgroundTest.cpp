// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/backdrop/DeepSpaceBackground.h"

#include "tests/support/MessageLoop.h"
#include "tests/support/Pictures.h"
#include "ui/backdrop/Nebula.h"

using namespace halcyne;

TEST (DeepSpaceBackground, drawsItsFaces)
{
    const juce::ScopedJuceInitialiser_GUI framework;
    PictureSheet sheet ("DeepSpaceBackground");
    DeepSpaceBackground background;
    background.setTargetLevel (0.8f);
    sheet.add (background, 1300, 500);

    background.setAnimating (false);
    background.setPhotoSet (DeepSpaceBackground::lightSet);
    EXPECT_EQ (sheet.add (background, 300, 100).getPixelAt (50, 50), juce::Colours::white);
    background.setPhotoSet (DeepSpaceBackground::darkSet);
    EXPECT_EQ (sheet.add (background, 300, 100).getPixelAt (50, 50), juce::Colours::black);
}

TEST (PhotoLoader, deliversOnlyTheLastPictureAskedFor)
{
    const juce::ScopedJuceInitialiser_GUI framework;
    PhotoLoader loader;
    int numLoaded = 0;
    loader.onLoaded = [&] (const BackdropPhoto& photo)
    {
        ++numLoaded;
        EXPECT_EQ (photo.sharp.getWidth(), 2048);
        EXPECT_TRUE (photo.blurred.isValid());
    };

    loader.load (0, 3);
    loader.load (1, 2);
    loader.cancel();
    loader.load (2, 5);

    while (numLoaded == 0)
        runMessagesFor (20);

    EXPECT_EQ (numLoaded, 1);
}
