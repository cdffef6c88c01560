// SPDX-License-Identifier: AGPL-3.0-or-later
#include "dsp/pitch/PitchScale.h"

#include <cmath>

namespace halcyne
{

float snapNoteToScale (float note, const PitchScale& scale, OnATie onATie) noexcept
{
    const float whole = std::round (note);
    // In C major, 61 lies between 60 and 62: up gives 62, down gives 60. 61.2 goes to 62 either
    // way.
    const bool leansUp = onATie == OnATie::up ? note >= whole : note > whole;

    // Six semitones to both sides reach every pitch class.
    for (int distance = 0; distance <= 6; ++distance)
        for (const int step : { leansUp ? distance : -distance, leansUp ? -distance : distance })
            if (scale.contains ((int) whole + step))
                return whole + (float) step;

    return whole;
}

} // namespace halcyne
