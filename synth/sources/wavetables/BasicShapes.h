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

    float operator() (CyclePhase phase) const noexcept
    {
        return method == Method::whole ? CyclePlace (phase, wholeSize).read (whole[0], whole[1], blend) : readSqueezed (phase);
    }

    /** The samples at these phases. */
    void render (const CyclePhase* phases, std::span<float> output) const noexcept;

private:
    friend struct BandLimitedTables;

    static constexpr int wholeSize = 2048, cornerSize = 8192, maxCorners = 6;

    enum class Method
    {
        silent,
        whole,        // a table of the shape
        corners,      // straight lines: a band-limited step or kink is added up for each corner
        sharpCorners, // the same for slopes so steep that the kinks need a better interpolation
        family        // curves: tables of the two nearest widths, each stretched to the wanted one
    };

    /** A sample of the band-limited step, which is a saw, and of its integral, the kink. */
    struct CornerSample
    {
        float step, kink;
    };

    struct Corner
    {
        CyclePhase lead;                     // from the corner to the end of the period
        std::array<CornerSample, 2> weights; // its jump and its change of slope, once for each of two samples
    };

    /** Two widths at two levels. Each table is read along one straight line during the cycle, and another after it. */
    struct Members
    {
        using Four = std::array<float, 4>;

        struct Line
        {
            Four start, slope; // in samples of the table
        };

        std::array<const float*, 4> tables;
        Four weights;
        Line during, after;
    };

    void findCorners (const BandLimitedTables&, int shape, const MipPick&) noexcept;
    void findMembers (const BandLimitedTables&, int shape, const MipPick&) noexcept;
    float readSqueezed (CyclePhase) const noexcept;
    float readCorners (CyclePhase) const noexcept;
    float readSharpCorners (CyclePhase) const noexcept;
    float readFamily (CyclePhase) const noexcept;
    void renderRun (const CyclePhase*, float* output, size_t count) const noexcept;
    void addCorner (const Corner&, const CyclePhase*, float* output, size_t count) const noexcept;
    void addMember (size_t member, const CyclePhase*, float* output, size_t count) const noexcept;

    Method method = Method::silent;
    float blend = 0.0f;
    float width = 1.0f;
    std::array<const float*, 2> whole {};
    std::array<const CornerSample*, 2> cornerLevels {};
    int numCorners = 0;
    std::array<Corner, maxCorners> corners {};
    Members members {};
};

inline float sampleShape (const BandLimitedTables& tables, int shape, float width, double phase, const MipPick& pick) noexcept
{
    return ShapeReader (tables, shape, width, pick) (phase);
}

} // namespace halcyne
