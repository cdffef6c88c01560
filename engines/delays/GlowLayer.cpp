// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/delays/GlowLayer.h"

namespace halcyne
{

namespace
{
// Mixes soft lights into a grid of coarse cells and enlarges the result in one go. start() must
// come first, as it sizes the cells that add() works on. The rectangle lit grows around what was
// touched, and paint() converts, stretches and draws just that part, since the images it keeps
// between calls may hold older content elsewhere.
constexpr int cellSize = 4;   // pixels
constexpr float reach = 1.5f; // radii

/** Lowered by what it has left at its reach, so that no edge shows. */
float bell (float radii) noexcept
{
    // exp (-1.389 * 1.5 * 1.5) is about 0.044, so atReach has to change along with steepness or
    // reach.
    constexpr float steepness = 1.389f, atReach = 0.044f;
    return std::max (std::exp (-steepness * radii * radii) - atReach, 0.0f) / (1.0f - atReach);
}
} // namespace

void GlowLayer::start (int width, int height)
{
    // One more cell for the remainder: 10 pixels give 10 / 4 + 1 = 3 cells.
    grid = { width / cellSize + 1, height / cellSize + 1 };
    cells.assign ((size_t) (grid.getWidth() * grid.getHeight()), Light (0.0f));
    across.resize ((size_t) grid.getWidth());
    lit = {};
}

void GlowLayer::add (juce::Point<float> centre, float radius, juce::Colour colour)
{
    centre /= (float) cellSize;
    radius /= (float) cellSize;
    const auto box = juce::Rectangle (centre, centre).expanded (reach * radius).getSmallestIntegerContainer().getIntersection (grid);
    const Light light (Light::vSIMDType { 255.0f, (float) colour.getRed(), (float) colour.getGreen(), (float) colour.getBlue() });
    lit = lit.getUnion (box);

    // A Gaussian in two dimensions is the product of two in one, so these factors serve for every
    // row of the box.
    for (int x = box.getX(); x < box.getRight(); ++x)
        across[(size_t) x] = colour.getFloatAlpha() * bell (((float) x + 0.5f - centre.x) / radius);

    for (int y = box.getY(); y < box.getBottom(); ++y)
    {
        const float down = bell (((float) y + 0.5f - centre.y) / radius);
        auto* row = cells.data() + y * grid.getWidth();

        // All four lanes move by the same weight, which leaves the colour premultiplied: half a
        // light of red 200 on an empty cell gives alpha 127.5 and red 100.
        for (int x = box.getX(); x < box.getRight(); ++x)
            row[x] += (light - row[x]) * (down * across[(size_t) x]);
    }
}

void GlowLayer::fillCoarseImage()
{
    const juce::Image::BitmapData pixels (coarse, juce::Image::BitmapData::writeOnly);

    for (int y = lit.getY(); y < lit.getBottom(); ++y)
    {
        for (int x = lit.getX(); x < lit.getRight(); ++x)
        {
            // The cast cuts off the fraction, so half is added to round; 255 becomes 255.5 and
            // still fits.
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
    const auto onScreen = [=] (juce::Rectangle<int> area) { return (area.toFloat() * (cellSize * scale)).toNearestIntEdges(); };
    const auto place = onScreen (lit);

    if (place.isEmpty())
        return;

    makeFit (coarse, grid);
    makeFit (fine, onScreen (grid));
    fillCoarseImage();

    auto part = fine.getClippedImage (place);
    stretcher.stretch (coarse.getClippedImage (lit), part);
    g.setOpacity (1.0f);
    // The place is in screen pixels, so the context's scale is undone after the move.
    g.drawImageTransformed (part, juce::AffineTransform::translation (place.getPosition()).scaled (1.0f / scale));
}

} // namespace halcyne
