// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/reverbs/lustre/LustreLandscape.h"

namespace halcyne
{

namespace
{
// The scene has a size of its own, and is stretched over the area. Its glows are soft from side to side and end sharply
// at the ground, so its cells are wider than high.
constexpr float sceneWidth = 1000.0f, sceneHeight = 280.0f;
// A cell is 4 units wide and 2 high.
constexpr int numColumns = 250, numRows = 140;
constexpr juce::Point cellsPerUnit (numColumns / sceneWidth, numRows / sceneHeight);

constexpr juce::Point vanishingPoint (500.0f, 11.2f);
// Ten bands of 92 and a margin of 40 on either side fill the 1000 units of the scene.
constexpr float ground = 257.6f, margin = 40.0f, bandWidth = 92.0f, fullHeight = 100.0f;
// Decides both which glows are drawn and which frames count as silent, so isEmpty and the picture
// agree.
constexpr float faintest = 0.001f;

const juce::Colour zenith (0xff060810), depth (0xff020306);

// 0 for the first band and 1 for the last. It sets a band's colour, and makes higher bands taller
// and softer.
float placeOf (size_t band)
{
    return (float) band / (float) (LustreLandscape::numBands - 1);
}

juce::Colour colourOf (size_t band)
{
    auto rainbow = juce::ColourGradient::horizontal (juce::Colour (0xff2a4ed8), 0.0f, juce::Colour (0xffff5ab8), 1.0f);

    for (const auto& [place, colour] : { std::pair { 0.2, 0xff42d7ff }, { 0.4, 0xff70eaa0 }, { 0.55, 0xffffe165 }, { 0.75, 0xffff9442 } })
        rainbow.addColour (place, juce::Colour (colour));

    return rainbow.getColourAtPosition (placeOf (band));
}

/** A Gaussian bell over the cell with this index, cut off outside a stretch whose shares give its middle and its width. */
float bellOver (int cell, float start, float length, float middle, float deviation)
{
    // The part of the cell that lies inside the stretch, which smooths its ends: a long stretch
    // that starts at 3.25 covers 0.75 of cell 3.
    const float cover = std::clamp (std::min ((float) cell + 1.0f, start + length) - std::max ((float) cell, start), 0.0f, 1.0f);
    // Where the middle of the cell lies along the stretch, as a share of its length, which must
    // not be zero.
    const float along = std::clamp (((float) cell + 0.5f - start) / length, 0.0f, 1.0f);
    return cover * std::exp (-0.5f * juce::square ((along - middle) / deviation));
}
} // namespace

void LustreLandscape::push (const Levels& levels)
{
    std::shift_right (history.begin(), history.end(), 1);
    history.front() = levels;
    // Counts silent frames in a row. Once there are as many as the history holds, nothing in it
    // can be seen; a single louder frame starts the count again.
    numSilentFrames = std::ranges::max (levels) < faintest ? numSilentFrames + 1 : 0;
}

void LustreLandscape::paint (juce::Graphics& g, juce::Rectangle<int> area)
{
    // The fine image is made in physical pixels, and scaled back when it is drawn, so that it
    // stays sharp on dense screens.
    const float scale = g.getInternalContext().getPhysicalPixelScaleFactor();
    const auto pixels = (area.withZeroOrigin().toFloat() * scale).toNearestInt();

    if (pixels.isEmpty())
        return;

    // Also true at the first paint, when there is no image yet, so the ridge has its size before
    // anything is drawn into it.
    if (fine.getBounds() != pixels)
    {
        fine = { juce::Image::ARGB, pixels.getWidth(), pixels.getHeight(), false, juce::SoftwareImageType() };
        coarse = { juce::Image::ARGB, numColumns, numRows, false, juce::SoftwareImageType() };
        ridge.resize (numColumns * numRows);
    }

    // Only the lights need clearing here, as the ridge was left empty by the last band of the
    // paint before.
    lights.assign (ridge.size(), {});

    for (size_t band = 0; band < numBands; ++band)
    {
        juce::Rectangle<int> cells;

        // Glows of one band compete in the ridge, while different bands add up in the lights. So a
        // band has to be finished before the next one begins.
        for (size_t age = 0; age < numFrames; ++age)
            if (history[age][band] >= faintest)
                cells = cells.getUnion (addGlowToRidge (band, age));

        addRidgeToLights (band, cells);
    }

    fillCoarseImage();
    stretcher.stretch (coarse, fine);
    g.setOpacity (1.0f);
    g.drawImageTransformed (fine, juce::AffineTransform::scale (1.0f / scale).translated (area.getPosition()));
}

/** Returns the cells that it has touched. Within a band the brightest glow wins. */
juce::Rectangle<int> LustreLandscape::addGlowToRidge (size_t band, size_t age)
{
    // The foot moves evenly towards the vanishing point, but size and brightness fall faster: at
    // age 60 the distance is 0.5 and the nearness 0.25.
    const float distance = (float) age / (float) numFrames, nearness = 1.0f / (1.0f + 6.0f * distance);
    // At full level the newest glow is 130 units high in the first band and 190 in the last.
    const float height = fullHeight * history[age][band] * nearness * (1.3f + 0.6f * placeOf (band));

    if (height < 1.0f)
        return {};

    const juce::Point front (margin + bandWidth * ((float) band + 0.5f), ground);
    const auto foot = front + (vanishingPoint - front) * distance;
    // Reaches a whole band width to either side of the foot, so neighbouring ridges overlap.
    const juce::Rectangle glow (foot.translated (-bandWidth * nearness, -height) * cellsPerUnit,
                                foot.translated (bandWidth * nearness, 0.0f) * cellsPerUnit);
    // Clipping keeps the writes inside the grid. The front glow of the first band, for one, starts
    // at -6 units.
    const auto cells = glow.getSmallestIntegerContainer().getIntersection ({ numColumns, numRows });
    const float alpha = 0.85f * std::pow (nearness, 1.4f);
    // The bell is a product of one across and one down, so the first is worked out once for all
    // rows. Only the first cells.getWidth() entries are filled.
    std::array<float, numColumns> across;

    for (int x = 0; x < cells.getWidth(); ++x)
        across[(size_t) x] = alpha * bellOver (cells.getX() + x, glow.getX(), glow.getWidth(), 0.5f, 0.18f);

    for (int y = cells.getY(); y < cells.getBottom(); ++y)
    {
        // The peak is at 0.85 of the height, so at the ground the light is still at about 0.79 in
        // the first band, and ends there abruptly.
        const float down = bellOver (y, glow.getY(), glow.getHeight(), 0.85f, 0.22f + 0.1f * placeOf (band));
        auto* row = ridge.data() + y * numColumns + cells.getX();

        for (int x = 0; x < cells.getWidth(); ++x)
            row[x] = std::max (row[x], down * across[(size_t) x]);
    }

    return cells;
}

/** Leaves the ridge empty for the next band. */
void LustreLandscape::addRidgeToLights (size_t band, juce::Rectangle<int> cells)
{
    const auto colour = colourOf (band);
    const float red = colour.getRed(), green = colour.getGreen(), blue = colour.getBlue();

    for (int y = cells.getY(); y < cells.getBottom(); ++y)
    {
        for (int x = cells.getX(); x < cells.getRight(); ++x)
        {
            const auto cell = (size_t) (y * numColumns + x);
            const float share = std::exchange (ridge[cell], 0.0f);
            auto& light = lights[cell];
            // Colours add up and may pass 255, but the cover is only that of the strongest band.
            // It says how much of the night is hidden.
            light = { light.red + red * share, light.green + green * share, light.blue + blue * share, std::max (light.cover, share) };
        }
    }
}

void LustreLandscape::fillCoarseImage()
{
    const juce::Image::BitmapData pixels (coarse, juce::Image::BitmapData::writeOnly);

    for (int y = 0; y < numRows; ++y)
    {
        const auto night = zenith.interpolatedWith (depth, (float) y / (float) numRows).getPixelARGB();
        // The cast relies on the ARGB format that paint gives the coarse image.
        auto* row = reinterpret_cast<juce::PixelARGB*> (pixels.getLinePointer (y));

        for (int x = 0; x < numColumns; ++x)
        {
            const auto& light = lights[(size_t) (y * numColumns + x)];
            const auto over = [&] (float part, juce::uint8 behind) {
                // With a cover of 0.5, a part of 100 over a night of 6 gives 103. The cap stops
                // bright overlaps from wrapping round to dark.
                return (juce::uint8) std::min ((int) (part + (1.0f - light.cover) * behind), 255);
            };
            row[x].setARGB (
                255, over (light.red, night.getRed()), over (light.green, night.getGreen()), over (light.blue, night.getBlue()));
        }
    }
}

} // namespace halcyne
