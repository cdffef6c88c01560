// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/delays/GlowLayer.h"

namespace halcyne
{

namespace
{
constexpr int cellSize = 4;   // pixels
constexpr float reach = 1.5f; // radii

/** Lowered by what it has left at its reach, so that no edge shows. */
float bell (float radii) noexcept
{
    constexpr float steepness = 1.389f, atReach = 0.044f;
    return std::max (std::exp (-steepness * radii * radii) - atReach, 0.0f) / (1.0f - atReach);
}
} // namespace

void GlowLayer::start (int width, int height)
{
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

void GlowLayer::paint (juce::Graphics& g)
{
    if (lit.isEmpty())
        return;

    if (image.getBounds() != grid)
        image = { juce::Image::ARGB, grid.getWidth(), grid.getHeight(), false, juce::SoftwareImageType() };

    {
        const juce::Image::BitmapData pixels (image, juce::Image::BitmapData::writeOnly);

        for (int y = 0, i = 0; y < grid.getHeight(); ++y)
        {
            for (int x = 0; x < grid.getWidth(); ++x)
            {
                const auto part = [cell = cells[(size_t) i++] + 0.5f] (size_t index) { return (juce::uint8) cell.get (index); };
                reinterpret_cast<juce::PixelARGB*> (pixels.getPixelPointer (x, y))->setARGB (part (0), part (1), part (2), part (3));
            }
        }
    }

    const juce::Graphics::ScopedSaveState state (g);
    g.reduceClipRegion (lit * cellSize);
    g.setOpacity (1.0f);
    g.drawImageTransformed (image, juce::AffineTransform::scale ((float) cellSize));
}

} // namespace halcyne
