// SPDX-License-Identifier: AGPL-3.0-or-later
#include "plugin/parameters/TempoDivisions.h"

#include <juce_gui_basics/juce_gui_basics.h>

namespace halcyne
{

// Triplets keep the four digits that stored patches were made with.
const std::array<TempoDivision, numTempoDivisions> tempoDivisions { {
    { "8 bars", 8.0f },
    { "6 bars", 6.0f },
    { "5 bars", 5.0f },
    { "4 bars", 4.0f },
    { "3 bars", 3.0f },
    { "2 bars", 2.0f },
    { "1.5 bars", 1.5f },
    { "1 bar", 1.0f },
    { "1/2", 0.5f },
    { "1/2D", 0.75f },
    { "1/2T", 0.3333f },
    { "1/4", 0.25f },
    { "1/4D", 0.375f },
    { "1/4T", 0.1667f },
    { "1/8", 0.125f },
    { "1/8D", 0.1875f },
    { "1/8T", 0.0833f },
    { "1/16", 0.0625f },
    { "1/16D", 0.09375f },
    { "1/16T", 0.04167f },
    { "1/32", 0.03125f },
    { "1/32D", 0.046875f },
    { "1/32T", 0.02083f },
} };

// 10.6 gives row 11 and 40 the last row, 22. NaN and infinity give the default row instead of an
// end of the table.
int tempoDivisionFromValue (float value) noexcept
{
    return std::isfinite (value) ? juce::jlimit (0, numTempoDivisions - 1, juce::roundToInt (value)) : defaultTempoDivision;
}

double tempoDivisionSeconds (int division, double beatsPerMinute) noexcept
{
    constexpr double beatsPerBar = 4.0;
    const auto row = (size_t) juce::jlimit (0, numTempoDivisions - 1, division);
    // "1/4" at 120 beats per minute lasts 0.25 * 4 * 60 / 120 = 0.5 s. The tempo must be above
    // zero, as it is the divisor.
    return (double) tempoDivisions[row].bars * beatsPerBar * 60.0 / beatsPerMinute;
}

double tempoDivisionBeats (int division) noexcept
{
    constexpr double ticksPerBeat = 48.0; // every division is a whole number of these
    // At 60 beats per minute, seconds equal beats. Rounding to ticks repairs the four-digit
    // triplets: "1/4T" gives 0.6668 beats, or 32.0064 ticks, which becomes 32 / 48, two thirds.
    return std::round (tempoDivisionSeconds (division, 60.0) * ticksPerBeat) / ticksPerBeat;
}

std::vector<juce::String> getTempoDivisionNames()
{
    std::vector<juce::String> names;

    // Kept in table order, so that a choice's index is also its row.
    for (const auto& division : tempoDivisions)
        names.emplace_back (division.label);

    return names;
}

void fillTempoDivisionCombo (juce::ComboBox& box)
{
    // A ComboBox reserves id 0 for no selection, hence row + 1.
    for (int i = 0; i < numTempoDivisions; ++i)
        box.addItem (tempoDivisions[(size_t) i].label, i + 1);

    // Comes after the loop because the item must exist before it can be selected: row 11 has id
    // 12.
    box.setSelectedId (defaultTempoDivision + 1, juce::dontSendNotification);
}

} // namespace halcyne
