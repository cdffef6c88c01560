// SPDX-License-Identifier: AGPL-3.0-or-later
#include "synth/sources/sampler/SampleNames.h"

using namespace halcyne;

// Reads tempo and root from file names and guesses a tempo from a sample's length. A name without
// a usable tempo gives 0, one without a key gives -1 and an empty text. The octaves are counted so
// that A3 is 69.
TEST (SampleNames, giveTempoAndRoot)
{
    const std::tuple<const char*, float, int, const char*> cases[] {
        { "Pad_Am_90bpm.wav", 90.0f, 69, "A3" },
        { "Bass A#1 minor 96.wav", 96.0f, 46, "A#1" },
        { "kick-Eb2", 0.0f, 51, "Eb2" },
        { "Loop 128 F", 128.0f, 65, "F3" },
        { "take 20 BPM140", 140.0f, -1, "" },
        { "loop_1200bpm_14bpm_mytempo120x_AM", 0.0f, -1, "" },
        { "drums_gbMajor4_a", 0.0f, 78, "Gb4" },
        { "Bass A1(2)", 0.0f, -1, "" }, // saved songs with such a sample are tuned to that
        { "", 0.0f, -1, "" },
    };

    for (const auto& [name, bpm, root, key] : cases)
    {
        const auto info = parseSampleFileNameTempoKey (name);
        EXPECT_EQ (std::tuple (info.bpm, info.rootNote, info.keyName), std::tuple (bpm, root, juce::String (key))) << name;
    }
}

TEST (SampleNames, theLengthSuggestsATempo)
{
    EXPECT_EQ (estimateBpmFromLength (2.0, 120.0f), 120.0f);
    // Three seconds are one bar at 80 or two at 160, both 40 away from 120. With 130 wanted, 160
    // is the nearer.
    EXPECT_EQ (estimateBpmFromLength (3.0, 120.0f), 80.0f) << "a tie goes to the fewer bars";
    EXPECT_EQ (estimateBpmFromLength (3.0, 130.0f), 160.0f);
    EXPECT_EQ (estimateBpmFromLength (1.3, 120.0f), 0.0f);
    EXPECT_EQ (estimateBpmFromLength (33.0, 120.0f), 0.0f);
}
