// SPDX-License-Identifier: AGPL-3.0-or-later
#include "plugin/transformer/TransformerCatalogue.h"
#include "resources/paint/Picture.h"

namespace halcyne::paint
{

static constexpr int panelHeight = 226;

/** The size at which a picture covers its panel, at the scale and from the offset with which the panel draws it. */
static Vec2 sizeFor (const TransformerType& type)
{
    const auto& backdrop = type.backdrop;
    const auto needed = [&] (int panelSize, float offset)
    {
        const float shown = (float) panelSize - offset;
        int size = (int) (shown / backdrop.scale);

        while ((float) (int) ((float) size * backdrop.scale) < shown)
            ++size;

        return (float) size;
    };

    return { needed (type.panelWidth, backdrop.offsetX), needed (panelHeight, backdrop.offsetY) };
}

static juce::Image paintEngine (const TransformerType& type)
{
    // Twice the panel's own resolution is all that it can show; the rest is enlargement.
    constexpr float fineness = 2.0f;
    const auto size = sizeFor (type);
    const float unit = type.backdrop.scale * fineness;
    Canvas canvas ((int) (size.x * unit + 0.5f), (int) (size.y * unit + 0.5f));

    const auto primary = rgb (type.colour), secondary = rgb (type.secondaryColour), tertiary = rgb (type.tertiaryColour);
    canvas.shade (
        [&] (Vec2 p)
        {
            const float warp = fractal (p / 200.0f, 3);
            const auto colour = blend (blend (primary, secondary, clamp01 (0.5f + warp)), tertiary, clamp01 (0.5f + fractal (p / 170.0f + Vec2 { 9.0f, warp }, 3)));
            return mix (colour, Vec3 { 1.0f, 1.0f, 1.0f }, 0.45f);
        },
        1);

    return print (canvas.resized ((int) size.x, (int) size.y));
}

Pictures enginePictures()
{
    Pictures result;

    for (const auto& type : transformerCatalogue)
        if (juce::StringRef (type.id) != juce::StringRef ("exciter")) // its panel has a face of its own
            result.push_back ({ "engine_" + std::string (type.id) + ".jpg", [&type] { return paintEngine (type); } });

    return result;
}

} // namespace halcyne::paint
