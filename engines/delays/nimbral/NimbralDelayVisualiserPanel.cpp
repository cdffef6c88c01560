// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/delays/nimbral/NimbralDelayVisualiserPanel.h"

namespace halcyne
{

namespace
{
// Turns the delay core's echo events into clouds that rise, drift and fade over a starry sky. Each
// frame, advanceFrame compares the core's event count with the last one seen, spawns a cloud for
// the new events and ages the whole pool. paint then draws the sky, gathers the living clouds in
// the glow layer, and draws the layer and the marks of the heads over it. Clouds move only by
// their age, so painting twice between frames gives the same picture unless the sway or the size
// has changed.
constexpr float secondsInFrame = 1.0f / 30.0f, usualLife = 3.5f;
constexpr juce::uint32 upwardColour = 0xff9cd2ff, downwardColour = 0xffff8eb4;
constexpr juce::uint32 zenithColour = 0xff0a0e22, horizonColour = 0xff141a3a;
constexpr int numStars = 90, numShades = 24;

/** The three puffs of a cloud, in its radii. */
constexpr struct
{
    // Offsets and sizes are multiples of the cloud's radius. At a radius of 40 the first puff sits
    // 14 pixels left and 5.6 down, with a radius of 34.
    float x, y, radius;
} puffs[] { { -0.35f, 0.14f, 0.85f }, { 0.35f, 0.175f, 0.85f }, { 0.0f, -0.105f, 1.0f } };
} // namespace

// Counting starts from the present number of events, so echoes from before the panel existed spawn
// nothing.
NimbralDelayVisualiserPanel::NimbralDelayVisualiserPanel (DesignSystem& themeToUse, const NimbralDelayTransformer& engineToShow)
    : EngineVisualiser (themeToUse, engineToShow), engine (engineToShow), numEventsSeen (engine.getCore().getDisplay().numEvents)
{
}

bool NimbralDelayVisualiserPanel::advanceFrame()
{
    const auto& display = engine.getCore().getDisplay();
    // The count is copied once, so the loop and numEventsSeen agree on which events have been
    // handled.
    const unsigned numEvents = display.numEvents;

    // Goes from the oldest new event to the newest: with 7 seen and 10 counted, it reads events 7,
    // 8 and 9. The unsigned difference stays right when the counter wraps, and no more events are
    // taken than the pool has clouds.
    for (unsigned left = std::min (numEvents - numEventsSeen, (unsigned) clouds.size()); left > 0; --left)
        spawn (display.events[(numEvents - left) % display.events.size()]);

    numEventsSeen = numEvents;
    // Asked before the ageing, so the frame in which the last cloud runs out still returns true.
    const bool hasClouds = std::ranges::any_of (clouds, &Cloud::isAlive);

    for (auto& cloud : clouds)
        cloud.age += secondsInFrame;

    return hasClouds;
}

void NimbralDelayVisualiserPanel::spawn (NimbralDelayCore::Event event)
{
    // The tint uses the head's shift at the moment of spawning; later changes don't recolour a
    // living cloud.
    const float octaves = engine.getSettings().semitones[event.head] / 12.0f;
    const juce::Colour hue (octaves >= 0.0f ? upwardColour : downwardColour);
    // A shift of 6 semitones gives 0.7, and the tint is full from about 8.6 semitones. At no shift
    // it is 0, so the choice of hue has no effect.
    const float tint = std::min (1.4f * std::abs (octaves), 1.0f);
    // The floor keeps the quietest echo visible. It also sets the life: about 3.0 s at the floor
    // and 4.4 s at full level.
    const float intensity = std::max ((float) event.level / 255.0f, 0.05f);
    // Dead clouds score highest and are reused first; when all are alive, the oldest gives way.
    // The new cloud's age isn't named below, so it starts at 0.
    const auto dispensability = [] (const Cloud& cloud) { return cloud.isAlive() ? cloud.age : std::numeric_limits<float>::max(); };

    *std::ranges::max_element (clouds, {}, dispensability) = { .head = event.head,
                                                               .life = usualLife * (0.85f + 0.4f * intensity),
                                                               .intensity = intensity,
                                                               .jitter = 2.0f * random.nextFloat() - 1.0f,
                                                               .spread = 0.7f + 0.6f * random.nextFloat(),
                                                               .outer = primary.interpolatedWith (hue, tint).brighter (0.4f),
                                                               .inner = juce::Colours::white.interpolatedWith (hue, 0.65f * tint) };
}

void NimbralDelayVisualiserPanel::paint (juce::Graphics& g)
{
    paintSky (g);
    glow.start (getWidth(), getHeight());

    for (const auto& cloud : clouds)
        if (cloud.isAlive())
            addGlow (cloud);

    glow.paint (g);
    g.setColour (primary.withAlpha (0.35f));

    // Heads 0, 1 and 2 stand at a quarter, a half and three quarters of the width, where their
    // clouds start.
    for (int head = 0; head < NimbralDelayCore::numHeads; ++head)
        g.fillEllipse (xOfHead (head) - 8.0f, (float) getHeight() - 7.5f, 16.0f, 3.0f);
}

void NimbralDelayVisualiserPanel::paintSky (juce::Graphics& g) const
{
    const auto area = getLocalBounds().toFloat();

    // A band for each shade between the two is the same as a gradient, and several times as fast.
    for (int band = 0; band <= numShades; ++band)
    {
        // Each band ends where the next begins, so integer rounding leaves no gaps: at a height of
        // 110 the first tops are 0, 4, 8 and 13.
        const auto topOf = [this] (int index) { return index * getHeight() / (numShades + 1); };
        g.setColour (juce::Colour (zenithColour).interpolatedWith (juce::Colour (horizonColour), (float) band / numShades));
        g.fillRect (0, topOf (band), getWidth(), topOf (band + 1) - topOf (band));
    }

    juce::Random places (100 * getWidth() + getHeight()); // the same stars for the same size
    g.setColour (juce::Colours::white.withAlpha (0.08f));

    for (int star = 0; star < numStars; ++star)
    {
        // Drawn on its own line because C++ leaves the order of evaluating arguments open; two
        // draws within the call could swap x and y.
        const float x = area.getWidth() * places.nextFloat();
        g.fillEllipse (x, 0.75f * area.getHeight() * places.nextFloat(), 1.4f, 1.4f);
    }
}

// Everything follows from t, which runs from 0 at birth to 1 at death. The caller passes only
// living clouds, whose life is above zero, so the division holds.
void NimbralDelayVisualiserPanel::addGlow (const Cloud& cloud)
{
    const float t = cloud.age / cloud.life;
    // The factor is zero for the centre head, whose clouds rise straight, and has opposite signs
    // on either side of it, so the outer clouds drift apart.
    const float outwards = 65.0f * (float) (cloud.head - NimbralDelayCore::centreHead) * cloud.spread * t;
    const juce::Point centre (xOfHead (cloud.head) + outwards + 12.0f * cloud.jitter + 14.0f * engine.getCore().getDisplay().sway,
                              std::lerp ((float) getHeight() - 16.0f, -30.0f, t));
    // The square root lifts faint echoes: an intensity of 0.25 gives a base of 32 pixels, against
    // 46 at full.
    const float radius = (0.85f + 0.55f * t) * (18.0f + 28.0f * std::sqrt (cloud.intensity));
    // Fades in over the first tenth of the life, holds until the middle, then fades out evenly: t
    // = 0.05 and t = 0.75 both give 0.175.
    const float alpha = 0.35f * std::min ({ 10.0f * t, 1.0f, 2.0f * (1.0f - t) });

    for (const auto& puff : puffs)
    {
        const auto place = centre.translated (puff.x * radius, puff.y * radius);
        glow.add (place, puff.radius * radius, cloud.outer.withAlpha (alpha));
        glow.add (place, 0.55f * puff.radius * radius, cloud.inner.withAlpha (alpha));
    }
}

} // namespace halcyne
