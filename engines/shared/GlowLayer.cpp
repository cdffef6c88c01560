// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/shared/GlowLayer.h"

namespace halcyne
{

namespace
{
// Collects soft shapes in a coarse grid of cells and enlarges the result onto the screen. `start`
// must come first in a frame, as it sizes and clears the grid; then each shape blends its cells
// towards its colour, later ones over earlier ones, and `paint` shows the outcome. Shapes are
// given in the component's units and worked out in cells. `touch` crops each one to the grid and
// widens `lit`, the area to which the work of painting is confined.
constexpr float bellReach = 1.5f; // radii

/** Lowered by what it has left at its reach, so that no edge shows. */
float bell (float radii) noexcept
{
    // At 1.5 radii the exponential is exp (-3.125), about 0.044. Taking that away ends the bell at
    // 0 there, and the division brings its middle back to 1.
    constexpr float steepness = 1.389f, atReach = 0.044f;
    return std::max (std::exp (-steepness * radii * radii) - atReach, 0.0f) / (1.0f - atReach);
}

/** How much of a cell a stripe covers, by the distance between their middles. */
float coverOfStripe (float distance, float width) noexcept
{
    // A stripe 3 wide covers a cell fully at distance 0, half at 1.5 and not at all from 2 on. One
    // only 0.4 wide never covers more than 0.4.
    return std::max (std::min ({ 0.5f * (width + 1.0f) - std::abs (distance), width, 1.0f }), 0.0f);
}

/** An ellipse around the origin, cut into rows. */
class EllipseRows
{
public:
    /** Takes the direction of the first radius as a vector of length 1. */
    EllipseRows (juce::Point<float> radii, juce::Point<float> axis) noexcept
    {
        // The squares of the half width and the half height of a turned ellipse add up to the same
        // sum as those of its radii, so one follows from the other.
        const float first = radii.x * radii.x, second = radii.y * radii.y;
        const float heightSquared = first * axis.y * axis.y + second * axis.x * axis.x;
        reach = { std::sqrt (first + second - heightSquared), std::sqrt (heightSquared) };
        // The middles of the rows lie on a straight line through the centre, and this is its shift
        // per unit of height. An ellipse along the x axis has none. Both divisions need radii
        // above 0.
        slant = (first - second) * axis.x * axis.y / heightSquared;
        widthPerHeight = radii.x * radii.y / heightSquared;
    }

    /** Where the row at this height is inside it; empty above and below. */
    juce::Range<float> at (float y) const noexcept
    {
        const float half = widthPerHeight * std::sqrt (std::max (reach.y * reach.y - y * y, 0.0f));
        return { slant * y - half, slant * y + half };
    }

