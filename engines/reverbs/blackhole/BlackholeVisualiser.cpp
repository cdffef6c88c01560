// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/reverbs/blackhole/BlackholeVisualiser.h"

#include "engines/reverbs/shared/Liveliness.h"

namespace halcyne
{

namespace
{
constexpr juce::uint32 numStars = 90, numStreaks = 150;
constexpr float fullFeedback = 1.1f, discTilt = 0.42f;
const juce::Colour space (0xff05060d), starlight (0xffe8ecff), redShift (0xffff3b2f), dusk (0xff1a0d33);
const juce::Colour violet (0xff6a3cd8), magenta (0xffff36c4), gold (0xffffc14d), cream (0xffffe9b0);

/** Always the same for a seed. */
float pick (juce::uint32 seed, float lowest = 0.0f, float highest = 1.0f)
{
    // The product wraps in 32 bits, which is well defined for unsigned numbers. Its two halves are
    // folded into 0..65535, so both lowest and highest can occur. No state is kept, so a star or
    // streak finds its values again in each frame.
    const juce::uint32 mixed = seed * 0x45d9f3bu;
    return std::lerp (lowest, highest, (float) ((mixed >> 16) ^ (mixed & 0xffff)) / 65535.0f);
}

// Three blends in turn: violet at heat 0, fully magenta from 0.625, gold coming in from 0.55 and
// white from 0.85, until heat 1 is pure white.
juce::Colour colourOfHeat (float heat)
{
    // A share outside 0..1 gives the nearer of two colours.
    return violet.interpolatedWith (magenta, 1.6f * heat)
        .interpolatedWith (gold, (heat - 0.55f) / 0.45f)
        .interpolatedWith (juce::Colours::white, (heat - 0.85f) / 0.15f);
}
} // namespace

/** What one frame is painted from. */
struct BlackholeVisualiser::Scene
{
    // paint() gives the first three members, and the others are worked out from them. Initialisers
    // run in the order of declaration, so plot, settings and unit must stay above what uses them.
    juce::Rectangle<float> plot;
    BlackholeCore::Settings settings;
    float energy;

