// SPDX-License-Identifier: AGPL-3.0-or-later
#include "tests/support/EngineRunner.h"

#include <gtest/gtest.h>

using namespace halcyne;

namespace
{
struct Setting
{
    const char* parameter;
    float value;
};
} // namespace

/** A shelf reaches its whole gain far from its corner and half of it, in dB, at the corner; a peak has its gain at its
    centre and none far from it. */
TEST (ParametricEQTransformer, raisesAndLowersEachBand)
{
    struct Case
    {
        std::vector<Setting> settings;
        double frequency, expectedDecibels;
    };

    // The rows without a frequency setting rely on the default corners and centre: 200 Hz, 1 kHz
    // and 5 kHz. The row at 21 kHz lies just below half of 44.1 kHz, where a shelf squeezed by the
    // sample rate must still reach its whole gain.
    const std::vector<Case> cases {
        { {}, 1000.0, 0.0 },
        { { { "lo_gain", 12.0f } }, 5.0, 12.0 },
        { { { "lo_gain", 12.0f } }, 200.0, 6.0 },
        { { { "lo_gain", 12.0f } }, 8000.0, 0.0 },
        { { { "lo_freq", 20.0f }, { "lo_gain", -24.0f } }, 1.0, -24.0 },
        { { { "mid_gain", -18.0f } }, 1000.0, -18.0 },
        { { { "mid_gain", 24.0f }, { "mid_q", 10.0f } }, 20.0, 0.0 },
        { { { "hi_gain", 24.0f } }, 5000.0, 12.0 },
        { { { "hi_gain", 24.0f } }, 21000.0, 24.0 },
        { { { "hi_gain", 24.0f } }, 50.0, 0.0 },
    };

    for (double rate : { 44100.0, 192000.0 })
    {
        for (const auto& c : cases)
        {
            EngineRunner runner ("parametriceq", rate);

            for (const auto& setting : c.settings)
                runner.set (setting.parameter, setting.value);

            // One second of response holds a whole period of the lowest frequency asked for, 1 Hz.
            const auto response = runner.process (signals::impulse ((int) rate));
            EXPECT_NEAR (signals::magnitudeInDecibels (response, c.frequency, rate), c.expectedDecibels, 0.1)
                << c.frequency << " Hz at " << rate;
        }
    }
}

TEST (ParametricEQTransformer, keepsTheResonanceOfItsShelvesInBounds)
{
    EngineRunner runner ("parametriceq");
    runner.set ("lo_gain", 12.0f);
    runner.set ("lo_q", 10.0f);
    const auto response = runner.process (signals::impulse (24000));

    // Steps of 3 % give 47 points over the two octaves around the 200 Hz corner, close enough not
    // to jump over a narrow peak. The limit lies 9 dB above the shelf's own 12 dB.
    for (double frequency = 100.0; frequency < 400.0; frequency *= 1.03)
        EXPECT_LT (signals::magnitudeInDecibels (response, frequency, 48000.0), 21.0) << frequency;
}

TEST (ParametricEQTransformer, followsAKnobWithinMomentsAndWithoutAClick)
{
    for (int blockSize : { 32, 512, 2048 })
    {
        EngineRunner runner ("parametriceq", 48000.0, blockSize);
        // 9600 samples hold 20 whole periods of 100 Hz, so the second run joins the first without
        // a jump of its own.
        const auto tone = signals::sine (100.0, 48000.0, 9600, 0.1f);
        runner.process (tone);
        // With the corner far above the tone, the shelf gives it the full 12 dB once the knobs
        // have arrived. They have 4800 samples, a tenth of a second, whatever the block size.
        runner.set ("lo_freq", 2000.0f);
        runner.set ("lo_gain", 12.0f);

        const auto output = runner.process (tone);
        EXPECT_LT (signals::sharpestBend (output), 0.002f) << blockSize;
        EXPECT_NEAR (signals::peak (signals::from (output, 4800)), 0.398f, 0.004f) << blockSize; // 12 dB above 0.1
    }
}
