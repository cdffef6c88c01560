// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "modulation/ModulationRoute.h"

#include <juce_graphics/juce_graphics.h>

namespace halcyne
{

inline constexpr int numModulatorsOfAKind = 4;
inline constexpr int numMidiSources = 7;
inline constexpr int numVoiceSources = 23;

/** The MIDI sources, in the order of their indices. */
enum class MidiSource
{
    pitchBend,
    modWheel,
    aftertouch,
    slide,
    expression,
    volume,
    velocity
};

/** A source's name for menus, "LFO 1" or "Pitch Bend". */
juce::String modulationSourceName (ModulationKind, int index);

/** The colour in which everything about sources of this kind is shown. */
juce::Colour modulationSourceColour (ModulationKind);

/** True for sources that swing around zero by nature, so that new routes from them are bipolar. */
bool isBipolarSource (ModulationKind, int index) noexcept;

} // namespace halcyne
