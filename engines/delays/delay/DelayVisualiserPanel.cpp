// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/delays/delay/DelayVisualiserPanel.h"

#include "plugin/parameters/TempoDivisions.h"
#include "theme/Grids.h"

namespace halcyne
{

namespace
{
// Animates the taps as markers on a time axis, with particles that drift away from them to the
// right. A frame goes through advanceFrame(): it reads the tap times from the engine, turns the
// levels and hit counts of the core's display into flashes and new particles, then moves the
// particles. Painting changes none of this state. Positions are shares of span, so readTimes() has
// to run before anything is placed.
constexpr float labelHeight = 14.0f;
constexpr float dimmest = 0.01f;
constexpr float framesInSecond = 30.0f;
} // namespace

DelayVisualiserPanel::DelayVisualiserPanel (DesignSystem& themeToUse, const DelayTransformer& engineToShow)
    : EngineVisualiser (themeToUse, engineToShow), engine (engineToShow)
{
    // Gives the first paint real times and a span, even if no frame has advanced yet.
    readTimes();
}

bool DelayVisualiserPanel::advanceFrame()
{
    readTimes();

    for (size_t tap = 0; tap < taps.size(); ++tap)
    {
        if (tap < numTaps)
            flash (tap);

        // Over 30 frames a flash falls to about 0.21 of its height, and that of a tap no longer in
        // use to about 0.04.
        taps[tap].flash *= tap < numTaps ? 0.95f : 0.9f;
    }

    // Called ahead of the return, because || would skip it whenever update() gives true, and the
    // particles would stall.
    const bool hasMoved = moveParticles();
    return shown.update ({ taps[0].flash,
                           taps[1].flash,
                           taps[2].flash,
                           taps[3].flash,
                           taps[0].seconds,
                           longest,
                           (float) engine.getTempo() })
           || hasMoved;
}

void DelayVisualiserPanel::readTimes()
{
    const auto settings = engine.getSettings();
    numTaps = (size_t) settings.numTaps;

    // From the settings and not from the lines, which stand still while no audio runs.
    for (size_t tap = 0; tap < numTaps; ++tap)
        taps[tap].seconds = (float) engine.getCore().getTapSeconds (settings, (int) tap);

    // Needs at least one tap, as numTaps - 1 would wrap around at 0; the descriptor starts at 1.
    // With a span of 2.5 times this value, the last marker stands at 0.4 of the width and the rest
    // is left for the trails.
    longest = taps[numTaps - 1].seconds;
    span = 2.5f * longest;
}

void DelayVisualiserPanel::flash (size_t index)
{
    auto& tap = taps[index];
    const auto& display = engine.getCore().getDisplay()[index];
    const float level = display.hitLevel, brightness = std::min (3.0f * level, 1.0f);
    const unsigned numHits = display.numHits;

    // A changed count means a hit since the last frame. Testing for a difference, not for growth,
    // also holds when the count wraps around.
    if (std::exchange (tap.numHits, numHits) != numHits)
        tap.flash = std::max (tap.flash, brightness);

    // While the tap sounds, a frame adds one particle in place of the dimmest. Those that are gone
    // have brightness 0 and are taken first. The speed is 0.4 / 30 of the width per frame, so a
    // trail covers the longest delay in 30 frames.
    if (level > dimmest)
    {
        *std::ranges::min_element (
            particles, {}, &Particle::brightness) = { index, tap.seconds / span, longest / span / framesInSecond, brightness };
        // The present flash is the lower bound, so a level can raise it but not cut it short. Both
        // assignments keep it at 1 or below, as std::clamp requires.
        tap.flash = std::clamp (1.5f * level, tap.flash, 1.0f);
    }
}

bool DelayVisualiserPanel::moveParticles()
{
    bool hasMoved = false;

    for (auto& particle : particles)
    {
        // Tested before the fade, so the frame in which the last particle goes out still counts as
        // a change and it is wiped from the screen.
        hasMoved |= particle.brightness > 0.0f;
        particle.place += particle.speed;
        particle.brightness *= 0.985f;

        // Fading from 1 to below 0.01 takes some 305 frames, but a particle of the last tap passes
        // the right edge after about 45.
        if (particle.brightness < dimmest || particle.place > 1.0f)
            particle = {};
    }

    return hasMoved;
}

//==============================================================================
void DelayVisualiserPanel::paint (juce::Graphics& g)
{
    const auto area = getLocalBounds().toFloat().reduced (4.0f);
    const auto plot = area.withTrimmedBottom (labelHeight);

    if (plot.isEmpty())
        return;

    paintGrid (g, area);
    g.setColour (juce::Colours::white.withAlpha (0.06f));
    g.fillRect (plot.withY (plot.getCentreY()).withHeight (1.0f));
    g.setColour (primary.withAlpha (0.2f));
    g.fillRect (plot.withWidth (1.0f));

    g.setFont (theme.getRegularFont12());
    g.setColour (juce::Colours::white.withAlpha (0.5f));
    g.drawText (getCaption(), plot.reduced (4.0f, 2.0f), juce::Justification::topLeft);

    // After the number of taps is lowered, particles of the dropped ones live on for a while but
    // are not drawn.
    for (const auto& particle : particles)
        if (particle.brightness > 0.0f && particle.tap < numTaps)
            paintParticle (g, plot, particle);

    for (size_t tap = 0; tap < numTaps; ++tap)
        paintMarker (g, plot, tap);
}

juce::String DelayVisualiserPanel::getCaption() const
{
    const auto count = juce::String (numTaps) + (numTaps > 1 ? " taps" : " tap");

    if (! engine.getSettings().isSynced)
        return count + " - prime";

    // The cast drops the fraction: 99.9 shows as 99.
    return count + " - sync " + tempoDivisions[(size_t) engine.getDivision()].label + " @ "
           + juce::String ((int) engine.getTempo()) + " BPM";
}

void DelayVisualiserPanel::paintGrid (juce::Graphics& g, juce::Rectangle<float> area) const
{
    const GridStyle style { primary.withAlpha (0.12f), primary.withAlpha (0.7f), theme.getRegularFont11(), labelHeight };

    if (! engine.getSettings().isSynced)
        return paintTimeGrid (g, area, span, findTimeStep (span), style);

    // Starts at a quarter note and doubles per label. At 120 BPM with a span of 2.5 s, the columns
    // at 0.5, 1 and 2 s are drawn, and those at 4 and 8 s are left out.
    for (auto seconds = (float) (60.0 / engine.getTempo()); const char* label : { "1/4", "1/2", "1 bar", "2 bars", "4 bars" })
    {
        if (seconds <= span)
            paintGridColumn (g, area, area.getX() + area.getWidth() * seconds / span, label, style);

        seconds *= 2.0f;
    }
}

juce::Rectangle<float> DelayVisualiserPanel::laneOf (size_t tap, juce::Rectangle<float> plot) const
{
    // Four taps get tops at about 0.15, 0.38, 0.62 and 0.85 of the height. A single tap is a case
    // of its own, as it would divide by 0.
    const float top = 0.15f + (numTaps > 1 ? 0.7f * (float) tap / (float) (numTaps - 1) : 0.0f);
    return plot.getProportion (juce::Rectangle (0.0f, top, 1.0f, 0.2f));
}

void DelayVisualiserPanel::paintParticle (juce::Graphics& g, juce::Rectangle<float> plot, const Particle& particle) const
{
    const auto lane = laneOf (particle.tap, plot);
    const float b = particle.brightness, alpha = std::min (1.2f * b, 1.0f);
    const auto body = juce::Rectangle (10.0f * b + 6.0f, (0.4f * b + 0.4f) * lane.getHeight())
                          .withCentre (lane.getRelativePoint (particle.place, 0.5f));

    g.setColour (primary.withAlpha (alpha));
    g.fillRoundedRectangle (body, 2.0f);
    g.setColour (primary.withAlpha (0.4f * alpha));
    g.fillRoundedRectangle (body.expanded (6.0f * b + 3.0f), 4.0f);
}

void DelayVisualiserPanel::paintMarker (juce::Graphics& g, juce::Rectangle<float> plot, size_t tap) const
{
    const auto lane = laneOf (tap, plot);
    const auto centre = lane.getRelativePoint (taps[tap].seconds / span, 0.5f);
    // At rest a marker is 6 wide, half a lane high and still visible at an alpha of 0.25; a full
    // flash makes it 16 wide, a whole lane high and 0.85 opaque.
    const float f = taps[tap].flash, alpha = 0.6f * f + 0.25f;
    const auto body = juce::Rectangle (10.0f * f + 6.0f, (0.5f + 0.5f * f) * lane.getHeight()).withCentre (centre);
    const auto colour = secondary.interpolatedWith (tertiary, f);

    if (f > 0.15f)
    {
        g.setColour (colour.withAlpha (0.2f * alpha));
        g.fillRoundedRectangle (body.expanded (8.0f * f), 5.0f);
    }

    g.setColour (colour.withAlpha (alpha));
    g.fillRoundedRectangle (body, 3.0f);
    g.setColour (primary.withAlpha (0.4f * alpha));
    g.drawRoundedRectangle (body, 3.0f, 0.5f);
    g.setColour (juce::Colours::white.withAlpha (0.5f));
    g.drawText (juce::String (tap + 1), juce::Rectangle (centre.x - 8.0f, lane.getY() - 10.0f, 16.0f, 10.0f), juce::Justification::centred);
}

} // namespace halcyne
