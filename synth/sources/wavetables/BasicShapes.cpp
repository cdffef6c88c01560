// SPDX-License-Identifier: AGPL-3.0-or-later
#include "synth/sources/wavetables/BasicShapes.h"

#include "synth/sources/wavetables/BandLimitedTables.h"

#include <span>

namespace halcyne
{

namespace
{
constexpr float fullWidth = 0.99999f, silentWidth = 1.0e-6f;

/** A corner of a shape at full width. Squeezed, the shape holds its last value until the period is over. */
struct Outline
{
    float phase, jump, slopeChange;
};

constexpr Outline sawOutline[] { { 0, 2, -2 }, { 1, 0, 2 } };
constexpr Outline rampOutline[] { { 0, -2, 2 }, { 1, 0, -2 } };
constexpr Outline triangleOutline[] { { 0, 0, 4 }, { 0.25f, 0, -8 }, { 0.75f, 0, 8 }, { 1, 0, -4 } };
constexpr Outline squareOutline[] { { 0, 2, 0 }, { 0.5f, -2, 0 } };
constexpr Outline pulseOutline[] { { 0, 2, 0 }, { 0.25f, -2, 0 } };
constexpr Outline trapezoidOutline[] { { 0, 0, 20 }, { 0.05f, 0, -20 }, { 0.45f, 0, -20 }, { 0.55f, 0, 20 }, { 0.95f, 0, 20 }, { 1, 0, -20 } };

struct Shape
{
    const char* name;
    std::span<const Outline> outline; // none for a curve
};

constexpr Shape shapes[numBasicShapes] { { "Sine", {} }, { "Saw", sawOutline }, { "Ramp", rampOutline }, { "Triangle", triangleOutline }, { "Square", squareOutline }, { "Pulse", pulseOutline }, { "Trapezoid", trapezoidOutline }, { "Parabolic", {} } };
} // namespace

const char* getBasicShapeName (int shape) noexcept
{
    return shapes[std::clamp (shape, 0, numBasicShapes - 1)].name;
}

ShapeReader::ShapeReader (const BandLimitedTables& tables, int shapeIndex, float widthToUse, const MipPick& pick) noexcept
    : blend (pick.blend), width (widthToUse)
{
    const int shape = std::clamp (shapeIndex, 0, numBasicShapes - 1);

    if (widthToUse >= fullWidth)
    {
        method = Method::whole;
        whole = { tables.whole[(size_t) shape][pick.levelA].data(), tables.whole[(size_t) shape][pick.levelB].data() };
    }
    else if (widthToUse > silentWidth)
    {
        if (shapes[shape].outline.empty())
            findMembers (tables, shape, pick);
        else
            findCorners (tables, shape, pick);
    }
}

void ShapeReader::findCorners (const BandLimitedTables& tables, int shape, const MipPick& pick) noexcept
{
    // Still narrower shapes only get quieter: their slopes would make the tables' rounding errors audible.
    const double squeeze = std::max (width, BandLimitedTables::narrowestWidth);
    double gain = width / squeeze;

    if (shape == trapezoidShape)
        gain *= std::lerp (tables.trapezoidGain[(size_t) pick.levelA], tables.trapezoidGain[(size_t) pick.levelB], blend);

    method = Method::corners;
    cornerLevels = { tables.corner[pick.levelA].data(), tables.corner[pick.levelB].data() };

    for (const auto& corner : shapes[shape].outline)
        corners[(size_t) numCorners++] = { corner.phase * squeeze, (float) (gain * corner.jump), (float) (gain * corner.slopeChange / squeeze) };
}

void ShapeReader::findMembers (const BandLimitedTables& tables, int shape, const MipPick& pick) noexcept
{
    using Tables = BandLimitedTables;
    const auto& family = shape == sineShape ? tables.sineFamily : tables.parabolicFamily;
    const double steps = std::log (width / Tables::narrowestWidth) / std::log (Tables::widthStep);
    const size_t lower = steps < 0.0 ? 0 : (size_t) std::min ((int) steps + 1, Tables::numWidths - 2);
    const auto& grid = tables.widthGrid;
    const auto share = (float) std::clamp ((width - grid[lower]) / (grid[lower + 1] - grid[lower]), 0.0, 1.0);
    const auto member = [&] (size_t i, float weight) { return Member { { family[i][pick.levelA].data(), family[i][pick.levelB].data() }, grid[i], weight }; };

    method = Method::family;
    members = { lower > 0 ? member (lower, 1.0f - share) : member (1, 0.0f), member (lower + 1, share) };
    memberSizes = { (int) family[1][pick.levelA].size(), (int) family[1][pick.levelB].size() };
}

float ShapeReader::readCorner (const Corner& corner, double phase) const noexcept
{
    const CyclePlace place (phase - corner.phase, cornerSize);
    const auto *a = cornerLevels[0] + place.index, *b = cornerLevels[1] + place.index;
    const auto mix = [this] (float x, float y) { return x + (y - x) * blend; };
    const float step0 = mix (a[0].step, b[0].step), kink0 = mix (a[0].kink, b[0].kink);
    const float step1 = mix (a[1].step, b[1].step), kink1 = mix (a[1].kink, b[1].kink);
    const float t = place.fraction, rest = 1.0f - t;

    // The step is the kink's slope, which is all that Hermite's cubic needs.
    const float kink = kink0 + (kink1 - kink0) * t * t * (3.0f - 2.0f * t) + (step0 * rest - step1 * t) * t * rest / cornerSize;
    return corner.jump * (step0 + (step1 - step0) * t) + corner.slopeChange * kink;
}

float ShapeReader::readFamily (double phase) const noexcept
{
    const double inPeriod = phase - std::floor (phase);
    const bool isInCycle = inPeriod < width;
    const double progress = isInCycle ? inPeriod / width : (inPeriod - width) / (1.0 - width);
    float sum = 0.0f;

    for (const auto& member : members)
    {
        const double warped = isInCycle ? member.width * progress : member.width + (1.0 - member.width) * progress;
        const float a = CyclePlace (warped, memberSizes[0]).read (member.levels[0]);
        const float b = CyclePlace (warped, memberSizes[1]).read (member.levels[1]);
        sum += member.weight * (a + (b - a) * blend);
    }

    return sum;
}

float ShapeReader::readSqueezed (double phase) const noexcept
{
    if (method == Method::family)
        return readFamily (phase);

    float sum = 0.0f;

    for (int i = 0; i < numCorners; ++i)
        sum += readCorner (corners[(size_t) i], phase);

    return sum;
}

void ShapeReader::render (float* output, int numSamples, double phase, double increment) const noexcept
{
    for (int i = 0; i < numSamples; ++i)
        output[i] = (*this) (phase + i * increment);
}

} // namespace halcyne