    float gravity = 0.5f + 0.5f * settings.gravity, feedback = settings.feedback / fullFeedback; // 0..1
    juce::Point<float> centre = plot.getCentre();
    float unit = 0.6f * plot.getHeight();
    // From 0.2 to 0.39 of the unit, growing with size and feedback.
    float horizon = unit * (0.2f + 0.13f * settings.size + 0.06f * feedback);
};

BlackholeVisualiser::BlackholeVisualiser (DesignSystem& themeToUse, const BlackholeTransformer& engineToShow)
    : EngineVisualiser (themeToUse, engineToShow), engine (engineToShow)
{
}

bool BlackholeVisualiser::advanceFrame()
{
    const auto settings = engine.getSettings();
    // The last rate goes from 0.15 without feedback to 0.03 at full feedback, so the picture of a
    // long tail fades slowly as well.
    level = followLevel (level, engine.getCore().getOutputPeak(), 0.5f, 0.03f + 0.12f * (1.0f - settings.feedback / fullFeedback));

    // Frozen, time and wobble stand still, so only a change in the glow is a reason to paint
    // again.
    if (settings.freeze)
        return shown.update ({ glowOf (level) });

    // The picture moves faster with a louder tail and a higher modulation rate, but it does not
    // stop in silence.
    time += 0.006 + 0.055 * glowOf (level) + 0.012 * settings.modRate;
    wobblePhase += 0.01 + 0.06 * settings.modRate;
    return true;
}

void BlackholeVisualiser::paint (juce::Graphics& g)
{
    // The settings and the level are read once for the frame, so that stars, disc and hole agree
    // even if a knob moves while they are painted.
    const Scene scene { getLocalBounds().toFloat().reduced (1.0f), engine.getSettings(), glowOf (level) };

    if (! isWorthDrawing (scene.plot))
        return;

    g.setColour (space);
    g.fillRect (getLocalBounds().reduced (1));
    // The order makes the depth: the disc lies over the stars, and the hole covers the inner parts
    // of both.
    paintStars (g, scene);
    paintDisc (g, scene);
    paintHole (g, scene);

    if (scene.settings.freeze)
    {
        g.setColour (secondary.withAlpha (0.9f));
        g.setFont (juce::FontOptions (11.0f, juce::Font::bold));
        g.drawText ("FROZEN", scene.plot.withHeight (18.0f).reduced (8.0f, 0.0f), juce::Justification::centredRight);
    }
}

void BlackholeVisualiser::paintStars (juce::Graphics& g, const Scene& scene) const
{
    // From about 0.12 without feedback and at the lowest gravity up to 0.35 with both at full.
    const float lensStrength = 0.35f * (0.35f + 0.45f * scene.feedback + 0.2f * scene.gravity);
    const bool twinkles = ! scene.settings.freeze;

    for (juce::uint32 i = 0; i < numStars; ++i)
    {
        // The place is a share of the plot, so the stars keep their arrangement when the panel is
        // resized. Different factors for each trait keep place, brightness and speed from going
        // together.
        const auto offset = scene.plot.getRelativePoint (pick (73 * i + 11), pick (137 * i + 29)) - scene.centre;

        // Judged by the place before the bending, so the same stars are left out as long as the
        // horizon keeps its size.
        if (offset.getDistanceFromOrigin() < 1.02f * scene.horizon)
            continue;

        const float brightness = pick (53 * i + 7, 0.25f, 1.0f), speed = pick (97 * i + 41, 0.15f, 0.7f);
        const float distance = std::min (offset.getDistanceFromOrigin() / scene.unit, 1.5f), nearness = std::max (1.0f - distance, 0.0f);
        // The share of the way to the centre by which a star is drawn inwards. At strength 0.35
        // and distance 1 it is 0.28; close in it would exceed 1, and the limit of 0.9 keeps the
        // star from crossing over to the other side.
        const float pull = std::min (lensStrength / (distance * distance + 0.25f), 0.9f);
        const float tremble = twinkles ? 1.6f * (float) std::sin (2.0 * speed * time + i) : 0.0f;
        const float twinkle = twinkles ? 0.55f + 0.45f * (float) std::sin (3.0 * speed * time + 1.7 * i) : 0.85f;
        const float size = 0.7f + 1.5f * brightness;

        // Stars turn redder and dimmer towards the hole: the nearness factor takes up to 65 % of
        // their brightness.
        g.setColour (fadedTo (starlight.interpolatedWith (redShift, 0.85f * nearness),
                              0.9f * twinkle * brightness * (1.0f - 0.65f * nearness)));
        g.fillEllipse (ellipseAround ((scene.centre + offset * (1.0f - pull)).translated (tremble, 0.0f), size, size));
    }
}

void BlackholeVisualiser::paintDisc (juce::Graphics& g, const Scene& scene) const
{
    // The inner edge is at most 0.45 units and the outer edge at least 0.78, so the disc keeps
    // some width at all settings.
    const float inner = 1.15f * scene.horizon, outer = scene.unit * (0.78f + 0.34f * scene.feedback + 0.08f * scene.gravity);
    const float brightness = (0.45f + 0.55f * scene.energy) * (scene.settings.freeze ? 0.85f : 1.0f);

    for (juce::uint32 i = 0; i < numStreaks; ++i)
    {
        const float outwards = pick (61 * i + 17, 0.16f, 1.0f), radius = std::lerp (inner, outer, outwards);
        // Inner streaks circle faster: the factor falls from about 1.74 at 0.16 outwards to 0.35
        // at the rim. Gravity speeds up all of them, and the result stays positive, so the tail
        // lies behind the head.
        const float speed = 6.0f * (2.0f - 1.65f * outwards) * pick (89 * i + 23, 0.55f, 1.45f) * (0.6f + 0.9f * scene.gravity);
        const double wobble = 0.06 * scene.settings.modDepth * std::sin ((1.0 + 2.0 * outwards) * wobblePhase + i);
        const double head = speed * time + pick (31 * i + 5, 0.0f, juce::MathConstants<float>::twoPi) + wobble;
        // The tail trails by a small angle that grows with the energy, so a louder sound draws
        // longer streaks.
        const double tail = head - 0.1 * pick (151 * i + 3, 0.5f, 1.9f) * (0.5 + scene.energy);
        // Heat is greatest near the hole and rises with resonance and energy. The limit of 1 keeps
        // the alpha and the line width below in range.
        const float heat = std::min ((0.55f + 0.45f * scene.settings.cuts.resonance) * (1.0f - outwards) + 0.25f * scene.energy, 1.0f);
        const auto placeAt = [&] (double angle) {
            // Only the vertical part is flattened, which turns the circle into an ellipse, as if
            // the disc were seen from the side.
            return scene.centre + juce::Point ((float) std::cos (angle), discTilt * (float) std::sin (angle)) * radius;
        };

        g.setColour (fadedTo (colourOfHeat (heat), (0.2f + 0.65f * heat) * brightness));
        g.drawLine ({ placeAt (tail), placeAt (head) }, 0.8f + 1.9f * heat + 0.8f * scene.energy);
    }
}

void BlackholeVisualiser::paintHole (juce::Graphics& g, const Scene& scene)
{
    const auto centre = scene.centre;
    const auto black = juce::Colours::black;
    const float ring = 1.32f * scene.horizon, shadow = 1.9f * scene.horizon;
    const float ringAlpha = 0.3f + 0.55f * scene.energy + 0.15f * scene.settings.cuts.resonance;

    g.setGradientFill (juce::ColourGradient::vertical (
        fadedTo (cream, ringAlpha), centre.y - ring, fadedTo (magenta, 0.7f * ringAlpha), centre.y + ring));
    g.drawEllipse (ellipseAround (centre, 2.0f * ring, 1.96f * ring), 1.4f + 2.2f * scene.energy);

    // A radial gradient from black at the centre to nothing at 1.9 horizons, so that the shadow
    // has no visible edge. The dusk stop at 0.92 tints its outer part.
    juce::ColourGradient darkness (black, centre, black.withAlpha (0.0f), centre.translated (shadow, 0.0f), true);
    darkness.addColour (0.72, black.withAlpha (0.95f));
    darkness.addColour (0.92, dusk.withAlpha (0.55f));
    g.setGradientFill (darkness);
    g.fillEllipse (ellipseAround (centre, 2.0f * shadow, 2.0f * shadow));

    // Painted last and opaque, so that no streak or star shows inside the horizon.
    g.setColour (black);
    g.fillEllipse (ellipseAround (centre, 2.0f * scene.horizon, 2.0f * scene.horizon));
}

} // namespace halcyne
