// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/reverbs/fdn/FDNReverbVisualiser.h"

#include "engines/reverbs/shared/Liveliness.h"

namespace halcyne
{

namespace
{
// Draws the swarm as a turning wheel of eight spokes. advanceFrame moves the particles on with the
// settings and levels of the engine, and paint then draws from back to front: spokes, particles,
// wavefronts, centre. paint first stores the settings and three colours for the frame; placeOn,
// lookOf and the painting methods all work from these, so they are of use only after that step.
constexpr size_t numLines = FDNReverbCore::numLines;
constexpr float pi = juce::MathConstants<float>::pi;
const juce::Colour red (0xffff4d3a), amber (0xffffb347);
} // namespace

FDNReverbVisualiser::FDNReverbVisualiser (DesignSystem& themeToUse, const FDNReverbTransformer& engineToShow)
    : EngineVisualiser (themeToUse, engineToShow), engine (engineToShow)
{
}

bool FDNReverbVisualiser::advanceFrame()
{
    swarm.step (engine.getSettings(), engine.getCore().getInputPeak(), engine.getCore().getTankLevel());
    return true;
}

void FDNReverbVisualiser::paint (juce::Graphics& g)
{
    if (! isWorthDrawing (getPlot()))
        return;

    // One copy serves the whole frame, so that spokes, particles and rings agree even if a knob
    // moves meanwhile.
    settings = engine.getSettings();
    // At a weave of 0 the colours are plain red and amber, at 1 those of the theme.
    spokeColour = red.interpolatedWith (primary, settings.weave);
    youngColour = red.interpolatedWith (secondary, settings.weave);
    oldColour = amber.interpolatedWith (tertiary, settings.weave);

    paintSpokes (g);
    paintParticles (g);
    paintWavefronts (g);
    paintCentre (g);
}

juce::Point<float> FDNReverbVisualiser::placeOn (size_t line, float position, float angleOffset) const
{
    const auto plot = getPlot();
    // The size moves the rim from half the reach to all of it. At a size of 0.5 in a plot 200
    // pixels wide, the rim lies 0.46 * 200 * 0.75 = 69 pixels to the side of the centre.
    const float reach = position * (0.5f + 0.5f * settings.size);
    const float angle = 2.0f * pi * (float) line / (float) numLines + swarm.getRotation() + angleOffset;
    return plot.getCentre().getPointOnCircumference (0.46f * plot.getWidth() * reach, 0.44f * plot.getHeight() * reach, angle);
}

FDNReverbVisualiser::Look FDNReverbVisualiser::lookOf (const FDNParticles::Particle& particle) const
{
    // Age is the share of the way already travelled, so in reverse it counts from the rim.
    // Particles live on a little beyond both ends; without the clamp the root below could be taken
    // of a negative number.
    const float age = std::clamp (settings.reverse ? 1.0f - particle.position : particle.position, 0.0f, 1.0f);
    const float sheen = 0.3f * settings.shimmer * (0.5f + 0.5f * std::sin (3.0f * swarm.getRotation() + 6.0f * particle.position));
    // With full weave and both smear and glow at 0.5 this comes to 80 pixels, without weave to
    // 9.6. The sine below reaches that width halfway along the line and narrows towards both ends.
    const float widest = (0.12f + 0.88f * settings.weave) * (32.0f + 32.0f * settings.smear + 64.0f * swarm.getGlow());

    return { .place = placeOn (particle.line, particle.position, particle.angleOffset),
             .colour = youngColour.interpolatedWith (oldColour, age).interpolatedWith (spokeColour, sheen),
             .alpha = std::sqrt (1.0f - age) * particle.brightness,
             .diameter = widest * std::sin (pi * particle.position) + particle.sizeJitter };
}

void FDNReverbVisualiser::paintSpokes (juce::Graphics& g) const
{
    const float glow = swarm.getGlow();
    g.setColour (fadedTo (spokeColour, 0.1f + 0.2f * glow));

    for (size_t line = 0; line < numLines; ++line)
        g.drawLine ({ getPlot().getCentre(), placeOn (line, 1.0f) }, 0.6f + 0.4f * glow);

    // The chords between opposite lines stand for the weave.
    const float chordAt = 0.2f + 0.55f * settings.smear;
    // The factor of weave makes the chords vanish once the lines are separate.
    g.setColour (fadedTo (oldColour, (0.05f + 0.1f * glow + 0.08f * settings.smear) * settings.weave));

    // Half the lines are enough, as each chord joins two: 0 with 4, up to 3 with 7.
    for (size_t line = 0; line < numLines / 2; ++line)
        g.drawLine ({ placeOn (line, chordAt), placeOn (line + numLines / 2, chordAt) }, 0.4f + 0.6f * settings.smear);
}

void FDNReverbVisualiser::paintParticles (juce::Graphics& g)
{
    // Begins a new layer at the current size. The discs below are only collected in it and reach
    // the screen together at the end.
    lights.start (getWidth(), getHeight());

    for (const auto& particle : swarm.getParticles())
    {
        if (! particle.isAlive)
            continue;

        const auto look = lookOf (particle);
        const auto addDisc = [&] (float scale, juce::Colour colour) {
            lights.addEllipse (look.place, juce::Point (0.5f, 0.5f) * (scale * look.diameter), 0.0f, colour);
        };

        // Small or faint particles go without the wide halo, which would hardly show. The body and
        // the brighter core on top are added in any case.
        if (look.diameter > 3.0f && look.alpha > 0.05f)
            addDisc (2.4f, fadedTo (look.colour, 0.2f * look.alpha, 0.3f));

        addDisc (1.0f, fadedTo (look.colour, 0.55f * look.alpha, 0.75f));
        addDisc (0.6f, fadedTo (look.colour.brighter (0.2f), 0.8f * look.alpha, 0.95f));
    }

    lights.paint (g);
}

void FDNReverbVisualiser::paintWavefronts (juce::Graphics& g) const
{
    const float separation = 1.0f - settings.weave;
    const auto particles = swarm.getParticles();

    // The particles of a wavefront keep level with each other, so the last one to be born stands for the whole ring.
    for (const auto& particle : particles)
    {
        // Each wavefront has exactly one particle on the last line, so each ring is drawn once and
        // not eight times.
        if (! particle.isAlive || particle.wavefront == FDNParticles::noWavefront || particle.line != numLines - 1)
            continue;

        juce::Path ring;
        // The angle offset stays at 0, as it does for the particles of a wavefront, so the corners
        // fall on their places.
        ring.startNewSubPath (placeOn (0, particle.position));

        for (size_t line = 1; line < numLines; ++line)
            ring.lineTo (placeOn (line, particle.position));

        ring.closeSubPath();
        const auto look = lookOf (particle);
        // Rings fade as the weave rises, so those still under way when the lines join again don't
        // stay behind at full strength.
        g.setColour (fadedTo (look.colour, 0.6f * look.alpha * separation));
        g.strokePath (ring, juce::PathStrokeType (1.0f + 1.5f * separation));
    }
}

void FDNReverbVisualiser::paintCentre (juce::Graphics& g) const
{
    const auto centre = getPlot().getCentre();
    // The glow widens the halo from 8 to 26 and the core from 3 to 7.
    const float glow = swarm.getGlow(), outer = 8.0f + 18.0f * glow, inner = 3.0f + 4.0f * glow;

    // Ends in the same colour at zero alpha, so that the halo fades without a change of hue. The
    // final true makes the gradient radial, with its end at the distance of outer.
    g.setGradientFill ({ fadedTo (youngColour, 0.2f + 0.5f * glow),
                         centre,
                         youngColour.withAlpha (0.0f),
                         centre.translated (outer, 0.0f),
                         true });
    g.fillEllipse (ellipseAround (centre, 2.0f * outer, outer));
    g.setColour (fadedTo (youngColour, 0.6f + 0.3f * glow));
    g.fillEllipse (ellipseAround (centre, 2.0f * inner, inner));
}

} // namespace halcyne
