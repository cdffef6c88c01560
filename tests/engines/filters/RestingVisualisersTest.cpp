// SPDX-License-Identifier: AGPL-3.0-or-later
#include "plugin/panels/TransformerVisualiserPanel.h"
#include "tests/support/PlayingProcessor.h"
#include "theme/DesignSystem.h"

#include <gtest/gtest.h>

using namespace halcyne;

TEST (FilterVisualisers, arePaintedOnlyWhileThereIsSomethingNew)
{
    DesignSystem theme;
    PlayingProcessor processor;
    processor.setEngines (0, { "lpf" });
    const auto visualiser = processor->createEngineVisualiser (0, 0, theme);

    // Plays a block and asks for a frame in turn, and counts the frames that were painted. The
    // sign changes from block to block.
    const auto countPictures = [&] (float level, int numFrames) {
        int numPictures = 0;

        for (int frame = 0; frame < numFrames; ++frame)
        {
            processor.play (frame % 2 == 0 ? level : -level);
            numPictures += visualiser->showNextFrame();
        }

        return numPictures;
    };

    // Two frames take up the first picture; after them silence must paint nothing.
    countPictures (0.0f, 2);
    EXPECT_EQ (countPictures (0.0f, 10), 0);

    processor.setEngineParameter (0, 0, "cutoff", 500.0f);
    EXPECT_GE (countPictures (0.0f, 10), 1);

    EXPECT_GE (countPictures (0.5f, 20), 18);
    // Sixty silent frames give the spectrum time to sink to its floor, where the painting has to
    // stop again.
    EXPECT_GT (countPictures (0.0f, 60), 0) << "the spectrum falls";
    EXPECT_EQ (countPictures (0.0f, 10), 0);
}
