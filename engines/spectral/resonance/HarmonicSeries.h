// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/pitch/Scales.h"

#include <array>

namespace halcyne
{

/** The nearest note of a scale, and the lower one of two as near. Without a scale the frequency stays. */
float quantizeFrequencyToScale (float frequency, int root, int scale) noexcept;

/** Where the resonance field puts the partials of a voice. The sound and the picture both come from it. */
struct HarmonicSeries
{
    static constexpr int maxHarmonics = 256;

    enum class Selection
    {
        all,
        even,
        odd
    };

    enum class Law
    {
        linear,
        fletcher,
        octave
    };

    int numHarmonics = 1;
    Selection selection = Selection::all;
    Law law = Law::linear;
    float stretch = 1.0f;
    int root = 0, scale = 0;

    bool operator== (const HarmonicSeries&) const = default;

    /** Calls back with the frequency of each partial, from the lowest up to a limit. */
    template <typename Callback>
    void forEachPartial (float fundamental, float highest, Callback&& callback) const noexcept
    {
        const int step = selection == Selection::all ? 1 : 2;

        for (int harmonic = selection == Selection::even ? 2 : 1; harmonic <= numHarmonics; harmonic += step)
        {
            const float placed = fundamental * ratioOf ((float) harmonic);
            const float frequency = harmonic > 1 && placed < 2.0f * highest ? quantizeFrequencyToScale (placed, root, scale) : placed;

            if (frequency > highest)
                return;

            callback (frequency);
        }
    }

private:
    float ratioOf (float harmonic) const noexcept;
};

} // namespace halcyne
