// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <array>

namespace juce
{
class ComboBox;
}

namespace halcyne
{

/** One row of the note lengths that every tempo-synced control offers. */
struct TempoDivision
{
    const char* label;
    float bars; // bars of four beats
};

inline constexpr int numTempoDivisions = 23;
inline constexpr int defaultTempoDivision = 11; // "1/4"

extern const std::array<TempoDivision, numTempoDivisions> tempoDivisions;

/** The row a stored parameter value stands for, whatever rounding it went through. */
int tempoDivisionFromValue (float value) noexcept;

/** How long a division lasts, in seconds. */
double tempoDivisionSeconds (int division, double beatsPerMinute) noexcept;

/** The same in beats, with triplets as exact thirds: a grid that is laid on the song's position must not drift. */
double tempoDivisionBeats (int division) noexcept;

/** The labels, as the texts of a choice. */
std::vector<juce::String> getTempoDivisionNames();

/** Fills the box with the 23 labels (item ids 1..23) and shows "1/4", without a notification. */
void fillTempoDivisionCombo (juce::ComboBox&);

} // namespace halcyne
