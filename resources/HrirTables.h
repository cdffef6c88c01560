// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <array>

namespace resources::hrir
{

/** What two ears hear of a click from each direction: head-related impulse responses, compiled in under this name.

    They are made at build time (tools/hrir) from the measurements of a KEMAR dummy head by Bill Gardner and Keith Martin:
    "HRTF Measurements of a KEMAR Dummy-Head Microphone", MIT Media Lab Perceptual Computing Technical Report 280, 1994.
    Copyright 1994 MIT Media Laboratory; the data are free for any use, provided that their authors are cited.
*/
inline constexpr auto fileName = "hrir_tables.bin";

inline constexpr int numTaps = 128;
inline constexpr float gridStep = 10.0f; // degrees

/** Angles start behind the listener and go round by the right ear and the nose. */
inline constexpr int numAngles = 36;
inline constexpr float firstAngle = -180.0f;

inline constexpr int numElevations = 14;
inline constexpr float firstElevation = -40.0f;

using Response = std::array<float, numTaps>;
using Table = std::array<std::array<Response, numElevations>, numAngles>;

/** The file's contents: the left ear, then the right. */
using Tables = std::array<Table, 2>;

} // namespace resources::hrir