    juce::Point<float> reach;

private:
    float slant, widthPerHeight;
};
} // namespace

GlowLayer::Light GlowLayer::lightOf (juce::Colour colour) noexcept
{
    // The colour's own alpha is left out, and the shapes put it into their blending weight
    // instead. Blending from 0 then yields premultiplied values: a weight of 0.5 gives an alpha of
    // 127.5 and half of each colour.
    const auto pixel = colour.getNonPremultipliedPixelARGB();
    return Light::vSIMDType { 255.0f, (float) pixel.getRed(), (float) pixel.getGreen(), (float) pixel.getBlue() };
}

juce::Rectangle<int> GlowLayer::touch (juce::Point<float> centre, juce::Point<float> reach) noexcept
{
    // The loops over the box index `cells` without further checks, so the cropping must happen
    // here.
    const auto box = juce::Rectangle (centre - reach, centre + reach).getSmallestIntegerContainer().getIntersection (grid);
    lit = lit.getUnion (box);
    return box;
}

void GlowLayer::start (int width, int height)
{
    // The division rounds down, so one more cell covers the rest at the right and bottom edges.
    grid = { width / (int) cellSize + 1, height / (int) cellSize + 1 };
    cells.assign ((size_t) (grid.getWidth() * grid.getHeight()), Light (0.0f));
    across.resize ((size_t) grid.getWidth());
    lit = {};
}

void GlowLayer::add (juce::Point<float> centre, float radius, juce::Colour colour)
{
    centre /= cellSize;
    radius /= cellSize;
    const auto box = touch (centre, { bellReach * radius, bellReach * radius });
    const auto light = lightOf (colour);

    // A round bell is nearly the product of one across and one down, so the exponentials are
    // worked out once per column and once per row, not for each cell.
    for (int x = box.getX(); x < box.getRight(); ++x)
        across[(size_t) x] = colour.getFloatAlpha() * bell (((float) x + 0.5f - centre.x) / radius);

    for (int y = box.getY(); y < box.getBottom(); ++y)
    {
        const float down = bell (((float) y + 0.5f - centre.y) / radius);
        auto* row = cells.data() + y * grid.getWidth();

        for (int x = box.getX(); x < box.getRight(); ++x)
            row[x] += (light - row[x]) * (down * across[(size_t) x]);
    }
}

void GlowLayer::addLine (juce::Line<float> line, float thickness, juce::Colour colour)
{
    const auto span = (line.getEnd() - line.getStart()) / cellSize, centre = (line.getStart() + line.getEnd()) * (0.5f / cellSize);
    const float length = std::sqrt (span.getDotProduct (span)), width = thickness / cellSize, alpha = colour.getFloatAlpha();

    // A line without length has no direction, and the division below would fail.
    if (length <= 0.0f)
        return;

    const auto along = span / length, sideways = juce::Point (-along.y, along.x);
    const auto box =
        touch (centre,
               juce::Point (std::abs (span.x) + std::abs (sideways.x) * width, std::abs (span.y) + std::abs (sideways.y) * width)
                   * 0.5f);
    const auto light = lightOf (colour);

    for (int y = box.getY(); y < box.getBottom(); ++y)
    {
        auto* row = cells.data() + y * grid.getWidth();

        for (int x = box.getX(); x < box.getRight(); ++x)
        {
            const auto offset = juce::Point ((float) x + 0.5f, (float) y + 0.5f) - centre;
            // The product of a stripe as long as the line and one as wide as it, at right angles,
            // is a bar with soft edges.
            row[x] += (light - row[x])
                      * (alpha * coverOfStripe (offset.getDotProduct (along), length)
                         * coverOfStripe (offset.getDotProduct (sideways), width));
        }
    }
}

void GlowLayer::addEllipse (juce::Point<float> centre, juce::Point<float> radii, float angle, juce::Colour colour)
{
    centre /= cellSize;
    radii /= cellSize;

    if (radii.x <= 0.0f || radii.y <= 0.0f)
        return;

    // Its edge fades out over one cell. What is thinner than that is drawn as thick, and fainter.
    constexpr float thinnest = 0.51f;
    // A radius of 0.255 cells is drawn as 0.51 at half the alpha.
    const float alpha = colour.getFloatAlpha() * std::min (radii.x / thinnest, 1.0f) * std::min (radii.y / thinnest, 1.0f);
    radii = { std::max (radii.x, thinnest), std::max (radii.y, thinnest) };

    const juce::Point axis (std::cos (angle), std::sin (angle)), perRadius (1.0f / radii.x, 1.0f / radii.y);
    // Beyond `outer` nothing is covered, and within `inner` all is, so just the cells between them
    // need the costly `coverAt`. The least radius of 0.51 leaves `inner` 0.01, which keeps its
    // divisions valid.
    const EllipseRows outer (radii.translated (0.5f, 0.5f), axis), inner (radii.translated (-0.5f, -0.5f), axis);
    const auto box = touch (centre, outer.reach);
    const auto light = lightOf (colour);

    // The distance from the edge is about the ellipse's equation over its gradient.
    const auto coverAt = [&] (juce::Point<float> offset) {
        // Turned onto the ellipse's axes and divided by its radii, an offset on the edge has
        // length 1.
        const auto unit = juce::Point (offset.x * axis.x + offset.y * axis.y, offset.y * axis.x - offset.x * axis.y) * perRadius;
        const auto gradient = unit * perRadius;
        const float radius = std::sqrt (unit.getDotProduct (unit)) + 1.0e-6f;
        // For a circle this is 0.5 minus the distance outside the edge: with radius 3, a cell 2.5
        // away gets 1, one 3 away 0.5 and one 3.5 away 0. The tiny additions avoid 0 / 0 at the
        // centre, where the result is still 1.
        return std::clamp (0.5f - radius * (radius - 1.0f) / (std::sqrt (gradient.getDotProduct (gradient)) + 1.0e-6f), 0.0f, 1.0f);
    };

    for (int y = box.getY(); y < box.getBottom(); ++y)
    {
        const float down = (float) y + 0.5f - centre.y;
        // Gives the first cell whose middle is not left of the offset, kept within the box.
        const auto columnAt = [&] (float offset) { return std::clamp ((int) (centre.x + offset + 0.5f), box.getX(), box.getRight()); };
        const auto all = outer.at (down), solid = inner.at (down);
        auto* row = cells.data() + y * grid.getWidth();
        int x = columnAt (all.getStart());

        // Goes on from where `x` stands, so edge, inside and edge follow each other and no cell is
        // blended twice. In a row that misses `inner`, the last call fills the whole width.
        const auto fillEdge = [&] (int end) {
            for (; x < end; ++x)
                row[x] += (light - row[x]) * (alpha * coverAt ({ (float) x + 0.5f - centre.x, down }));
        };

        if (! solid.isEmpty())
        {
            fillEdge (columnAt (solid.getStart()));

            for (const int end = columnAt (solid.getEnd()); x < end; ++x)
                row[x] += (light - row[x]) * alpha;
        }

        fillEdge (columnAt (all.getEnd()));
    }
}

void GlowLayer::fillCoarseImage()
{
    // Cells outside `lit` keep what an earlier frame left in the image, so `paint` may take just
    // the lit part of it.
    const juce::Image::BitmapData pixels (coarse, juce::Image::BitmapData::writeOnly);

    for (int y = lit.getY(); y < lit.getBottom(); ++y)
    {
        for (int x = lit.getX(); x < lit.getRight(); ++x)
        {
            // The half makes the cast round to the nearest value.
            const auto cell = cells[(size_t) (y * grid.getWidth() + x)] + 0.5f;
            const auto part = [&] (size_t index) { return (juce::uint8) cell.get (index); };
            reinterpret_cast<juce::PixelARGB*> (pixels.getPixelPointer (x, y))->setARGB (part (0), part (1), part (2), part (3));
        }
    }
}

void GlowLayer::paint (juce::Graphics& g)
{
    const auto makeFit = [] (juce::Image& image, juce::Rectangle<int> bounds) {
        if (image.getBounds() != bounds)
            image = { juce::Image::ARGB, bounds.getWidth(), bounds.getHeight(), true, juce::SoftwareImageType() };
    };

    // Enlarged to the screen's own pixels, it is drawn by plain copying.
    const float scale = g.getInternalContext().getPhysicalPixelScaleFactor();
    // The grid and its lit part go through the same rounding, so the lit part fits within `fine`.
    const auto onScreen = [&] (juce::Rectangle<int> area) { return (area.toFloat() * (cellSize * scale)).toNearestIntEdges(); };
    const auto place = onScreen (lit);

    if (place.isEmpty())
        return;

    makeFit (coarse, grid);
    makeFit (fine, onScreen (grid));
    fillCoarseImage();

    // A clipped image shares its pixels with the whole, so stretching into it writes to `fine`
    // without new memory.
    auto part = fine.getClippedImage (place);
    stretcher.stretch (coarse.getClippedImage (lit), part);
    g.setOpacity (1.0f);
    // The move is in physical pixels, so it comes before the scaling, which undoes the context's
    // own and leaves one pixel on one.
    g.drawImageTransformed (part, juce::AffineTransform::translation (place.getPosition()).scaled (1.0f / scale));
}

} // namespace halcyne
