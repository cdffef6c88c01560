// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "theme/synth/SynthStyle.h"

namespace halcyne
{

/** Draws one knob of the synthesiser's panel. */
class SynthKnobDrawing
{
public:
    // Holds the measures of a knob for one drawing: the constructor derives them all from the
    // area, the angles and the slider's properties, and draw() only reads them. The slider is kept
    // by reference and must outlive the object.
    SynthKnobDrawing (juce::Rectangle<int> area, juce::Range<float> angles, float position, const juce::Slider&);

    void draw (juce::Graphics&) const;

private:
    struct Skin;

    static const Skin& findSkin (const juce::Slider&);

    float angleAt (float proportion) const { return angles.getStart() + proportion * angles.getLength(); }
    // The glow may not pass half a unit inside the knob's radius. For a small knob with a radius
    // of 20 it is limited to 2 * (19.5 - 18.408) = 2.184 instead of 4.2.
    float getGlowWidth() const { return juce::jmin (2.1f * trackWidth, 2.0f * (radius - 0.5f - arcRadius)); }
    bool isReached (float proportion) const;
    juce::Rectangle<float> circle (float radius, juce::Point<float> middle) const;
    void strokeArc (juce::Graphics&, float radius, juce::Range<float>, float thickness) const;

    void drawWell (juce::Graphics&) const; // with the track of the arc
    void drawLamps (juce::Graphics&) const;
    void drawDetents (juce::Graphics&) const;
    void drawValueArc (juce::Graphics&) const;
    void drawCap (juce::Graphics&) const;
    void drawPointer (juce::Graphics&) const;
    void drawModulation (juce::Graphics&) const;

    const Skin& skin;
    const SynthAccent accent;
    const juce::Slider& slider;
    const juce::Point<float> centre;
    const juce::Range<float> angles;
    const float position;
    // These are initialised in the order of declaration, and each may use only those before it.
    const float radius, arcRadius, trackWidth, capRadius;
};

} // namespace halcyne
