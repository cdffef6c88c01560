// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/synth/ziduraze/KeyWheel.h"

#include "ui/synth/ziduraze/StarStyle.h"

#include <span>

namespace halcyne
{

using namespace starStyle;

namespace
{
// Draws the wheel of twelve key names, with the theme, the planned phrases and the sounding notes
// placed inside it. setCircle fixes its place first; advance then moves the wobble and records the
// trail, and draw reads that state without changing it. Notes turn into angles through angleOf and
// phrases into points through starOrbitPoint, while unitLength gives the theme, the route and the
// notes one common scale. The layers are painted from back to front, so the sounding notes end up
// on top.
constexpr float goldenAngle = 2.3998f;
constexpr float farthestOrbit = 1.833f; // in unit lengths

/** C is at the top, and fifths go clockwise. */
float angleOf (int note) noexcept { return (float) (7 * note % 12) * juce::MathConstants<float>::twoPi / 12.0f; }

// The points must not be empty, since the first is read unchecked. That is why draw asks for a
// theme or sounding notes before it draws their figures.
juce::Path pathThrough (std::span<const KeyWheel::Point> points)
{
    juce::Path path;
    path.startNewSubPath (points.front());

    for (const auto point : points.subspan (1))
        path.lineTo (point);

    return path;
}

void drawFigure (juce::Graphics& g, std::span<const KeyWheel::Point> corners, float fillAlpha, float lineAlpha, float thickness)
{
    auto path = pathThrough (corners);
    path.closeSubPath();
    g.setColour (orange.withAlpha (fillAlpha));
    g.fillPath (path);
    g.setColour (orange.withAlpha (lineAlpha));
    g.strokePath (path, juce::PathStrokeType (thickness, juce::PathStrokeType::beveled));
}
} // namespace

void KeyWheel::setCircle (Point newCentre, float newRadius) noexcept
{
    centre = newCentre;
    radius = newRadius;
}

/** The picture shrinks while a distant phrase sounds, so that its notes stay within the wheel. */
float KeyWheel::unitLength (const StarSnap& snap) const noexcept
{
    // Orbit and unit together come to 0.88 of the radius. At distance 1 the unit is 0.88 / 2.833 =
    // 0.31 radii and the orbit 1.833 * 0.31 = 0.57. In silence the unit stays at the full 0.88.
    return 0.88f * radius / (1.0f + (snap.soundingCount > 0 ? farthestOrbit * snap.plannedDistance[0] : 0.0f));
}

KeyWheel::Point KeyWheel::starOrbitPoint (const StarSnap& snap, size_t phrasesAhead) const noexcept
{
    // Successive phrases lie about 137.5 degrees apart, so neighbours do not crowd together. The
    // angles repeat after 21 phrases.
    const float angle = (float) ((snap.phraseIndex + (int) phrasesAhead) % 21) * goldenAngle;
    return centre.getPointOnCircumference (farthestOrbit * snap.plannedDistance[phrasesAhead] * unitLength (snap), angle);
}

void KeyWheel::advance (const StarSnap& snap) noexcept
{
    wobblePhase = std::fmod (wobblePhase + 0.055f, 1000.0f);
    const auto place = (starOrbitPoint (snap, 0) - centre) / radius;
    // The count is tested first, because with an empty trail the index of the last place would
    // underflow. Dividing by the radius and multiplying it back makes 1.5 a distance on screen,
    // whatever the size of the wheel.
    const bool hasMoved = starTrailCount == 0 || place.getDistanceFrom (starTrail[(starTrailCount - 1) % starTrail.size()]) * radius > 1.5f;

    // The count keeps growing and its remainder picks the slot, so a full trail overwrites its
    // oldest place.
    if (snap.soundingCount > 0 && hasMoved)
        starTrail[starTrailCount++ % starTrail.size()] = place;
}

void KeyWheel::draw (juce::Graphics& g, const StarSnap& snap) const
{
    drawDial (g);

    if (snap.hasTheme())
        drawTheme (g, snap);

    drawRoute (g, snap);
    drawTrail (g);

    if (snap.soundingCount > 0)
        drawSoundingNotes (g, snap);
}

void KeyWheel::drawDial (juce::Graphics& g) const
{
    g.setColour (whiteAt (0.12f));
    g.drawEllipse (circleAround (centre, 2.0f * radius), 1.0f);

    // Each name is centred 12 beyond the circle in a box 14 high, which makes the 19 that getReach
    // adds. Change them together.
    for (int pitchClass = 0; pitchClass < 12; ++pitchClass)
        sequencerStyle::drawCaption (
            g,
            keyName (pitchClass),
            Area (24.0f, 14.0f).withCentre (centre.getPointOnCircumference (radius + 12.0f, angleOf (pitchClass))),
            whiteAt (0.3f),
            10.0f);

    g.setColour (orange);
    g.fillEllipse (circleAround (centre, 7.0f));
    g.setColour (orange.withAlpha (0.4f));
    g.drawEllipse (circleAround (centre, 16.0f), 1.0f);
}

void KeyWheel::drawTheme (juce::Graphics& g, const StarSnap& snap) const
{
    std::array<Point, StarSnap::maxNotes> corners;

    for (size_t i = 0; i < snap.themeCount; ++i)
        corners[i] = centre.getPointOnCircumference (unitLength (snap), angleOf (snap.themeNotes[i]));

    drawFigure (g, std::span (corners).first (snap.themeCount), 0.14f, 0.28f, 1.0f);
}

void KeyWheel::drawRoute (juce::Graphics& g, const StarSnap& snap) const
{
    constexpr float dashes[] { 3.0f, 4.0f };
    std::array<Point, std::tuple_size_v<decltype (snap.plannedDistance)>> places;

    // Place 0 is the current phrase. The copy below loses its repeated neighbours for the dashed
    // line, while the dots still use the full list.
    for (size_t i = 0; i < places.size(); ++i)
        places[i] = starOrbitPoint (snap, i);

    // Phrases that stay at home are one place, and a line of no length has no dashes.
    auto turns = places;
    juce::Path dashed;
    juce::PathStrokeType (1.0f).createDashedStroke (
        dashed, pathThrough ({ turns.begin(), std::unique (turns.begin(), turns.end()) }), dashes, 2);
    g.setColour (lightOrange.withAlpha (0.35f));
    g.fillPath (dashed);

    for (size_t i = 1; i < places.size(); ++i)
    {
        g.setColour (lightOrange.withAlpha (0.34f * (1.0f - (float) i / 9.0f)));
        g.fillEllipse (circleAround (places[i], 4.0f));
    }
}

void KeyWheel::drawTrail (juce::Graphics& g) const
{
    // The places are read from old to new. After 100 recorded places, i = 0 reads slot 4, the
    // oldest, and i = 95 reads slot 3, the newest.
    const size_t count = std::min (starTrailCount, starTrail.size());

    for (size_t i = 0; i < count; ++i)
    {
        // The lower limit of 1 avoids 0 / 0 while the trail has a single place.
        const float newness = (float) i / std::max ((float) count - 1.0f, 1.0f);
        g.setColour (starRampColour (0.55f * newness + 0.15f).withAlpha (0.3f * newness + 0.1f));
        g.fillEllipse (circleAround (centre + starTrail[(starTrailCount - count + i) % starTrail.size()] * radius, 3.2f * newness + 2.0f));
    }
}

void KeyWheel::drawSoundingNotes (juce::Graphics& g, const StarSnap& snap) const
{
    const auto notes = std::span (snap.soundingNotes).first (snap.soundingCount);
    const float unit = unitLength (snap), dot = std::clamp (0.05f * unit, 2.0f, 4.5f);
    std::array<Point, StarSnap::maxNotes> places;

    for (size_t i = 0; i < notes.size(); ++i)
    {
        const float wobble = goldenAngle * (float) i + wobblePhase;
        // The note is set up as if at the top, swaying by a few hundredths of the unit, and then
        // turned to its angle. The golden angle in the wobble keeps the notes from swaying in
        // step.
        const Point atTop (0.03f * unit * std::sin (0.7f * wobble + 1.1f), -unit * (1.0f + 0.035f * std::sin (wobble)));
        places[i] = starOrbitPoint (snap, 0) + atTop.rotatedAboutOrigin (angleOf (notes[i]));
    }

    drawFigure (g, std::span (places).first (notes.size()), 0.18f, 0.7f, 1.2f);
    // This is a pointer and not a value, so that one note alone is marked when two share the
    // highest pitch class.
    const auto* top = &*std::ranges::max_element (notes, {}, ziduraze::pitchClassOf);

    for (size_t i = 0; i < notes.size(); ++i)
    {
        const bool isTop = &notes[i] == top;
        g.setColour (brown.withAlpha (isTop ? 0.45f : 0.28f));
        g.fillEllipse (circleAround (places[i], 3.8f * dot));
        // A single note is its own top and takes gold, so the division by size - 1 is not reached
        // with 0.
        g.setColour (isTop ? gold : starRampColour (0.45f * (float) i / (float) (notes.size() - 1) + 0.3f));
        g.fillEllipse (circleAround (places[i], (isTop ? 2.3f : 2.0f) * dot));
    }
}

} // namespace halcyne
