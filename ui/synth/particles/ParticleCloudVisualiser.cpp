// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/synth/particles/ParticleCloudVisualiser.h"

#include "synth/sources/particles/ParticleEngine.h"
#include "theme/DrawingBasics.h"
#include "ui/synth/particles/ParticleColours.h"

namespace halcyne
{

namespace
{
// Draws the particles of a ParticleEngine as a cloud in a box seen in perspective, with pan
// across, pitch upwards and age as depth. Each particle is born at the back, where the emitter is,
// and flies to the front as its progress goes from 0 to 1. advanceFrame() counts frames, which
// slowly swing the camera. paint() draws floor, emitter, particles and texts in that order;
// collectDots() must run before the last two, as both use its list.
const RegisteredSourceVisualiser registration (SourceType::particles, makeSourceView<ParticleCloudVisualiser>);

/** MIDI notes 24 to 96 fill the box. */
float getHeightOfNote (float note)
{
    // Note 60 lies in the middle at 0, and 24 and 96 at -1 and 1. Notes beyond are held at the
    // edge.
    return juce::jlimit (-1.0f, 1.0f, (note - 60.0f) / 36.0f);
}
} // namespace

/** Looks at a box whose x and y run from -1 to 1, and whose z from -0.5, the front, to 0.5. */
class ParticleCloudVisualiser::Camera
{
public:
    struct Spot
    {
        juce::Point<float> point;
        float scale;
    };

    Camera (juce::Rectangle<float> a, float angle)
        : halfWidth (0.62f * a.getWidth()), halfHeight (0.6f * a.getHeight()), area (a), cosine (std::cos (angle)), sine (std::sin (angle))
    {
    }

    Spot project (float x, float y, float z) const
    {
        // Seen straight on, the front has depth 0 and scale 1 / 0.55, about 1.82; the back has
        // depth 1 and scale 1 / 2.45, about 0.41. The limits keep the divisor between 0.55 and
        // 2.83, so it cannot reach zero when the box is turned.
        const float scale = 1.0f / (juce::jlimit (0.0f, 1.2f, z * cosine + x * sine + 0.5f) * 1.9f + 0.55f);
        // Moves distant points down and near ones up, by about 6 and 8 percent of the height at
        // the two ends. The y axis is negated below because it points down on screen.
        const float sinking = 0.1f * area.getHeight() * (1.0f - scale);
        return { area.getCentre().translated ((x * cosine - z * sine) * halfWidth * scale, sinking - y * halfHeight * scale), scale };
    }

    Spot project (const ParticleDisplay::Dot& dot, float progress) const
    {
        const float pan = std::lerp ((float) dot.panAtBirth, (float) dot.panAtDeath, progress);
        const float pitch = std::lerp ((float) dot.pitchAtBirth, (float) dot.pitchAtDeath, progress);
        // Pan 0 to 1 becomes x from -1 to 1, and progress 0 to 1 becomes z from 0.5 at the back to
        // -0.5 at the front.
        return project (2.0f * pan - 1.0f, getHeightOfNote (pitch), 0.5f - progress);
    }

