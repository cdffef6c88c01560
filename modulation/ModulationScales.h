// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/pitch/Scales.h"

namespace halcyne
{

/** Snaps a value, where 1 stands for the given number of octaves, to the nearest note of the scale. */
float quantizeModToScale (float value, int scale, int octaves) noexcept;

/** The same for a target that moves by span semitones at 1 and must stay within limit. */
float quantizeModToScaleInRange (float value, int scale, int octaves, float span, float limit) noexcept;

} // namespace halcyne
