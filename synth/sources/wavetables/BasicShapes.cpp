// SPDX-License-Identifier: AGPL-3.0-or-later
// CMakeLists.txt gives this file the options that turn its loops into vector instructions.
#include "synth/sources/wavetables/BasicShapes.h"

#include "dsp/runs/Lanes.h"
#include "synth/sources/wavetables/BandLimitedTables.h"

#include <juce_dsp/juce_dsp.h>

namespace halcyne
{

namespace
{
// Reads the basic shapes at one width and pitch out of the shared band-limited tables. The
// ShapeReader constructor makes the costly choices once: at nearly full width it takes the whole
// shape's table, below that findCorners() turns a straight-lined shape into weighted steps and
// kinks, and findMembers() picks four tables for a curve. The fields they fill decide the path of
// each later read, one phase at a time through operator() or in runs through render(). The bulk
// functions repeat the arithmetic of the single reads, so a change to one belongs in the other
// too. The reader holds bare pointers into the tables, which must outlive it.
constexpr float fullWidth = 0.99999f, silentWidth = 1.0e-6f;

// Two neighbouring samples of a corner's table fill one register, and so do their weights.
using simd::Four, simd::load;

/** A corner of a shape at full width. Squeezed, the shape holds its last value until the period is over. */
struct Outline
{
    // The phase goes from 0 to 1 over the cycle and the slope change is in output per cycle, so
    // squeezing a shape steepens its slopes but leaves its jumps alone.
    float phase, jump, slopeChange;
};

// In each outline the slope changes add up to 0, so that the shape is flat after its last corner,
// and jumps and slopes together bring it back to where it began. Here a jump of 2 is undone by a
// slope of -2 over one cycle.
constexpr Outline sawOutline[] { { 0, 2, -2 }, { 1, 0, 2 } };
constexpr Outline rampOutline[] { { 0, -2, 2 }, { 1, 0, -2 } };
constexpr Outline triangleOutline[] { { 0, 0, 4 }, { 0.25f, 0, -8 }, { 0.75f, 0, 8 }, { 1, 0, -4 } };
constexpr Outline squareOutline[] { { 0, 2, 0 }, { 0.5f, -2, 0 } };
constexpr Outline pulseOutline[] { { 0, 2, 0 }, { 0.25f, -2, 0 } };
// clang-format off
constexpr Outline trapezoidOutline[] { { 0, 0, 20 },     { 0.05f, 0, -20 }, { 0.45f, 0, -20 },
                                       { 0.55f, 0, 20 }, { 0.95f, 0, 20 },  { 1, 0, -20 } };
// clang-format on

struct Shape
{
    const char* name;
    std::span<const Outline> outline; // none for a curve
};

// The order is that of the BasicShape enumeration, since one number picks both the entry here and
// the whole table. An empty outline sends a shape to findMembers(), which takes the parabolic
// family for whatever is not the sine.
constexpr Shape shapes[numBasicShapes] { { "Sine", {} },
                                         { "Saw", sawOutline },
                                         { "Ramp", rampOutline },
                                         { "Triangle", triangleOutline },
                                         { "Square", squareOutline },
                                         { "Pulse", pulseOutline },
                                         { "Trapezoid", trapezoidOutline },
                                         { "Parabolic", {} } };

// The length of the stack buffers in the bulk functions. None of them checks its count, so
// render() has to cut its output into runs no longer than this.
constexpr size_t longestRun = 64;

/** What CyclePlace::read() gives for each phase, in a cycle of 256 samples or more that ends with its first one again. The
    neighbours are fetched first, so that all the arithmetic is done in bulk. */
HALCYNE_ALSO_FOR_AVX2 void readRun (
    std::array<const float*, 2> levels, float blend, std::uint32_t size, const CyclePhase* phases, float* output, size_t count) noexcept
{
    float a[longestRun][2], b[longestRun][2];

    for (size_t i = 0; i < count; ++i)
    {
        // The phase is a 32-bit fraction of the period, so the upper half of the 64-bit product is
        // the sample's index. With 2048 samples, a quarter period of 2^30 gives 512.
        const auto index = (std::uint64_t) phases[i].bits * size >> 32;
        // Copies the sample and its right neighbour. At the last index the neighbour is the
        // repeated first sample.
        std::memcpy (a[i], levels[0] + index, sizeof (a[i]));
        std::memcpy (b[i], levels[1] + index, sizeof (b[i]));
    }

    for (size_t i = 0; i < count; ++i)
    {
        // Here the product is meant to wrap at 32 bits, which drops the index and keeps the
        // fraction. The shift leaves 24 bits, which a float holds exactly. With 2048 samples, 2^20
        // becomes 2^31, then 2^23, and so 0.5.
        const float fraction = (float) (std::int32_t) (phases[i].bits * size >> 8) * 0x1p-24f;
        const float first = a[i][0] + (a[i][1] - a[i][0]) * fraction, second = b[i][0] + (b[i][1] - b[i][0]) * fraction;
        output[i] = first + (second - first) * blend;
    }
}
} // namespace

const char* getBasicShapeName (int shape) noexcept
{
    return shapes[std::clamp (shape, 0, numBasicShapes - 1)].name;
}

ShapeReader::ShapeReader (const BandLimitedTables& tables, int shapeIndex, float widthToUse, const MipPick& pick) noexcept
    : blend (pick.blend), width (widthToUse)
{
    const int shape = std::clamp (shapeIndex, 0, numBasicShapes - 1);

    // Close to 1 the whole table also spares findMembers() a division by 1 - width. At or below
    // silentWidth, or for NaN, neither branch runs and the reader stays silent.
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
    const double squeeze = std::max ((double) width, BandLimitedTables::narrowestWidth);
    // Below the narrowest width the squeeze stops and the gain falls instead: a width of 0.0005 is
    // drawn at 0.001 with half the gain.
    double gain = width / squeeze;

    // All outlines share the same corner tables, so this gain, which differs by level, has to go
    // into the weights.
    if (shape == trapezoidShape)
        gain *= std::lerp (tables.trapezoidGain[(size_t) pick.levelA], tables.trapezoidGain[(size_t) pick.levelB], blend);

    cornerLevels = { tables.corner[pick.levelA].data(), tables.corner[pick.levelB].data() };

    // The trapezoid's six corners fill the array. A longer outline needs a larger maxCorners, as
    // nothing here checks for room.
    for (const auto& corner : shapes[shape].outline)
    {
        const CornerSample weights { (float) (gain * corner.jump), (float) (gain * corner.slopeChange / squeeze) };
        // Adding the lead moves the corner to the start of the table. At width 0.5 the triangle's
        // corner at 0.25 lies at 0.125 of the period, so a phase of 0.125 reads at 0.
        corners[(size_t) numCorners++] = { -corner.phase * squeeze, { weights, weights } };
    }

    // A straight line between two samples misses a kink by up to slope × harmonics / (4 size²).
    constexpr float inaudibleError = 0.0002f;
    // The first corner leads from the flat rest into the steepest line, so its slope change is
    // that slope, and an outline must keep it first. A triangle at width 0.1 has 4 / 0.1 = 40,
    // which stays inaudible up to 1342 harmonics. The square and pulse have no slope and so an
    // error of 0.
    const float error = std::abs (corners[0].weights[0].kink) * (float) harmonicsForLevel (pick.levelA) / (4.0f * cornerSize * cornerSize);
    method = error < inaudibleError ? Method::corners : Method::sharpCorners;
}

void ShapeReader::findMembers (const BandLimitedTables& tables, int shape, const MipPick& pick) noexcept
{
    using Tables = BandLimitedTables;
    const auto& family = shape == sineShape ? tables.sineFamily : tables.parabolicFamily;
    const double steps = std::log (width / Tables::narrowestWidth) / std::log (Tables::widthStep);
    // Entry 0 of the grid is width 0, hence the + 1. Width 0.01 is 58.7 steps above the narrowest,
    // which gives entries 59 and 60 and a share of about 0.70. Negative steps need their own case,
    // because the cast would round -0.5 to 0 and choose entry 1. The upper limit keeps lower + 1
    // inside the grid.
    const size_t lower = steps < 0.0 ? 0 : (size_t) std::min ((int) steps + 1, Tables::numWidths - 2);
    const auto& grid = tables.widthGrid;
    const auto share = (float) std::clamp ((width - grid[lower]) / (grid[lower + 1] - grid[lower]), 0.0, 1.0);
    method = Method::family;

    // The tables come as narrower A, narrower B, wider A, wider B. Their weights are the products
    // of both blends and add up to 1.
    for (size_t i = 0; i < members.tables.size(); ++i)
    {
        const bool isWider = i >= 2, isLevelB = i % 2 == 1;
        const size_t member = lower + (isWider ? 1 : 0);
        const auto& table = family[member][isLevelB ? pick.levelB : pick.levelA];
        const auto size = (float) (table.size() - Tables::numRepeatedSamples), endOfCycle = (float) grid[member] * size;

        members.tables[i] = table.data();
        members.weights[i] = (isWider ? share : 1.0f - share) * (isLevelB ? blend : 1.0f - blend);
        // Both lines meet at the end of the cycle, wherever the table has it. If a table of 1024
        // samples has its cycle end at 512 and the wanted width is 0.51, it is read at about 1004
        // samples per period during the cycle and 1045 after it. The start of the first line stays
        // 0.
        members.during.slope[i] = endOfCycle / width;
        members.after.start[i] = endOfCycle;
        members.after.slope[i] = (size - endOfCycle) / (1.0f - width);
    }
}

forcedinline float ShapeReader::readCorners (CyclePhase phase) const noexcept
{
    // With the fraction t these make 1 - t, 1 - t, t, t, in step with a register that holds step
    // and kink of the first sample, then of the second.
    static constexpr float atFirst[] { 1, 1, 0, 0 }, towardsSecond[] { -1, -1, 1, 1 };
    Four sum (0.0f);

    for (const auto& corner : std::span (corners).first ((size_t) numCorners))
    {
        // A copy of the phase is shifted, and it wraps at the end of the period.
        const CyclePlace place (CyclePhase (phase) += corner.lead, cornerSize);
        const auto a = load (cornerLevels[0] + place.index), b = load (cornerLevels[1] + place.index);
        sum += (a + (b - a) * blend) * (load (atFirst) + load (towardsSecond) * place.fraction) * load (corner.weights.data());
    }

    return sum.sum();
}

float ShapeReader::readSharpCorners (CyclePhase phase) const noexcept
{
    const auto mix = [this] (float x, float y) { return x + (y - x) * blend; };
    float sum = 0.0f;

    for (const auto& corner : std::span (corners).first ((size_t) numCorners))
    {
        const CyclePlace place (CyclePhase (phase) += corner.lead, cornerSize);
        const auto *a = cornerLevels[0] + place.index, *b = cornerLevels[1] + place.index;
        const float step0 = mix (a[0].step, b[0].step), kink0 = mix (a[0].kink, b[0].kink);
        const float step1 = mix (a[1].step, b[1].step), kink1 = mix (a[1].kink, b[1].kink);
        // At t = 0 and t = 1 the cubic below gives exactly the two stored kinks. Its slope terms
        // are divided by cornerSize because the step is a slope per period and one sample is only
        // 1 / 8192 of that.
        const float t = place.fraction, rest = 1.0f - t;

        // The step is the kink's slope, which is all that Hermite's cubic needs.
        const float kink = kink0 + (kink1 - kink0) * t * t * (3.0f - 2.0f * t) + (step0 * rest - step1 * t) * t * rest / cornerSize;
        sum += corner.weights[0].step * (step0 + (step1 - step0) * t) + corner.weights[0].kink * kink;
    }

    return sum;
}

forcedinline float ShapeReader::readFamily (CyclePhase phase) const noexcept
{
    const float inPeriod = phase.toFloat();
    const bool isInCycle = inPeriod < width;
    const auto& line = isInCycle ? members.during : members.after;
    const float way = isInCycle ? inPeriod : inPeriod - width;
    Members::Four values;

    for (size_t i = 0; i < values.size(); ++i)
    {
        const float place = line.start[i] + line.slope[i] * way;
        // The place is not negative, so the cast rounds down. Should it round up to the table's
        // size, the two repeated samples are still there to read.
        const int index = (int) place;
        const float* samples = members.tables[i] + index;
        values[i] = members.weights[i] * (samples[0] + (samples[1] - samples[0]) * (place - (float) index));
    }

    return (values[0] + values[2]) + (values[1] + values[3]);
}

float ShapeReader::readSqueezed (CyclePhase phase) const noexcept
{
    // A silent reader ends up in readSharpCorners() as well, where it has no corners and gives 0.
    return method == Method::family    ? readFamily (phase)
           : method == Method::corners ? readCorners (phase)
                                       : readSharpCorners (phase);
}

/** What readCorners() gives, one corner after the other. The neighbours are fetched first, and the rest is done in bulk. */
void ShapeReader::addCorner (const Corner& corner, const CyclePhase* phases, float* output, size_t count) const noexcept
{
    // The level blend goes into the weights once, which saves mixing the two tables for each
    // sample.
    const Four weightsA = load (corner.weights.data()) * (1.0f - blend), weightsB = load (corner.weights.data()) * blend;

    alsoForAvx2 ([=, a = cornerLevels[0], b = cornerLevels[1], lead = corner.lead.bits] {
        // For 8192 samples this is 32 - 13 = 19: the upper 13 bits are the index and the lower 19
        // the fraction. That needs a cornerSize that is a power of two.
        constexpr int fractionBits = 32 - std::countr_zero ((unsigned) cornerSize);
        alignas (32) float around[longestRun][4];

        for (size_t i = 0; i < count; ++i)
        {
            const auto index = (phases[i].bits + lead) >> fractionBits;
            (load (a + index) * weightsA + load (b + index) * weightsB).copyToRawArray (around[i]);
        }

        for (size_t i = 0; i < count; ++i)
        {
            const float fraction = (float) (std::int32_t) ((phases[i].bits + lead) % (1u << fractionBits)) / (1u << fractionBits);
            // The values are already weighted, so adding step and kink gives the corner's whole
            // share at each of the two samples.
            const float first = around[i][0] + around[i][1], second = around[i][2] + around[i][3];
            output[i] += first + (second - first) * fraction;
        }
    });
}

/** The same for readFamily(), one table after the other. */
void ShapeReader::addMember (size_t member, const CyclePhase* phases, float* output, size_t count) const noexcept
{
    const float* table = members.tables[member];
    const float weight = members.weights[member], slopeDuring = members.during.slope[member];
    const float startAfter = members.after.start[member], slopeAfter = members.after.slope[member];

    alsoForAvx2 ([=, endOfCycle = width] {
        alignas (32) float fractions[longestRun], around[longestRun][2];
        alignas (32) int indices[longestRun];

        for (size_t i = 0; i < count; ++i)
        {
            const float inPeriod = phases[i].toFloat();
            // The first line's start is left out because findMembers() leaves it at 0.
            const float place = inPeriod < endOfCycle ? slopeDuring * inPeriod : startAfter + slopeAfter * (inPeriod - endOfCycle);
            indices[i] = (int) place;
            fractions[i] = place - (float) indices[i];
        }

        for (size_t i = 0; i < count; ++i)
            std::memcpy (around[i], table + indices[i], sizeof (around[i]));

        for (size_t i = 0; i < count; ++i)
            output[i] += weight * (around[i][0] + (around[i][1] - around[i][0]) * fractions[i]);
    });
}

void ShapeReader::renderRun (const CyclePhase* phases, float* output, size_t count) const noexcept
{
    if (method == Method::whole)
        return readRun (whole, blend, wholeSize, phases, output, count);

    // addCorner() and addMember() add to what is there, so the run has to start at 0. readRun()
    // above overwrites it.
    std::fill_n (output, count, 0.0f);

    // Sharp corners and silence take the last branch, which calls operator() for each phase;
    // std::cref keeps the reader from being copied.
    if (method == Method::corners)
        for (const auto& corner : std::span (corners).first ((size_t) numCorners))
            addCorner (corner, phases, output, count);
    else if (method == Method::family)
        for (size_t member = 0; member < members.tables.size(); ++member)
            addMember (member, phases, output, count);
    else
        std::transform (phases, phases + count, output, std::cref (*this));
}

// There must be as many phases as output samples. An output of 150 is done in runs of 64, 64 and
// 22.
void ShapeReader::render (const CyclePhase* phases, std::span<float> output) const noexcept
{
    for (size_t done = 0; done < output.size(); done += longestRun)
        renderRun (phases + done, output.data() + done, std::min (longestRun, output.size() - done));
}

} // namespace halcyne
