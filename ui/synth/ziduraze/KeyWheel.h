// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "synth/engine/ziduraze/StarSnap.h"

#include <juce_graphics/juce_graphics.h>

namespace halcyne
{

/** The circle of fifths with the theme as a figure in it, and the phrases as places around its centre: the route that
    is planned, the trail that was travelled, and at its head the notes that sound. */
class KeyWheel
{
public:
    using Point = juce::Point<float>;

    void setCircle (Point newCentre, float newRadius) noexcept;
    float getRight() const noexcept { return centre.x + radius; }

    /** From the centre to the far side of the names. */
    float getReach() const noexcept { return radius + 19.0f; }

    /** Once in each frame. */
    void advance (const StarSnap&) noexcept;
    void draw (juce::Graphics&, const StarSnap&) const;

private:
    float unitLength (const StarSnap&) const noexcept;
    Point starOrbitPoint (const StarSnap&, size_t phrasesAhead) const noexcept;

    void drawDial (juce::Graphics&) const;
    void drawTheme (juce::Graphics&, const StarSnap&) const;
    void drawRoute (juce::Graphics&, const StarSnap&) const;
    void drawTrail (juce::Graphics&) const;
    void drawSoundingNotes (juce::Graphics&, const StarSnap&) const;

    Point centre;
    float radius = 1.0f, wobblePhase = 0.0f;

    std::array<Point, 96> starTrail; // from the centre, in radii, so that it follows the window
    size_t starTrailCount = 0;
};

} // namespace halcyne
