// SPDX-License-Identifier: AGPL-3.0-or-later
#include "theme/Curves.h"

namespace halcyne
{

namespace
{
/** Fritsch and Butland's slope at a point between two steps: a cubic with it never swings beyond its points. */
float monotoneSlope (float before, float after) noexcept
{
    // Opposite or zero steps, as at a peak or on level ground, give 0, which also keeps the sum
    // below from being zero. Steps of 1 and 3 give 2 * 3 / 4 = 1.5.
    return before * after > 0.0f ? 2.0f * before * after / (before + after) : 0.0f;
}

float interpolate (std::span<const float> bins, float place) noexcept
{
    const int index = (int) place;
    // Beyond either end the outermost bin repeats, so the step out there counts as 0 and the cubic
    // arrives level. With no bins the limits of the clamp would cross, so callers must rule that
    // out.
    const auto at = [&] (int offset) { return bins[(size_t) std::clamp (index + offset, 0, (int) bins.size() - 1)]; };
    const float step = at (1) - at (0), t = place - (float) index;
    const float start = monotoneSlope (at (0) - at (-1), step), end = monotoneSlope (step, at (2) - at (1));

    // Hermite's cubic
    return at (0) + t * (start + t * (3.0f * step - 2.0f * start - end + t * (start + end - 2.0f * step)));
}
} // namespace

juce::Path makeCurveThrough (std::span<const float> ys, juce::Rectangle<float> area)
{
    constexpr float tolerance = 0.08f; // pixels
    constexpr float steepest = std::numeric_limits<float>::max();
    juce::Path curve;

    // A single height would make pointAt() divide by zero.
    if (ys.size() < 2)
        return curve;

    const auto pointAt = [&] (size_t i) {
        return juce::Point (area.getX() + area.getWidth() * (float) i / (float) (ys.size() - 1), ys[i]);
    };
    curve.startNewSubPath (pointAt (0));

    // The slopes with which a piece from the start passes all points so far; each point narrows them.
    size_t start = 0;
    float lowest = -steepest, highest = steepest;

    for (size_t i = 1; i < ys.size(); ++i)
    {
        const auto slopeTo = [&] (float y) { return (y - ys[start]) / (float) (i - start); };

        // The infinite limits let the first point after a start pass, so i - 1 lies beyond the old
        // start. For heights 0, 0, 0, 5 the limits have narrowed to 0.04 at the third point; the
        // slope 5 / 3 exceeds that, and a new piece starts there.
        if (slopeTo (ys[i]) < lowest || slopeTo (ys[i]) > highest)
        {
            start = i - 1;
            curve.lineTo (pointAt (start));
            lowest = -steepest;
            highest = steepest;
        }

        lowest = std::max (lowest, slopeTo (ys[i] - tolerance));
        highest = std::min (highest, slopeTo (ys[i] + tolerance));
    }

    curve.lineTo (pointAt (ys.size() - 1));
    return curve;
}

juce::Path closeCurve (juce::Path curve, juce::Rectangle<float> area, float baselineY)
{
    curve.lineTo (area.getRight(), baselineY);
    curve.lineTo (area.getX(), baselineY);
    curve.closeSubPath();
    return curve;
}

float readSpectrumColumn (std::span<const float> bins, float firstBin, float lastBin) noexcept
{
    if (bins.empty())
        return 0.0f;

    const float end = (float) (bins.size() - 1);
    const float first = std::clamp (firstBin, 0.0f, end), last = std::clamp (lastBin, first, end);
    // This covers columns without a whole bin: from 2.2 to 2.6 the loop below does not run and the
    // value at 2.4 stands. From 2.2 to 5.1 bins 3, 4 and 5 join in.
    float highest = interpolate (bins, 0.5f * (first + last));

    for (auto bin = (size_t) std::ceil (first); bin <= (size_t) last; ++bin)
        highest = std::max (highest, bins[bin]);

    return highest;
}

juce::Path makeSpectrumCurve (std::span<const float> levels,
                              float binWidthHz,
                              juce::Rectangle<float> area,
                              DecibelAxis axis,
                              juce::Range<float> frequencies)
{
    const float ratio = frequencies.getEnd() / frequencies.getStart();
    // On a logarithmic axis a pixel is a factor, not a width in Hz. This is the factor for half of
    // one, so dividing and multiplying by it reaches both edges of the column.
    const float halfColumn = std::pow (ratio, 0.5f / juce::jmax (1.0f, area.getWidth()));

    return makeCurve (area,
                      [&] (float place) {
                          // The first bin holds what doesn't move at all, which is no pitch.
                          const float bin = std::max (1.0f, frequencies.getStart() * std::pow (ratio, place) / binWidthHz);
                          return axis.clampedYOf (readSpectrumColumn (levels, bin / halfColumn, bin * halfColumn), area);
                      });
}

} // namespace halcyne
