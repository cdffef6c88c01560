// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "ui/synth/panel/binding/SynthPanelParameters.h"

#include <juce_graphics/juce_graphics.h>

namespace halcyne
{

/** What the mixer makes of an oscillator, where that explains why it is heard alone or not at all. */
enum class OscillatorBadge
{
    none,
    soloed,
    muted,
    silencedBySolo,
    asleep
};

OscillatorBadge findOscillatorBadge (const SynthPanelParameters&, int oscillator);
void paintOscillatorBadge (juce::Graphics&, juce::Rectangle<float> area, OscillatorBadge, int oscillator);

} // namespace halcyne
