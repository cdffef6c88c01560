// SPDX-License-Identifier: AGPL-3.0-or-later
#include "tools/paint/EngineMotifs.h"

#include "plugin/transformer/TransformerCatalogue.h"
#include "tools/paint/Picture.h"
#include "tools/paint/Relief.h"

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
                 const float place =
                     clamp01 (0.08f + 0.80f * level + 0.22f * (p.x / panel.x - 0.5f) + 0.10f * fractal (p / 90.0f, 2));
                 return place < 0.5f ? blend (tertiary, primary, place * 2.0f) : blend (primary, secondary, place * 2.0f - 1.0f);
             },
             .depth = motif.depth,
             .fineness = fineness,
             .origin = { type.backdrop.offsetX, type.backdrop.offsetY } };
}

/** The lightness of a picture on which writing can be read both when it is dark and when the panel is in focus.

    The focused panel writes in white, on a card that has more of the engine's colour.
*/
static float legibleLightness (const TransformerType& type, float cardTint, float writing)
{
    constexpr float focusedTint = 0.55f, favourForDark = 1.2f, flare = 0.05f; // flare as contrast is usually measured
    const auto shown = [&] (float picture, float tint)
    {
        const float card = mix (1.0f, toDisplay (luminance (rgb (type.colour))), tint);
        return toLinear (mix (card, picture, type.backdrop.opacity)) + flare;
    };
    float low = 0.25f, high = 0.97f;

    for (int i = 0; i < 20; ++i)
    {
        const float middle = 0.5f * (low + high);
        const float dark = shown (middle, cardTint) / (writing + flare), white = (1.0f + flare) / shown (middle, focusedTint);
        (dark < favourForDark * white ? low : high) = middle;
    }

    return std::cbrt (toLinear (low));
}

/** Gives a picture the lightness that its panel's writing needs. */
static void makeLegible (Canvas& canvas, const TransformerType& type, const Motif& motif, float fineness)
{
    constexpr float titles = 0.040f, captions = 0.098f; // luminances of the two writings
    constexpr float titleBottom = 20.0f, captionTop = 40.0f;
    const float body = legibleLightness (type, motif.cardTint, captions);
    const float header = motif.titleGround > 0.0f ? motif.titleGround : legibleLightness (type, motif.cardTint, titles);
    const float contrast = 0.20f / std::max (type.backdrop.opacity, 0.4f);

    canvas.change (
        [&] (Vec2 p, Vec3 colour)
        {
            const float y = p.y / fineness + type.backdrop.offsetY;
            const float middle = mix (header, body, smoothstep (titleBottom, captionTop, y));
            const float shade = smoothstep (0.18f, 0.98f, lightness (colour)) - 0.42f;
            return withLightness (saturated (colour, 0.64f), std::min (middle + contrast * shade, 0.97f));
        });
}

/** Some panels show their picture beside or below bare card, into which it has to fade. */
static bool startsInside (const TransformerType& type)
{
    return type.backdrop.offsetX > 0.0f || type.backdrop.offsetY > 0.0f;
}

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
            result.push_back ({ "engine_" + std::string (type.id) + (startsInside (type) ? ".png" : ".jpg"),
                                [&type, motif] { return paintEngine (type, *motif); } });

    return result;
}

} // namespace halcyne::paint
