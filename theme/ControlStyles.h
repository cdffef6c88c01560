// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

#include <array>
#include <vector>

namespace halcyne
{

/** How a control shows its value and what distinguishes it from its siblings. These functions touch only the control;
    those that also install the theme belong to DesignSystem. */

void setSliderValueFormat (juce::Slider&, const juce::String& unit, int decimals);

/** The same, but a later binding to a parameter puts that parameter's format in its place. */
void installValueFormat (juce::Slider&, const juce::String& unit, int decimals);

void setSliderHzFormat (juce::Slider&);

/** For sliders whose value stands for a frequency that the function works out. */
void setSliderHzFormatRemapped (juce::Slider&, std::function<double (double)> remap);

/** For sliders in percent that stand for a tape's speed in inches per second. */
void setSliderTapeSpeedFormat (juce::Slider&);

/** Marks around the knob, at values in the slider's own units; DetentSliders also snap to them. */
void setSliderDetents (juce::Slider&, const std::vector<float>& values);

/** Where these marks are, as proportions of the range. */
std::vector<double> getDetentPositions (const juce::Slider&);

/** The control never takes the keyboard, so that Return, Space and the arrows stay the host's after it was used. */
void leaveKeysToHost (juce::Component&);

void setKnobColours (juce::Slider&, juce::Colour accent, juce::Colour arcStart, juce::Colour arcEnd);
void setButtonAccent (juce::Button&, juce::Colour);
void setDarkKeyStyle (juce::Button&, juce::Colour accent, juce::Colour offText);
void styleLcdTextEditor (juce::TextEditor&);

inline const juce::Colour textShadowColour { 0xff101820 };

/** A soft shadow, 0..1, on which a white label can be read over a light ground; a white one does that for a dark label. */
void setLabelShadow (juce::Label&, float strength, juce::Colour = textShadowColour);

/** The same under any text. It stays within the room. */
void drawTextShadow (juce::Graphics&,
                     const juce::GlyphArrangement& text,
                     juce::Rectangle<int> room,
                     float strength,
                     juce::Colour = textShadowColour);

juce::String formatHz (double value);

/** Percent of a tape machine's range, in inches per second. */
juce::String formatTapeSpeed (double percent);

/** The value with this many decimals, or a whole number for 0, and the unit behind a blank. */
juce::String formatValue (double value, int decimals, const juce::String& unit);

/** What the slider shows of its current value. */
juce::String getSliderValueText (juce::Slider&);

/** Four companions of a colour, for the lines of a visualiser. */
std::array<juce::Colour, 4> deriveAccentColours (juce::Colour base);

/** Reads a colour that a component property holds as hexadecimal text. */
juce::Colour getColourProperty (const juce::Component&, const juce::Identifier&, juce::Colour fallback);
void setColourProperty (juce::Component&, const juce::Identifier&, juce::Colour);

} // namespace halcyne
