// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace halcyne
{

/** The parts of the editor that look like hardware: key caps, little screens, lit text and meters. */

void drawKeyButtonBody (juce::Graphics&,
                        juce::Rectangle<float> bounds,
                        juce::Colour accent,
                        bool pressed,
                        bool lit,
                        bool hover,
                        bool enabled);

/** A key with a backlit screen and, for an arrow width above 0, a drop-down arrow beside it. Returns the screen. */
juce::Rectangle<float>
drawLcdKeyBody (juce::Graphics&, juce::Rectangle<float> bounds, bool hover, bool enabled, float arrowWidth, float frame = 3.0f);

/** A flat, light key in the colours of its state. */
void drawBrowserKeyBody (juce::Graphics&,
                         juce::Rectangle<float> area,
                         juce::Colour fill,
                         juce::Colour rim,
                         bool pressed,
                         bool enabled);

/** A sunken panel with a lit title in its corner. */
void drawInsetPanel (juce::Graphics&, juce::Rectangle<float> area, const juce::String& title, float textInset);

/** Lights the middle of a key that has no text to light. */
void drawKeyLamp (juce::Graphics&, juce::Rectangle<float> key, juce::Colour);

void drawGlowText (juce::Graphics&,
                   juce::Rectangle<float> area,
                   const juce::String& text,
                   const juce::Font&,
                   juce::Colour litColour,
                   juce::Colour normalColour,
                   bool pressed,
                   bool lit);

/** How much of a meter a linear gain fills: nothing at -60 dB, all of it at 0 dB. */
float getMeterPosition (float level);

void drawLevelMeter (juce::Graphics&, juce::Rectangle<float> bounds, float level, bool horizontal, bool highlighted);

/** Blends two colours in hue, saturation and brightness; the result is opaque. */
juce::Colour interpolateColourHSB (juce::Colour a, juce::Colour b, float proportion);

} // namespace halcyne
