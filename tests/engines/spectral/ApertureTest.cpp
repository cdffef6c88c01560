// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/spectral/aperture/ApertureBand.h"
#include "tests/engines/spectral/SpectralSignals.h"

using namespace halcyne;
using namespace spectralTests;

// Checks which of three sines a band filter lets through and how loud, then looks at the filter's
// gain table directly for a very narrow band.
TEST (Aperture, passesItsBand)
{
    struct Case
    {
        Settings settings;
        std::array<double, 3> gains; // at 100, 1500 and 6000 Hz
    };

    const auto input = tones ({ 100.0, 1500.0, 6000.0 }, 16000);

    // The second case has lo above hi and must still pass 1500 Hz. In decibels, 1.498 is about
    // 3.5, 0.501 is -6 and 1.995 is 6.
    for (const auto& [settings, gains] : { Case { {}, { 0.0, 1.0, 0.0 } },
                                           Case { { { "lo", 2000.0f }, { "hi", 500.0f } }, { 0.0, 1.0, 0.0 } },
                                           Case { { { "invert", 1.0f } }, { 1.0, 0.0, 1.0 } },
                                           Case { { { "sweep", 30.0f } }, { 0.0, 0.0, 1.0 } },
                                           Case { { { "tilt", 6.0f } }, { 0.0, 1.498, 0.0 } },
                                           Case { { { "tilt", 6.0f }, { "hi", 500.0f }, { "invert", 1.0f } }, { 0.501, 1.995, 1.995 } } })
    {
        const auto output = play ("aperture", settings, input);

        for (size_t i = 0; const double frequency : { 100.0, 1500.0, 6000.0 })
            EXPECT_NEAR (levelAt (output, frequency) / 0.2, gains[i++], 0.01) << frequency;
    }
}

TEST (Aperture, keepsANarrowBandWithWideEdgesInItsPlace)
{
    ApertureBand::Gains gains;
    ApertureBand { .low = 2990.0f, .high = 3010.0f, .slope = 1.0f, .sampleRate = 48000.0f }.findGains (gains);
    // If 3000 Hz lies at index 128, the indices are 23.4 Hz apart, more than the band's 20 Hz.
    // Indices 108 and 148 are 20 to either side, so equal gains mean symmetrical edges.
    EXPECT_EQ (std::ranges::max_element (gains) - gains.begin(), 128);
    EXPECT_NEAR (gains[108], gains[148], 1.0e-4f);
}
