// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/spectral/filament/FilamentTransformer.h"
#include "tests/engines/spectral/SpectralSignals.h"

using namespace halcyne;
using namespace spectralTests;

namespace
{
// Checks an effect that finds a sound's fundamental and moves or thins the harmonics above it. The
// tests build sums of sines, run them through the engine and measure the level at single
// frequencies, both where partials should arrive and where they should be gone. The later tests
// keep one runner while the settings or the notes change, so they also cover the passage from one
// state to the next.
const std::vector<double> harmonics { 220.0, 440.0, 660.0, 880.0, 1100.0 };
}

TEST (Filament, findsTheFundamental)
{
    auto leftOnly = tones (harmonics, 40000);
    leftOnly.clear (1, 0, 40000);
    // Repeated frequencies add up: 55 Hz reaches 0.4, 110 Hz 0.2, and 165 and 220 Hz 0.1 each.
    const auto bass = tones ({ 55.0, 55.0, 55.0, 55.0, 110.0, 110.0, 165.0, 220.0 }, 40000, 0.1f); // its lower harmonics are louder

    for (const auto& [input, fundamental] : { std::pair { tones (harmonics, 40000), 220.0f },
                                              { leftOnly, 220.0f },
                                              { tones ({ 440.0 }, 40000), 440.0f },
                                              { bass, 55.0f },
                                              { signals::silence (8000), 0.0f } })
    {
        EngineRunner runner ("filament");
        runner.process (input);
        EXPECT_NEAR (runner.as<FilamentTransformer>().getFundamental(), fundamental, 0.05f);
    }
}

TEST (Filament, movesAndThinsHarmonicsButNeverTheFundamental)
{
    struct Case
    {
        Settings settings;
        std::vector<double> heard, gone;
    };

    const auto input = tones (harmonics, 48000, 0.1f);

    // Full stretch puts harmonic n at 220 * (2n - 1), so 440 goes to 660 and 1100 to 1980. With
    // the root fixed at 880, 1100 goes to 880 + 2 * 220 = 1320, while 440 and 660 below it stay.
    for (const auto& [settings, heard, gone] :
         { Case { {}, harmonics, {} },
           Case { { { "stretch", 100.0f } }, { 220.0, 660.0, 1100.0, 1540.0, 1980.0 }, { 440.0, 880.0 } },
           Case { { { "stretch", 100.0f }, { "curve", 100.0f } }, { 220.0, 452.8, 709.9, 1333.9 }, { 880.0 } },
           Case { { { "order", 100.0f } }, { 220.0, 660.0, 1100.0 }, { 440.0, 880.0 } },
           Case { { { "order", -100.0f } }, { 220.0, 440.0, 880.0 }, { 660.0, 1100.0 } },
           Case { { { "stretch", 100.0f }, { "autoroot", 0.0f }, { "root", 880.0f } }, { 440.0, 660.0, 1320.0 }, { 1100.0 } } })
    {
        const auto output = play ("filament", settings, input);

        // The fundamental, and every harmonic under default settings, must keep nearly all of its
        // 0.1; the others only have to be clearly there.
        for (const double frequency : heard)
            EXPECT_GT (levelAt (output, frequency), frequency < 221.0 || settings.empty() ? 0.098 : 0.02) << frequency;

        for (const double frequency : gone)
            EXPECT_LT (levelAt (output, frequency), 0.015) << frequency;
    }
}

TEST (Filament, staysInPhaseWithItsDrySideWhereItMovesNothing)
{
    const auto input = tones (harmonics, 48000, 0.1f);
    EngineRunner runner ("filament");
    runner.set ({ { "mix", 50.0f }, { "stretch", 40.0f } });
    // At half mix the dry and wet sines add up to 0.1 only if they are in phase. Stretch leaves
    // 220 Hz in place, so it must hold even here.
    EXPECT_NEAR (levelAt (runner.process (input), 220.0), 0.1, 0.002);

    runner.set ("stretch", 0.0f);
    const auto output = runner.process (input);

    for (const double frequency : harmonics)
        EXPECT_NEAR (levelAt (output, frequency), 0.1, 0.002) << frequency;
}

TEST (Filament, goesOnToAHigherNoteWithoutADip)
{
    EngineRunner runner ("filament");
    runner.set ("stretch", 10.0f);
    runner.process (tones ({ 260.0, 520.0, 780.0 }, 48000, 0.1f));

    // In 2400 samples there are 15, 30 and 45 cycles of the three sines, so the pieces join
    // without a break.
    for (int piece = 0; piece < 8; ++piece)                                                              // of whole cycles
        if (const auto output = runner.process (tones ({ 300.0, 600.0, 900.0 }, 2400, 0.1f)); piece > 3) // the first come from before
            EXPECT_GT (levelAt (output, 300.0, 2400), 0.08) << piece;
}
