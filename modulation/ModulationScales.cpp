// SPDX-License-Identifier: AGPL-3.0-or-later
#include "modulation/ModulationScales.h"

#include <algorithm>
#include <cmath>

namespace halcyne
{

const std::array<ModulationScale, numModulationScales> modulationScales { {
    { "Off", 0x000 },
    { "Chromatic", 0xfff },
    { "Major", 0xab5 },
    { "Minor", 0x5ad },
    { "Dorian", 0x6ad },
    { "Phrygian", 0x5ab },
    { "Lydian", 0xad5 },
    { "Mixolydian", 0x6b5 },
    { "Pent Maj", 0x295 },
    { "Pent Min", 0x4a9 },
    { "Blues", 0x4e9 },
    { "Whole tone", 0x555 },
} };

namespace
{
constexpr int notesPerOctave = 12;
constexpr int maxOctaves = 4;

float semitonesFor (int octaves) noexcept
{
    return (float) (notesPerOctave * std::clamp (octaves, 1, maxOctaves));
}

bool isScale (int scale) noexcept
{
    return scale > 0 && scale < numModulationScales;
}

/** The nearest note of the scale within the limit; the lower of two that are equally near. */
float nearestNote (float semitones, int scale, float limit) noexcept
{
    constexpr float tolerance = 0.001f;
    const int below = (int) std::floor (semitones);
    float nearest = 0.0f;
    float smallestDistance = std::numeric_limits<float>::max();

    for (int note = below - notesPerOctave; note <= below + notesPerOctave + 1; ++note)
    {
        const int pitchClass = ((note % notesPerOctave) + notesPerOctave) % notesPerOctave;
        const float distance = std::abs ((float) note - semitones);

        if ((modulationScales[(size_t) scale].pitchClasses & (1u << pitchClass)) != 0
            && (float) std::abs (note) <= limit + tolerance && distance < smallestDistance)
        {
            nearest = (float) note;
            smallestDistance = distance;
        }
    }

    return nearest;
}
} // namespace

float quantizeModToScale (float value, int scale, int octaves) noexcept
{
    if (! isScale (scale) || ! std::isfinite (value))
        return value;

    const float range = semitonesFor (octaves);
    const float note = nearestNote (range * value, scale, std::numeric_limits<float>::max());
    return std::clamp (note / range, -1.0f, 1.0f);
}

float quantizeModToScaleInRange (float value, int scale, int octaves, float span, float limit) noexcept
{
    if (! isScale (scale) || ! (span > 0.0f) || ! std::isfinite (value))
        return value;

    const float range = semitonesFor (octaves);
    const float reach = std::min (std::max (limit, 0.0f), range);
    const float note = nearestNote (std::clamp (range * value, -reach, reach), scale, reach);
    return std::clamp (note / span, -1.0f, 1.0f);
}

} // namespace halcyne