    const float halfWidth, halfHeight;

private:
    const juce::Rectangle<float> area;
    const float cosine, sine;
};

ParticleCloudVisualiser::ParticleCloudVisualiser (const SourceViewContext& context)
    : display (dynamic_cast<const ParticleEngine&> (context.source).getDisplay())
{
}

bool ParticleCloudVisualiser::advanceFrame()
{
    ++frame;
    return true;
}

void ParticleCloudVisualiser::collectDots()
{
    dots.clear();

    for (const auto& dot : display.dots)
        if (const float progress = dot.progress; progress >= 0.0f)
            dots.push_back ({ juce::jmin (progress, 1.0f), &dot });

    // The least advanced come first, being farthest away, so nearer particles are painted over
    // them.
    std::ranges::sort (dots, {}, &LiveDot::progress);
}

void ParticleCloudVisualiser::paint (juce::Graphics& g)
{
    const auto area = getLocalBounds().reduced (4).toFloat();
    // Swings by 0.12 radians to either side, once in about 571 frames.
    const Camera camera (area, 0.12f * (float) std::sin (0.011 * frame));

    g.setColour (juce::Colour (0xff04060b));
    g.fillRect (area);
    g.reduceClipRegion (area.toNearestInt());
    drawFloor (g, camera);
    drawEmitter (g, camera);
    collectDots();

    for (const auto dot : dots)
        drawParticle (g, camera, dot);

    drawTexts (g, area);
}

void ParticleCloudVisualiser::drawFloor (juce::Graphics& g, const Camera& camera) const
{
    constexpr int numCells = 8;
    g.setColour (juce::Colours::white.withAlpha (0.05f));

    for (int i = 0; i <= numCells; ++i)
    {
        // Nine lines in each direction. z runs from -0.5 to 0.5 and x from -1 to 1, so one index
        // serves both.
        const float z = (float) i / numCells - 0.5f, x = 2.0f * z;
        g.drawLine ({ camera.project (-1.0f, -1.0f, z).point, camera.project (1.0f, -1.0f, z).point });
        g.drawLine ({ camera.project (x, -1.0f, -0.5f).point, camera.project (x, -1.0f, 0.5f).point });
    }
}

void ParticleCloudVisualiser::drawEmitter (juce::Graphics& g, const Camera& camera) const
{
    const auto [centre, scale] = camera.project (0.0f, getHeightOfNote (display.centre), 0.5f);
    // The lower limits keep the ellipse visible when the spread or the range is zero. It stops
    // growing at a spread of 0.9 and a range of 5.
    const auto ellipse = juce::Rectangle (camera.halfWidth * scale * juce::jlimit (0.1f, 1.0f, display.panSpread + 0.1f),
                                          camera.halfHeight * scale * juce::jlimit (0.05f, 1.0f, display.range / 5.0f))
                             .withCentre (centre);
    const float activity = display.isActive ? juce::jlimit (0.0f, 1.0f, display.rate / 200.0f) : 0.0f;

    g.setColour (particleColours::accent.withAlpha (0.06f + 0.18f * activity));
    g.fillEllipse (ellipse);
    g.setColour (particleColours::accent.withAlpha (0.25f));
    g.drawEllipse (ellipse, 1.0f);
}

void ParticleCloudVisualiser::drawParticle (juce::Graphics& g, const Camera& camera, LiveDot live) const
{
    constexpr float trailLength = 0.08f;
    const juce::Colour generations[] { particleColours::accent, particleColours::amber, juce::Colour (0xffff2d8f) };
    const auto& dot = *live.dot;
    // The third generation and later ones share the last colour.
    const auto colour = generations[juce::jmin (2, (int) dot.generation)];
    const auto [head, scale] = camera.project (dot, live.progress);
    // The tail is where the particle was 0.08 of its life ago, or its birthplace if it is younger.
    const auto tail = camera.project (dot, juce::jmax (0.0f, live.progress - trailLength)).point;
    // Perspective outweighs the shrinking with age: at full level, seen straight on, the size goes
    // from about 3.7 at birth to about 8.2 at the end.
    const float size = (7.0f * juce::jlimit (0.15f, 1.0f, (float) dot.level) + 2.0f) * scale * (1.0f - 0.5f * live.progress);
    const float alpha = (1.0f - 0.75f * live.progress) * juce::jlimit (0.3f, 1.0f, 1.4f * scale);

    g.setColour (colour.withAlpha (0.45f * alpha));
    g.drawLine ({ tail, head }, juce::jmax (0.6f * size, 0.8f));

    // Reached at about 0.7 of a particle's life when seen straight on, so the halo is left to
    // those near the front.
    if (scale > 0.9f)
    {
        g.setColour (colour.withAlpha (0.14f * alpha));
        g.fillEllipse (circleAround (head, 4.8f * size));
    }

    g.setColour (colour.withAlpha (alpha));
    g.fillEllipse (circleAround (head, 2.0f * size));

    if (size > 2.5f)
    {
        g.setColour (juce::Colours::white.withAlpha (0.7f * alpha));
        g.fillEllipse (circleAround (head, 0.66f * size));
    }
}

void ParticleCloudVisualiser::drawTexts (juce::Graphics& g, juce::Rectangle<float> area) const
{
    // The count is that of the dots collected for this very frame, so the number agrees with what
    // was drawn.
    const int count = (int) dots.size(), max = display.max;
    g.setFont (11.0f);
    g.setColour (particleColours::forCount (count, max, 0.75f));
    g.drawText (juce::String (count) + " / " + juce::String (max) + " particles", area.reduced (6.0f), juce::Justification::topRight);

    if (dots.empty())
    {
        g.setFont (12.0f);
        g.setColour (particleColours::accent.withAlpha (0.35f));
        g.drawText ("PARTICLES", area, juce::Justification::centred);
    }
}

} // namespace halcyne
