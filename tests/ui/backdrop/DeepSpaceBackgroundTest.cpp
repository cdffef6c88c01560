// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/backdrop/DeepSpaceBackground.h"

#include "tests/support/MessageLoop.h"
#include "tests/support/Pictures.h"
#include "ui/backdrop/Nebula.h"
#include "ui/backdrop/NebulaWorker.h"

using namespace halcyne;

// The animated backdrop, the nebula behind it and the loader for its photos are checked one after
// the other. Faces are judged by single pixels or left on a picture sheet, the nebula by comparing
// a blend with an exact rendering, and the loader by which of several requests is delivered.
TEST (DeepSpaceBackground, drawsItsFaces)
{
    const juce::ScopedJuceInitialiser_GUI framework;
    PictureSheet sheet ("DeepSpaceBackground");
    DeepSpaceBackground background;
    background.setTargetLevel (0.8f);
    sheet.add (background, 1300, 500);

    // With the animation off, the light and dark sets show plain white and black in the next
    // picture, without a transition.
    background.setAnimating (false);
    background.setPhotoSet (DeepSpaceBackground::lightSet);
    EXPECT_EQ (sheet.add (background, 300, 100).getPixelAt (50, 50), juce::Colours::white);
    background.setPhotoSet (DeepSpaceBackground::darkSet);
    EXPECT_EQ (sheet.add (background, 300, 100).getPixelAt (50, 50), juce::Colours::black);
}

TEST (Nebula, looksTheSameWhenBlendedBetweenItsKeys)
{
    // The nebula depends on its time alone here, so two moments can be rendered independently and
    // compared.
    const auto renderAt = [] (float tick) {
        juce::Image image (juce::Image::RGB, nebula::width, nebula::height, false, juce::SoftwareImageType());
        nebula::render (image, 5.0f + tick * NebulaWorker::timePerTick, 2.0f);
        return image;
    };

    const auto exact = renderAt (0.5f * NebulaWorker::ticksPerKey);
    auto blended = exact.createCopy();
    // Blends the two keys half and half and compares that with the frame that lies exactly between
    // them. If the nebula moved too far from one key to the next, the blend would show a double
    // image.
    blendImages (renderAt (0.0f), renderAt (NebulaWorker::ticksPerKey), 0.5f, blended);
    int sum = 0;

    for (int y = 0; y < nebula::height; ++y)
        for (int x = 0; x < nebula::width; ++x)
            sum += std::abs (exact.getPixelAt (x, y).getRed() - blended.getPixelAt (x, y).getRed());

    // The average difference in red must stay below half a step, which the eye cannot see.
    EXPECT_LT ((double) sum / (nebula::width * nebula::height), 0.5); // of 255 steps
}

TEST (PhotoLoader, deliversOnlyTheLastPictureAskedFor)
{
    const juce::ScopedJuceInitialiser_GUI framework;
    PhotoLoader loader;
    int numLoaded = 0;
    loader.onLoaded = [&] (const BackdropPhoto& photo) {
        ++numLoaded;
        EXPECT_EQ (photo.sharp.getWidth(), 2048);
        EXPECT_TRUE (photo.blurred.isValid());
    };

    // The first request is replaced by the second and the second is cancelled, all before any
    // message has run. The third shows that cancelling does not stop the loader for good.
    loader.load (0, 3);
    loader.load (1, 2);
    loader.cancel();
    loader.load (2, 5);

    // Results arrive through the message loop, so it has to run while the test waits.
    while (numLoaded == 0)
        runMessagesFor (20);

    EXPECT_EQ (numLoaded, 1);
}
