// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/shared/LiveSpectrum.h"
#include "tests/support/TestSignals.h"
#include "theme/FrequencyAxis.h"

#include <gtest/gtest.h>

using namespace halcyne;

// Plays a full-scale 2 kHz sine into a ring, feeds it to the spectrum display for ten frames and
// checks where the painted peak lies. Two sample rates show that its place doesn't depend on the
// rate.
TEST (LiveSpectrum, showsAToneWhereItIsAndAsLoudAsItIs)
{
    constexpr int width = 600, height = 72; // one pixel for each dB from 12 to -60

    for (double rate : { 44100.0, 192000.0 })
    {
        const auto tone = signals::sine (2000.0, rate, 10000, 1.0f);
        SignalRing ring;
        ring.write (tone.getReadPointer (0), tone.getReadPointer (1), tone.getNumSamples());

        LiveSpectrum scope;

        for (int frame = 0; frame < 10; ++frame)
            scope.update (ring);

        juce::Image image (juce::Image::ARGB, width, height, true);
        juce::Graphics g (image);
        scope.paint (g, image.getBounds().toFloat(), rate);

        // The tone's tip: the first row with anything in it.
        juce::Point<int> tip;

        while (image.getPixelAt (tip.x, tip.y).isTransparent() && tip.y < height)
            tip = tip.x + 1 < width ? tip.translated (1, 0) : juce::Point<int> (0, tip.y + 1);

        const FrequencyAxis axis { 0.0f, (float) width };
        EXPECT_NEAR ((float) tip.x, axis.xOf (2000.0f), 4.0f) << rate;
        // Row 0 is 12 dB, so a tone at 0 dB would reach row 12. Half the amplitude is about 6 dB
        // less, which moves the tip down to row 18.
        EXPECT_NEAR ((float) tip.y, 12.0f + 6.0f, 2.0f) << rate; // the window halves a tone
    }
}
