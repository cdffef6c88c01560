// SPDX-License-Identifier: AGPL-3.0-or-later
#include "modulation/ModulationScales.h"

#include <algorithm>
#include <cmath>

namespace halcyne
{

namespace
{
// Snaps modulation values to notes of a scale. Values become semitones, nearestNote() picks a
// permitted note, and the result is scaled back to -1..1 for the target.
constexpr int notesPerOctave = 12;

float semitonesIn (int octaves) noexcept
{
    constexpr int mostOctaves = 4;
    // Zero octaves count as one and six as four, giving 12 and 48 semitones.
    return (float) (notesPerOctave * std::clamp (octaves, 1, mostOctaves));
}

/** The nearest note of the scale that is no further from the root than the limit; the lower of two at equal distance. */
int nearestNote (float semitones, unsigned pitchClasses, float limit) noexcept
{
    constexpr float tolerance = 0.001f;
    const int start = (int) std::floor (semitones);
    int nearest = 0;
    float smallestDistance = std::numeric_limits<float>::max();

    // Searches an octave to both sides, so even a scale with a single note per octave is met.
    // Rising order with a strict comparison makes the lower note win a tie; if the limit rules out
    // all candidates, the root remains.
    for (int note = start - notesPerOctave; note <= start + notesPerOctave + 1; ++note)
    {
        const float distance = std::abs ((float) note - semitones);

        if (scales::contains (pitchClasses, note) && (float) std::abs (note) <= limit + tolerance && distance < smallestDistance)
        {
            nearest = note;
            smallestDistance = distance;
        }
    }

    return nearest;
}
} // namespace

float quantizeModToScale (float value, int scale, int octaves) noexcept
{
    const float range = semitonesIn (octaves);
    return quantizeModToScaleInRange (value, scale, octaves, range, range);
}

float quantizeModToScaleInRange (float value, int scale, int octaves, float span, float limit) noexcept
{
    // Scale 0 means off. The negated comparison also catches a span that is NaN.
    if (scale < 1 || scale >= numQuantiserScales || ! (span > 0.0f) || ! std::isfinite (value))
        return value;

    const float range = semitonesIn (octaves);
    const float reach = std::clamp (limit, 0.0f, range);
    const auto pitchClasses = quantiserScales[(size_t) scale].mask;
    // With one octave, 0.5 means 6 semitones. In a scale with 5 and 7 but not 6, note 5 wins; a
    // span of 24 then gives 5 / 24, about 0.21.
    const int note = nearestNote (std::clamp (range * value, -reach, reach), pitchClasses, reach);
    return std::clamp ((float) note / span, -1.0f, 1.0f);
}

} // namespace halcyne
