// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/reverbs/nightsky/NightSkyVisualiser.h"

#include "engines/reverbs/shared/Liveliness.h"

namespace halcyne
{

namespace
{
constexpr juce::uint32 numStars = 70;
const juce::Colour mint (0xffaaffdd), green (0xff00ff66), gold (0xffffcc00), pink (0xffff44aa);
constexpr juce::Point meetingPlace (0.5f, 0.92f); // in shares of the plot

// A thread that hangs from the top of the plot. The speed scales the clock for the sway, and the
// phase, in radians, sets both sway and flicker apart from those of the other ribbons.
struct Ribbon
{
    float startX, speed, phase;
};

/** From the faintest to the strongest. */
constexpr std::array<Ribbon, 10> ribbons { { { 0.783582f, 1.11036f, 0.400939f },
                                             { 0.112884f, 0.672076f, 0.521067f },
                                             { 0.334688f, 0.742634f, 1.07646f },
                                             { 0.554802f, 1.02511f, 1.01826f },
                                             { 0.242689f, 1.17771f, 0.897654f },
                                             { 0.489529f, 0.907477f, 0.878f },
                                             { 0.684086f, 0.489715f, 1.49877f },
                                             { 0.543898f, 0.776173f, 0.954123f },
                                             { 0.371314f, 0.303754f, 1.06303f },
                                             { 0.142053f, 0.892813f, 1.11682f } } };

/** A ray is a few lines on top of each other, from a wide and faint one to a thin and bright one. */
constexpr struct
{
    // The intensity is a factor of the alpha. Where the layers overlap in the middle of a ray they
    // add up to its bright core.
    float thickness, intensity;
} rayLayers[] { { 10.0f, 0.07f }, { 6.0f, 0.12f }, { 3.5f, 0.2f }, { 1.5f, 0.45f } };

struct RayPiece
{
    juce::Colour colour;
    float brightness;
};

/** At a share of a ray's length. */
RayPiece rayPieceAt (float along)
{
    // Each factor is one over the width of its stretch, so every blend runs from 0 to about 1. At
    // 0.35, for example, 3.33 * 0.15 gives a colour halfway from green to gold.
    const auto colour = along < 0.2f   ? mint.interpolatedWith (green, 5.0f * along)
                        : along < 0.5f ? green.interpolatedWith (gold, 3.33f * (along - 0.2f))
                                       : gold.interpolatedWith (pink, 2.0f * (along - 0.5f));
    return { colour, std::pow (1.0f - along, 1.2f) };
}

// The angle stays a double until after the sine, because the clock keeps growing and a float would
// lose the small steps between frames.
float wave (double angle)
{
    return (float) std::sin (angle);
}
} // namespace

NightSkyVisualiser::NightSkyVisualiser (DesignSystem& themeToUse, const NightSkyTransformer& engineToShow)
    : EngineVisualiser (themeToUse, engineToShow), engine (engineToShow)
{
}

bool NightSkyVisualiser::advanceFrame()
{
    const auto settings = engine.getSettings();
    // It rises half of the way in each frame but falls by 15% at a decay of 0 and by just 3% at a
    // decay of 1, so long tails stay in sight longer.
    level = followLevel (level, engine.getCore().getOutputPeak(), 0.5f, 0.03f + 0.12f * (1.0f - settings.decay));
    clock += 0.018 + 0.025 * settings.modRate;
    return true;
}

void NightSkyVisualiser::paint (juce::Graphics& g)
{
    if (! isWorthDrawing (getPlot()))
        return;

    const float glow = glowOf (level);
    paintStars (g, glow);

    // With the default gain this is a level of about 1e-9. Below it the stars alone are drawn.
    if (glow < 0.01f)
        return;

    // The first ribbon gets 0.4 of the glow and the last one all of it.
    const auto strengthOf = [glow] (size_t ribbon) { return glow * (0.4f + 0.6f * (float) ribbon / (float) (ribbons.size() - 1)); };
    // Kept for the second pass, so that the sharp threads follow the same courses as their halos
    // and lie on top of all the lights.
    std::array<Course, ribbons.size()> courses;
    lights.start (getWidth(), getHeight());

    for (size_t i = 0; i < ribbons.size(); ++i)
    {
        // Between 0.4 and 1, and faster for later ribbons, so that they don't pulse together.
        const float flicker = 0.7f + 0.3f * wave ((0.35 + 0.12 * (double) i) * clock + ribbons[i].phase);
        courses[i] = traceRibbon (i);
        addRays (courses[i], glow, strengthOf (i), flicker);
        addHalo (courses[i], 6.0f + 8.0f * glow, fadedTo (mint, 0.25f * strengthOf (i) * flicker));
        addHalo (courses[i], 2.0f + 3.0f * glow, fadedTo (green, 0.4f * strengthOf (i) * flicker));
    }

    lights.paint (g);

    // Only the bright thread in each ribbon is sharp.
    for (size_t i = 0; i < ribbons.size(); ++i)
    {
        juce::Path thread;
        thread.startNewSubPath (courses[i].front());

        for (const auto point : std::span (courses[i]).subspan (1))
            thread.lineTo (point);

        g.setColour (fadedTo (mint, 0.8f * strengthOf (i)));
        g.strokePath (thread, { 0.8f + 1.2f * glow, juce::PathStrokeType::curved, juce::PathStrokeType::rounded });
    }
}

void NightSkyVisualiser::paintStars (juce::Graphics& g, float glow) const
{
    const auto plot = getPlot();

    for (juce::uint32 i = 0; i < numStars; ++i)
    {
        // The seeds depend on the index alone: each star keeps its brightness, speed and place
        // from frame to frame, with nothing stored.
        const float brightness = 0.3f + 0.7f * scatter (53 * i + 7), speed = 0.5f + 2.5f * scatter (97 * i + 41);
        g.setColour (fadedTo (juce::Colours::white, (0.5f + 0.5f * wave (speed * clock + i)) * brightness * (0.3f + 0.3f * glow)));
        // The plot is two pixels narrower and lower than the component, so a star at a share of 1
        // still fits inside.
        g.fillEllipse (plot.getWidth() * scatter (73 * i + 11), plot.getHeight() * scatter (137 * i + 29), 2.0f, 2.0f);
    }
}

NightSkyVisualiser::Course NightSkyVisualiser::traceRibbon (size_t ribbon) const
{
    const auto settings = engine.getSettings();
    const auto plot = getPlot();
    const juce::Point start (ribbons[ribbon].startX, 0.05f);
    const double phase = ribbons[ribbon].speed * clock + ribbons[ribbon].phase;
    Course course;

    for (size_t i = 0; i < course.size(); ++i)
    {
        const float along = (float) i / (float) numSegments;
        // Waves of unrelated speeds hide the repetition. The shimmer adds the finest one, which
        // runs on the bare clock and so ripples alike in all ribbons.
        const float sway = wave (5.0 * along + phase) + 0.3f * wave (11.0 * along - 0.6 * phase)
                           + 0.25f * settings.shimmer * wave (17.0 * along + 2.5 * clock);
        const auto straight = start + (meetingPlace - start) * along;
        // Only x sways. The swing shrinks to 30% at the lower end, which gathers the ribbons
        // around the meeting place.
        course[i] = plot.getRelativePoint (straight.x + sway * (0.03f + 0.08f * settings.modDepth) * (1.0f - 0.7f * along), straight.y);
    }

    return course;
}

// Sheds a ray from the middle of each segment, pointing away from the meeting place. Rays get
// shorter, thinner and so fainter towards the bottom, where the fade is down to about 0.16.
void NightSkyVisualiser::addRays (const Course& course, float glow, float strength, float flicker)
{
    // Taken at the middle of each quarter of a ray, and the same for all rays, so they are worked
    // out just once.
    static const std::array pieces { rayPieceAt (0.125f), rayPieceAt (0.375f), rayPieceAt (0.625f), rayPieceAt (0.875f) };
    const auto meeting = getPlot().getRelativePoint (meetingPlace.x, meetingPlace.y);
    const float longest = getPlot().getHeight() * (0.1f + 0.2f * engine.getSettings().size) * flicker;

    for (size_t segment = 0; segment < numSegments; ++segment)
    {
        const auto root = (course[segment] + course[segment + 1]) * 0.5f;
        const float distance = root.getDistanceFrom (meeting), fade = 1.0f - 0.85f * ((float) segment + 0.5f) / (float) numSegments;

        // The distance is a divisor below, and so close to the meeting place a ray has no clear
        // direction.
        if (distance < 1.0f)
            continue;

        // A quarter of the ray. With a longest ray of 60, a fade of 0.5 and a distance of 200, the
        // step is 7.5 pixels long and the ray 30.
        const auto step = (root - meeting) * (fade * longest / (distance * (float) pieces.size()));

        for (const auto& layer : rayLayers)
        {
            const float thickness = fade * layer.thickness * (0.7f + 0.3f * glow);

            // Lines too thin or too faint to matter are left out. The thickness is the same for
            // all pieces, so it drops a whole layer, while the alpha may drop just the outer
            // pieces.
            for (size_t i = 0; i < pieces.size() && thickness >= 0.3f; ++i)
                if (const float alpha = strength * layer.intensity * pieces[i].brightness * flicker; alpha >= 0.005f)
                    lights.addLine ({ root + step * (float) i, root + step * (float) (i + 1) },
                                    thickness,
                                    pieces[i].colour.withAlpha (alpha));
        }
    }
}

void NightSkyVisualiser::addHalo (const Course& course, float thickness, juce::Colour colour)
{
    for (size_t segment = 0; segment < numSegments; ++segment)
        lights.addLine ({ course[segment], course[segment + 1] }, thickness, colour);
}

} // namespace halcyne
