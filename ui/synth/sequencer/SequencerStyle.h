// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "ui/synth/sequencer/SequencerLayout.h"

/** The colours and the plain controls that both pages of the SequencerPanel are drawn with. */
namespace halcyne::sequencerStyle
{

using Area = SequencerLayout::Area;

inline const juce::Colour background { 0xff0d0f14 }, outline { 0xff2a2f3a }, box { 0xff161a22 }, text { 0xffffffff };
inline constexpr float corner = 3.0f;

void drawBox (juce::Graphics&, Area, juce::Colour = box);
void drawOutline (juce::Graphics&, Area, juce::Colour, float thickness = 1.0f);

/** In the tracked font, squeezed a little where it is too wide. */
void drawCaption (juce::Graphics&,
                  const juce::String&,
                  Area,
                  juce::Colour,
                  float size = 12.0f,
                  juce::Justification = juce::Justification::centred);

/** A box with an outline and a caption of one colour. */
void drawKey (juce::Graphics&, Area, const juce::String& caption, juce::Colour);

/** A label at the left and its value at the right. */
void drawColumnRow (juce::Graphics&, Area, const juce::String& label, const juce::String& value, juce::Colour valueColour = text);

/** A lamp and its label. Without a colour the lamp is dark. */
void drawLampRow (juce::Graphics&, Area, const juce::String& label, bool isOn, std::optional<juce::Colour> lamp);

/** The keys of the three oscillators in the top bar. */
void drawRouteKeys (juce::Graphics&, const SequencerLayout&, const std::function<bool (int oscillator)>& isRouted);

} // namespace halcyne::sequencerStyle
