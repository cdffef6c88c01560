// SPDX-License-Identifier: AGPL-3.0-or-later
#include "state/LegacyState.h"

using namespace halcyne;

// Checks how states saved by earlier versions are recognised and converted. One test looks up
// version strings in a table of expected answers, the other converts a set of mix levels and
// compares the whole result.
TEST (LegacyState, knowsWhichVersionsKeptWhat)
{
    // clang-format off
    const struct
    {
        // Parts compare as numbers: 2.12.10 comes after 2.12.9. No single limit decides the mix
        // levels, since 2.12.10 has new ones and 2.13.4 old ones again.
        const char* version;
        bool hasOldMixLevels, hasModulatorsInPool;
    } cases[] { { "2.12.9", true, true },    { "2.12.10", false, true },  { "2.13.4", true, true },   { "2.13.5", false, true },
                { "2.14.0", false, true },   { "2.11.40", true, true },   { "3.0.0", false, true },   { "1.1.26", true, true },
                { "1.1.25", true, false },   { "1.2.0", true, true },     { "2", true, false },       { "", true, false },
                { "2.17.48.1", false, true } };
    // clang-format on

    for (const auto& test : cases)
    {
        EXPECT_EQ (needsLegacyMixLevelConversion (test.version), test.hasOldMixLevels) << test.version;
        EXPECT_EQ (hasModulatorsInPool (test.version), test.hasModulatorsInPool) << test.version;
    }
}

TEST (LegacyState, bringsFiveMixLevelsToTodaysScale)
{
    ParameterValues values { { "synth_mix_osc1_level", 25.0f },
                             { "synth_mix_osc2_level", 400.0f },
                             { "synth_mix_noise_level", -5.0f },
                             { "synth_mix_ring_level", 25.0f } };
    // 25 becomes 50, 400 stops at 100 and -5 at 0. The ring level is not converted and stays 25.
    convertLegacyMixLevels (values);
    EXPECT_EQ (values,
               (ParameterValues { { "synth_mix_osc1_level", 50.0f },
                                  { "synth_mix_osc2_level", 100.0f },
                                  { "synth_mix_noise_level", 0.0f },
                                  { "synth_mix_ring_level", 25.0f } }));
}
