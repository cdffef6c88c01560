// SPDX-License-Identifier: AGPL-3.0-or-later
#include "resources/paint/EngineMotifs.h"

#include "plugin/transformer/TransformerCatalogue.h"
#include "resources/paint/Picture.h"
#include "resources/paint/Relief.h"

namespace halcyne::paint
{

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

//==============================================================================
/** The motif in the engine's three colours, from its deepest places to its highest. */
static Relief reliefOf (const TransformerType& type, const Motif& motif, float fineness)
{
    const Vec2 panel { (float) type.panelWidth, (float) panelHeight };
    const auto primary = rgb (type.colour), secondary = rgb (type.secondaryColour), tertiary = rgb (type.tertiaryColour);

    return { .height = [panel, shape = motif.height] (Vec2 p) { return shape (p, panel); },
             .glass =
                 [=] (Vec2 p, float level)
             {
                 const float place = clamp01 (0.08f + 0.80f * level + 0.22f * (p.x / panel.x - 0.5f) + 0.10f * fractal (p / 90.0f, 2));
                 return place < 0.5f ? blend (tertiary, primary, place * 2.0f) : blend (primary, secondary, place * 2.0f - 1.0f);
             },
             .depth = motif.depth,
             .fineness = fineness,
             .origin = { type.backdrop.offsetX, type.backdrop.offsetY } };
}

/** Makes a picture as light as the dark writing over it needs, at the opacity with which the panel lays it on its card. */
static void makeLegible (Canvas& canvas, const TransformerType& type, const Motif& motif, float fineness)
{
    constexpr float darkestShown = 0.70f, lightest = 0.97f;
    const float opacity = type.backdrop.opacity;
    const float card = mix (1.0f, toDisplay (luminance (rgb (type.colour))), motif.cardTint);
    const float darkest = std::cbrt (toLinear (std::max (0.06f, (darkestShown - (1.0f - opacity) * card) / opacity)));

    canvas.change (
        [&] (Vec2 p, Vec3 colour)
        {
            // A title in the engine's own light colour wants a dark ground instead.
            const float y = p.y / fineness + type.backdrop.offsetY;
            const float header = motif.hasColouredTitle ? smoothstep (30.0f, 21.0f, y) : 0.0f;
            const float low = mix (darkest, 0.20f, header), high = mix (lightest, 0.42f, header);
            return withLightness (saturated (colour, 0.55f), mix (low, high, smoothstep (0.18f, 0.98f, lightness (colour))));
        });
}

/** Some panels show their picture beside or below bare card, into which it has to fade. */
static bool startsInside (const TransformerType& type) { return type.backdrop.offsetX > 0.0f || type.backdrop.offsetY > 0.0f; }

static juce::Image withSoftStart (const juce::Image& image, const TransformerType& type)
{
    auto result = image.convertedToFormat (juce::Image::ARGB);
    juce::Image::BitmapData bitmap (result, juce::Image::BitmapData::readWrite);
    const auto& backdrop = type.backdrop;

    for (int y = 0; y < bitmap.height; ++y)
        for (int x = 0; x < bitmap.width; ++x)
        {
            const float across = backdrop.offsetX > 0.0f ? smoothstep (0.0f, 110.0f, (float) x * backdrop.scale) : 1.0f;
            const float down = backdrop.offsetY > 0.0f ? smoothstep (0.0f, 26.0f, (float) y * backdrop.scale) : 1.0f;
            bitmap.setPixelColour (x, y, bitmap.getPixelColour (x, y).withAlpha (across * down));
        }

    return result;
}

static juce::Image paintEngine (const TransformerType& type, const Motif& motif)
{
    // Twice the panel's own resolution is all that it can show; the rest is enlargement.
    constexpr float fineness = 2.0f;
    const auto size = sizeFor (type);
    const float unit = type.backdrop.scale * fineness;
    auto canvas = carve (reliefOf (type, motif, fineness), (int) (size.x * unit + 0.5f), (int) (size.y * unit + 0.5f));
    makeLegible (canvas, type, motif, fineness);

    const auto image = print (canvas.resized ((int) size.x, (int) size.y));
    return startsInside (type) ? withSoftStart (image, type) : image;
}

Pictures enginePictures()
{
    Pictures result;

    for (const auto& type : transformerCatalogue)
        if (const auto* motif = findMotif (type.id))
            result.push_back ({ "engine_" + std::string (type.id) + (startsInside (type) ? ".png" : ".jpg"), [&type, motif] { return paintEngine (type, *motif); } });

    return result;
}

} // namespace halcyne::paint
