// SPDX-License-Identifier: AGPL-3.0-or-later
#include "tools/paint/EngineMotifs.h"

#include "plugin/transformer/TransformerCatalogue.h"
#include "resources/Pictures.h"
#include "tools/paint/Picture.h"
#include "tools/paint/Relief.h"

#include <sstream>

namespace halcyne::paint
{

/** The size at which a picture covers its panel, at the scale and from the offset with which the panel draws it. */
static Vec2 sizeFor (const TransformerType& type)
{
    const auto& backdrop = type.backdrop;
    const auto needed = [&] (int panelSize, float offset) {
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
                 [=] (Vec2 p, float level) {
                     const float place =
                         clamp01 (0.08f + 0.80f * level + 0.22f * (p.x / panel.x - 0.5f) + 0.10f * fractal (p / 90.0f, 2));
                     return place < 0.5f ? blend (tertiary, primary, place * 2.0f) : blend (primary, secondary, place * 2.0f - 1.0f);
                 },
             .depth = motif.depth,
             .fineness = fineness,
             .origin = { type.backdrop.offsetX, type.backdrop.offsetY } };
}

/** The least lightness of a picture on which a caption has the usual minimum of contrast, 4.5. */
static float legibleLightness (const TransformerType& type, float cardTint)
{
    constexpr float caption = 0.098f, flare = 0.05f, contrast = 4.5f; // luminances, as contrast is usually measured
    const float opacity = resources::pictures::getShownOpacity (type.backdrop.opacity);
    const float card = mix (1.0f, toDisplay (luminance (rgb (type.colour))), cardTint);
    const float ground = toDisplay (contrast * (caption + flare) - flare);
    return std::cbrt (toLinear (clamp01 (card + (ground - card) / opacity)));
}

/** 1 in the rows of a panel where text stands: the title, the boxes under it, and the captions of three rows of knobs. */
static float textAt (float y)
{
    float text = 1.0f - smoothstep (42.0f, 60.0f, y);

    for (const float middle : { 98.0f, 156.0f, 214.0f })
        text = std::max (text, 1.0f - smoothstep (7.0f, 24.0f, std::abs (y - middle)));

    return text;
}

/** Makes a picture light enough for dark writing, and calm where it stands. White writing brings its own shadow. */
static void makeLegible (Canvas& canvas, const TransformerType& type, const Motif& motif, float fineness)
{
    constexpr float focusedTint = 0.55f, titleBottom = 17.0f, boxTop = 25.0f;
    constexpr float usual = 0.87f, lightest = 0.94f, deepestShade = 0.42f, calmShare = 0.5f, spare = 0.015f;
    const float relief = 0.17f / std::max (type.backdrop.opacity, 0.5f);
    const float needed = legibleLightness (type, std::max (motif.cardTint, focusedTint));
    const float body = std::clamp (needed + spare, usual, lightest);
    const float title = motif.titleGround > 0.0f ? motif.titleGround : body;

    canvas.change (
        [&] (Vec2 p, Vec3 colour) {
            const float y = p.y / fineness + type.backdrop.offsetY;
            const float middle = mix (title, body, smoothstep (titleBottom, boxTop, y));
            const float shade = (smoothstep (0.18f, 0.98f, lightness (colour)) - deepestShade) * mix (1.0f, calmShare, textAt (y));
            return withLightness (saturated (colour, 0.56f), std::min (middle + relief * shade, 0.99f));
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

/** What a picture takes from its engine's row of the catalogue. */
static std::string inputsOf (const TransformerType& type)
{
    const auto& [opacity, offsetX, offsetY, scale] = type.backdrop;
    std::ostringstream text;
    text << type.colour << ' ' << type.secondaryColour << ' ' << type.tertiaryColour << ' ' << type.panelWidth << ' ' << opacity
         << ' ' << resources::pictures::getShownOpacity (opacity) << ' ' << offsetX << ' ' << offsetY << ' ' << scale;
    return text.str();
}

Pictures enginePictures()
{
    Pictures result;

    for (const auto& type : transformerCatalogue)
        if (const auto* motif = findMotif (type.id))
            result.push_back ({ "engine_" + std::string (type.id) + (startsInside (type) ? ".png" : ".jpg"),
                                [&type, motif] { return paintEngine (type, *motif); },
                                inputsOf (type) });

    return result;
}

} // namespace halcyne::paint
