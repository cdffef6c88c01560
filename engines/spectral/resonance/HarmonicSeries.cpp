// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/spectral/resonance/HarmonicSeries.h"

#include "dsp/pitch/Pitches.h"

#include <algorithm>

namespace halcyne
{

float quantizeFrequencyToScale (float frequency, int root, int scale) noexcept
{
    if (scale < 1 || scale >= (int) quantiserScales.size() || ! (frequency > 0.0f))
        return frequency;

    const auto isAllowed = [=] (int note) { return scales::contains (quantiserScales[(size_t) scale].mask, note - root); };
    const float note = noteOfFrequency (frequency);
    int below = (int) std::floor (note), above = below + 1;

    while (! isAllowed (below))
        --below;

    while (! isAllowed (above))
        ++above;

    return frequencyOfNote ((float) ((float) above - note < note - (float) below ? above : below));
}

float HarmonicSeries::ratioOf (float harmonic) const noexcept
{
    if (law == Law::linear)
        return 1.0f + (harmonic - 1.0f) * stretch;

    // Fletcher's formula for a stiff string (1964).
    if (law == Law::fletcher)
        return harmonic * std::sqrt (1.0f + 0.001f * stretch * harmonic * harmonic);

    // A geometric blend of the natural series with pure octaves, or below 100 % with the fundamental alone.
    const float bend = std::clamp (stretch - 1.0f, -0.75f, 1.0f);
    return std::exp2 ((harmonic - 1.0f) * std::max (bend, 0.0f) + (1.0f - std::abs (bend)) * std::log2 (harmonic));
}

} // namespace halcyne
