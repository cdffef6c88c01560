// SPDX-License-Identifier: AGPL-3.0-or-later
#include "modulation/sequencer/SequencerStateText.h"

#include <gtest/gtest.h>

using namespace halcyne;

namespace
{
// Builds a text in which all lanes and all steps are alike: the globals, then for each lane a bar,
// the lane's head and its steps. The arguments let a test damage or vary one part and keep the
// rest valid.
std::string makeText (const std::string& globals, const std::string& laneHead = "16,0,0", const std::string& step = "1,0.5,0,0,1,1")
{
    auto text = globals;

    for (size_t lane = 0; lane < numSequencerLanes; ++lane)
    {
        text += "|" + laneHead;

        for (int i = 0; i < SequencerLane::numSteps; ++i)
            text += "," + step;
    }

    return text;
}

// The version, a bar and the 15 global numbers of a state that nobody has changed.
const std::string defaults = "5|0.25,0,100,0,1,1,0,2654435769,0,1,1,1,1,0,1";

SequencerState parsed (const std::string& text)
{
    SequencerState state;
    // EXPECT rather than ASSERT, since ASSERT can't be used in a function that returns a value.
    // After a failure the test goes on with whatever the state holds.
    EXPECT_TRUE (parseSequencerState (text, state)) << text.substr (0, 80);
    return state;
}
} // namespace

TEST (SequencerStateText, writesTheStoredFormatAndReadsItBack)
{
    EXPECT_EQ (serializeSequencerState ({}), makeText (defaults));
    // 45 characters of globals, then 7 lanes of 7 for the bar and head plus 16 steps of 14: 45 + 7
    // * 231 = 1662. A changed length means a changed stored format.
    EXPECT_EQ (makeText (defaults).size(), 1662u);

    // The fractions are spelled with nine digits, as the writer prints them: 0.1f comes out as
    // 0.100000001. That is enough to restore the same float, so the round trip can be compared as
    // text.
    const auto text = makeText ("5|0.333200008,66.4000015,150,3,0,0,1,7,4,3,0,1,0,1,0", "5,12,1", "0,0.100000001,1,-2,3,40");
    const auto state = parsed (text);
    EXPECT_EQ (serializeSequencerState (state), text);
    // The last step of the last lane is right only if everything before it was counted correctly.
    // The named fields also catch two numbers swapped in both reading and writing, which the round
    // trip would hide. In the text, repeats come before chance.
    EXPECT_EQ (state.lanes[6].steps[15],
               (SequencerStep { .value = 0.1f, .on = false, .tie = true, .octave = -2, .chance = 40, .repeats = 3 }));
    EXPECT_TRUE (state.enabled && state.latch && ! state.quantiseIn && ! state.retrigger && state.arpStyle == ArpStyle::played);
}

// Version 2 has 8 globals and lane heads of two numbers, version 3 has 10 and version 4 has 14.
// What a version lacks keeps its default, so all three give the default state with enabled set.
TEST (SequencerStateText, readsOlderVersionsWithOrWithoutTheirExtraNumber)
{
    SequencerState wanted;
    wanted.enabled = true;

    for (const std::string extra : { "", ",9" })
    {
        EXPECT_EQ (parsed (makeText ("2|0.25,0,100,0,1,1,1,2654435769" + extra, "16,0")), wanted);
        EXPECT_EQ (parsed (makeText ("3|0.25,0,100,0,1,1,1,2654435769,0,1" + extra)), wanted);
        // The reader is lenient here: 4.7 counts as version 4, a space and a plus sign may precede
        // a number, a bar may stand where a comma is written, and text after the line's end is
        // ignored.
        EXPECT_EQ (parsed (makeText ("4.7, +0.25|0,100,0,1,1,1,2654435769,0,1,1,1,1,0" + extra) + "\r\nmore"), wanted);
    }
}

TEST (SequencerStateText, bringsNumbersIntoTheirRanges)
{
    // Most numbers are clamped, such as a step's octave from -7 to -3 and its repeats from 9 to 6.
    // The seed wraps instead: -1 becomes 4294967295.
    EXPECT_EQ (serializeSequencerState (parsed (makeText ("5|1e-30,0,100,9,1,1,0,-1,1e300,0,1,1,1,0,1", "40,-3,0", "1,1.5,0,-7,9,1e20"))),
               makeText ("5|0.015625,0,100,4,1,1,0,4294967295,5,1,1,1,1,0,1", "16,0,0", "1,1,0,-3,6,100"));

    // The other ends of the ranges. A seed of 4294967296 is 2 to the power of 32 and wraps to 0.
    const auto state = parsed (makeText ("5|1e300,0,100,0,1,1,0,4294967296,0,1,1,1,1,0,1", "0,0,0"));
    EXPECT_EQ (state.stepBeats, 32.0f);
    EXPECT_EQ (state.randomSeed, 0u);
    EXPECT_EQ (state.lanes[0].length, 1);
}

TEST (SequencerStateText, changesNothingForADamagedText)
{
    const auto good = makeText (defaults);

    // Versions outside 2 to 5, a text cut short of its 1662 characters, and numbers that aren't
    // finite are refused as a whole rather than clamped. 1e999 is beyond the range of a double,
    // unlike the 1e300 above. substr (6) drops the leading "5|0.25" so that another first number
    // can take its place.
    for (const auto& text : { std::string(),
                              std::string ("hello"),
                              "1" + good.substr (1),
                              "6" + good.substr (1),
                              good.substr (0, 1600),
                              "5|nan" + good.substr (6),
                              "5|inf" + good.substr (6),
                              makeText (defaults, "1e999,0,0") })
    {
        SequencerState state;
        // A value that doesn't occur in the texts, so that a reader which filled the state in
        // before it had checked everything could be noticed.
        state.swingPercent = 60.0f;
        EXPECT_FALSE (parseSequencerState (text, state)) << text.substr (0, 60);
        EXPECT_EQ (state.swingPercent, 60.0f);
    }
}

TEST (SequencerStateText, carriesALaneOverTheClipboard)
{
    const auto lane = parsed (makeText (defaults, "5,12,1", "0,0.1,1,-2,3,40")).lanes[0];
    const auto text = serializeLaneClipboardText (lane);
    EXPECT_TRUE (text.starts_with ("HCSEQLANE4|5,12,1,0,0.100000001,1,-2,3,40,0,"));

    SequencerLane pasted;

    // A header without its first letter, a last step without its chance, and a bar in place of the
    // comma after the length. The copy is needed because replace works in place and the whole text
    // is still pasted below.
    for (const auto& bad : { text.substr (1), text.substr (0, text.size() - 3), std::string (text).replace (12, 1, "|") })
        EXPECT_FALSE (parseLaneClipboardText (bad, pasted));

    // Still untouched after three failed pastes.
    EXPECT_EQ (pasted, SequencerLane {});
    EXPECT_TRUE (parseLaneClipboardText (text, pasted));
    EXPECT_EQ (pasted, lane);
}
