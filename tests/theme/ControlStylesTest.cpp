// SPDX-License-Identifier: AGPL-3.0-or-later
#include "theme/ControlStyles.h"

using namespace halcyne;

// Values become display text, and a slider's detents become positions between 0 and 1. The number
// of decimals is chosen before rounding, which is why 999.96 reads "1000.0 Hz".
TEST (ControlStyles, writeFrequenciesAndSpeeds)
{
    for (const auto& [value, text] : { std::pair (0.5, "0.50 Hz"),
                                       std::pair (-0.25, "-0.25 Hz"),
                                       std::pair (440.0, "440.0 Hz"),
                                       std::pair (999.96, "1000.0 Hz"),
                                       std::pair (1500.25, "1500.25 Hz"),
                                       std::pair (20000.0, "20000 Hz") })
        EXPECT_EQ (formatHz (value), text);

    // The speeds fit 3.75 ips doubled with each third of the range, with the percentage held
    // within 0 to 100.
    for (const auto& [percent, text] : { std::pair (-20.0, "3.75 ips"),
                                         std::pair (33.333, "7.50 ips"),
                                         std::pair (150.0, "30.00 ips") })
        EXPECT_EQ (formatTapeSpeed (percent), text);

    // Halves round away from zero, and a negative number of decimals counts as none.
    EXPECT_EQ (formatValue (-2.5, 0, {}), "-3");
    EXPECT_EQ (formatValue (2.25, -1, "%"), "2 %");
}

TEST (ControlStyles, keepDetentsAsPlacesOnTheTravel)
{
    juce::Slider slider;
    slider.setRange (0.0, 100.0);
    // The range has to be set first, since detents are stored relative to it: 50 of 100 becomes
    // 0.5, and 120 is held at 1.
    setSliderDetents (slider, { 0.0f, 50.0f, 120.0f });
    EXPECT_EQ (slider.getProperties()["ds_detentPositions"].toString(), "0.000000,0.500000,1.000000");
}
