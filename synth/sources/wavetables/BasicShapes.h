// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "synth/sources/wavetables/MipPick.h"

#include <array>

namespace halcyne
{

/** The eight waveforms that need no file: Sine, Saw, Ramp, Triangle, Square, Pulse, Trapezoid and Parabolic.

    They are free of aliasing at every pitch and every width. A width below 1 squeezes the cycle into the first part of the
    period; at 0 there is silence.
*/
inline constexpr int numBasicShapes = 8, numShapeLevels = 12;

const char* getBasicShapeName (int shape) noexcept;

/** What the shapes are read from, one for the whole process. */
struct BandLimitedTables;

/** The first call builds them, in some 20 ms: a source makes it in its constructor. */
const BandLimitedTables& getBandLimitedTables();

/** A level serves one octave. */
int harmonicsForLevel (int level) noexcept;

inline MipPick pickShapeMipLevels (float hz) noexcept
{
    return MipPick::forFrequency (hz, 1.0f, numShapeLevels);
}

/** The width at an oscillator's position. */
inline float shapeParamFromPosition (float position) noexcept
{
    return 1.0f - std::clamp (position, 0.0f, 1.0f);
}

/** A shape at one width and pitch. Make it once for a run of samples. */
class ShapeReader
{
public:
    /** Silent. */
    ShapeReader() = default;
    ShapeReader (const BandLimitedTables&, int shape, float width, const MipPick&) noexcept;

    float operator() (double phase) const noexcept
    {
        return method == Method::whole ? CyclePlace (phase, wholeSize).read (whole[0], whole[1], blend) : readSqueezed (phase);
    }

    /** The samples from a phase on, at a steady pitch. */
    void render (float* output, int numSamples, double phase, double increment) const noexcept;

private:
    friend struct BandLimitedTables;

    static constexpr int wholeSize = 2048, cornerSize = 8192, maxCorners = 6;

    enum class Method
    {
        silent,
        whole,   // a table of the shape
        corners, // straight lines: a band-limited step or kink is added up for each corner
        family   // curves: tables of the two nearest widths, each stretched to the wanted one
    };

    /** A sample of the band-limited step, which is a saw, and of its integral, the kink. */
    struct CornerSample
    {
        float step, kink;
    };

    struct Corner
    {
        double phase;
        float jump, slopeChange;
    };

    struct Member
    {
        std::array<const float*, 2> levels;
        double width;
        float weight;
    };

    void findCorners (const BandLimitedTables&, int shape, const MipPick&) noexcept;
    void findMembers (const BandLimitedTables&, int shape, const MipPick&) noexcept;
    float readSqueezed (double phase) const noexcept;
    float readCorner (const Corner&, double phase) const noexcept;
    float readFamily (double phase) const noexcept;

    Method method = Method::silent;
    float blend = 0.0f;
    double width = 1.0;
    std::array<const float*, 2> whole {};
    std::array<const CornerSample*, 2> cornerLevels {};
    int numCorners = 0;
    std::array<Corner, maxCorners> corners {};
    std::array<Member, 2> members {};
    std::array<int, 2> memberSizes {};
};

inline float sampleShape (const BandLimitedTables& tables, int shape, float width, double phase, const MipPick& pick) noexcept
{
    return ShapeReader (tables, shape, width, pick) (phase);
}

} // namespace halcyne
