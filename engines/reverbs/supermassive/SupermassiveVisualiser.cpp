// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/reverbs/supermassive/SupermassiveVisualiser.h"

#include "engines/reverbs/shared/Liveliness.h"
#include "resources/Pictures.h"
#include "theme/DrawingBasics.h"
#include "theme/PicturePixels.h"

namespace halcyne
{

namespace
{
// Animates sparks along ribbons laid out once in the constructor, over a picture that brightens
// with the sound. Each frame `advanceFrame` follows the core's output level and moves `time` on,
// and `paint` derives every position from `time`, so the sparks keep no positions of their own.
// For each ribbon in use, `bend` gives the curve of the moment and `addSpark` puts heads and
// trails into `lights`, which must be started before and painted after.
constexpr int fewestRibbons = 6, numTrailDots = 3;
} // namespace

SupermassiveVisualiser::SupermassiveVisualiser (DesignSystem& themeToUse, const SupermassiveTransformer& engineToShow)
    : EngineVisualiser (themeToUse, engineToShow), engine (engineToShow),
      picture (loadPicture (resources::pictures::supermassiveVisualiser))
{
    juce::Random random (4242); // the same ribbons every time

    for (auto& ribbon : ribbons)
    {
        for (auto& anchor : ribbon.anchors)
            anchor = { random.nextFloat(), random.nextFloat() };

        ribbon.phase = 6.28f * random.nextFloat();
        ribbon.speed = 0.3f + 0.7f * random.nextFloat();

        // The offsets lie a twelfth, about 0.083, apart, so a jitter of up to 0.02 can't make two
        // sparks change places.
        for (size_t i = 0; i < ribbon.sparks.size(); ++i)
            ribbon.sparks[i] = { .offset = (float) i / (float) ribbon.sparks.size() + 0.02f * random.nextFloat(),
                                 .size = 2.5f + 5.0f * random.nextFloat(),
                                 .brightness = 0.5f + 0.5f * random.nextFloat() };
    }
}

bool SupermassiveVisualiser::advanceFrame()
{
    level = followLevel (level, std::min (3.5f * engine.getCore().getOutputLevel(), 1.0f), 0.18f, 0.18f);
    // A long delay slows the drift: the step is 0.001 at 2000 ms and nearly 0.004 at 10 ms. Full
    // level adds 0.025, far more than either.
    time += 0.001 + 0.003 * (1.0f - engine.getSettings().delay / SupermassiveCore::longestMilliseconds) + 0.025 * level;
    return true;
}

void SupermassiveVisualiser::paint (juce::Graphics& g)
{
    const auto settings = engine.getSettings();
    const float presence = 0.5f * level + 0.15f * settings.feedback;
    // Density 0 shows 6 ribbons, 0.5 shows 12 and 1 shows 18. The small addition keeps a sum just
    // below a whole number from losing a ribbon to the cast.
    const auto numRibbons = (size_t) (fewestRibbons + (float) (ribbons.size() - fewestRibbons) * settings.density + 0.001f);

    paintPicture (g, 0.3f + presence);
    lights.start (getWidth(), getHeight());

    for (const auto& ribbon : std::span (ribbons).first (numRibbons))
    {
        const auto curve = bend (ribbon, settings.warp);

        for (const auto& spark : ribbon.sparks)
        {
            const auto along = (float) std::fmod (0.5 * ribbon.speed * time + spark.offset, 1.0);
            // Sparks fade over the last 8 % at either end, which hides their jump from the end
            // back to the start. At 0.04 this is 0.5, and squared it leaves a quarter of the
            // brightness.
            const float fromEnds = std::min (std::min (along, 1.0f - along) / 0.08f, 1.0f);

            if (const float alpha = (0.2f + presence) * spark.brightness * fromEnds * fromEnds; alpha >= 0.005f)
                addSpark (curve, spark, along, alpha);
        }
    }

    lights.paint (g);
}

void SupermassiveVisualiser::paintPicture (juce::Graphics& g, float opacity)
{
    const float scale = g.getInternalContext().getPhysicalPixelScaleFactor();
    const auto pixels = (getLocalBounds().toFloat() * scale).toNearestInt();

    if (! picture.isValid() || pixels.isEmpty())
        return;

    // Scaling is costly, so the result is kept until the size in physical pixels changes. Halving
    // first to about twice the width lets the last step shrink without skipping pixels.
    if (fittedPicture.getBounds() != pixels)
        fittedPicture = halveDownTo (picture, 2 * pixels.getWidth())
                            .rescaled (pixels.getWidth(), pixels.getHeight())
                            .convertedToFormat (juce::Image::ARGB);

    g.setOpacity (opacity);
    g.drawImageTransformed (fittedPicture, juce::AffineTransform::scale (1.0f / scale));
}

SupermassiveVisualiser::Curve SupermassiveVisualiser::bend (const Ribbon& ribbon, float warp) const
{
    // The sines run at different rates, so a ribbon takes long to repeat its shape.
    const double t = ribbon.speed * time;
    const auto sine = [&] (double rate, double lead = 0.0) { return (float) std::sin (rate * t + ribbon.phase + lead); };
    const auto cosine = [&] (double rate, double lead = 0.0) { return (float) std::cos (rate * t + ribbon.phase + lead); };

    Curve curve { { { sine (0.5), cosine (0.7) + 0.4f * sine (1.9) },
                    { sine (0.9, 1.0) + 0.3f * cosine (2.3), cosine (1.1, 1.0) + 0.35f * sine (2.7) },
                    { cosine (0.8, 2.0) + 0.3f * sine (2.1), sine (1.0, 2.0) + 0.35f * cosine (2.5) },
                    { cosine (0.6, 3.0), sine (0.8, 3.0) + 0.4f * cosine (2.0) } } };

    // Without warp the ribbon rests on its anchors; at full warp a point strays by at most 0.12 *
    // 1.4, about 17 % of the picture.
    for (size_t i = 0; i < curve.size(); ++i)
        curve[i] = (ribbon.anchors[i] + curve[i] * (0.12f * warp)) * juce::Point (getWidth(), getHeight()).toFloat();

    return curve;
}

void SupermassiveVisualiser::addSpark (const Curve& curve, const Spark& spark, float along, float alpha)
{
    // Brighter sparks are longer and thinner: per unit of size, 4 by 0.4 at brightness 1, but 2.75
    // by 0.6 at 0.5.
    const auto headRadii =
        juce::Point (1.5f + 2.5f * spark.brightness, 0.8f - 0.4f * spark.brightness) * (spark.size * (0.8f + 1.2f * level));
    const float tilt = 0.04f * (spark.size - 5.0f);
    const auto haloColour = secondary.brighter (0.5f);

    // From the tail to the head, so that the head covers its trail.
    for (int dot = numTrailDots; dot >= 0; --dot)
    {
        // Just after the start of the ribbon the trail would lie before it, so it wraps to the
        // end, where the head's own fading keeps it faint.
        const float t = wrapPhase (along - 0.015f * (float) dot);
        const float dotAlpha = alpha * (dot == 0 ? 1.0f : 0.5f - 0.12f * (float) dot);
        const auto radii = headRadii * (dot == 0 ? 1.0f : 0.6f - 0.15f * (float) dot);

        // De Casteljau's construction, whose last line is the tangent.
        const auto between = [t] (juce::Point<float> a, juce::Point<float> b) { return a + (b - a) * t; };
        const auto middle = between (curve[1], curve[2]);
        const auto behind = between (between (curve[0], curve[1]), middle), ahead = between (middle, between (curve[2], curve[3]));
        const auto place = between (behind, ahead);
        const float angle = std::atan2 (ahead.y - behind.y, ahead.x - behind.x) + tilt;

        lights.addEllipse (place, radii * juce::Point (1.3f, 1.8f), angle, fadedTo (haloColour, 0.2f * dotAlpha));
        lights.addEllipse (place, radii, angle, fadedTo (secondary, dotAlpha));
    }
}

} // namespace halcyne
