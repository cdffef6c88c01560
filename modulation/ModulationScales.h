// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <array>

namespace halcyne
{

/** A scale that modulation can snap to; bit k is the pitch class k semitones above the root. */
struct ModulationScale
{
    const char* name;
    const char* shortName; // for buttons
    unsigned pitchClasses;
};

inline constexpr int numModulationScales = 12;

/** The first one means off. Indices are saved with routes. */
extern const std::array<ModulationScale, numModulationScales> modulationScales;

/** Snaps a value, where 1 stands for the given number of octaves, to the nearest note of the scale. */
float quantizeModToScale (float value, int scale, int octaves) noexcept;

/** The same for a target that moves by span semitones at 1 and must stay within limit. */
float quantizeModToScaleInRange (float value, int scale, int octaves, float span, float limit) noexcept;

} // namespace halcyne
