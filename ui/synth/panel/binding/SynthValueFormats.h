// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "ui/synth/panel/binding/SynthPanelParameters.h"

#include <juce_gui_basics/juce_gui_basics.h>

namespace halcyne
{

class Transport;

/** Gives a knob of the synthesiser the text that its unit alone can't: seconds for a percentage, words for a count, a
    note's name, a length in bars. Knobs of other parameters stay as they are.

    The texts go on reading the parameters and the transport.
*/
void applySynthValueFormat (juce::Slider&, const juce::String& id, const SynthPanelParameters&, const Transport&);

/** "2 bars", "3/8 bar", or "0.01 bars" where no simple fraction comes near. */
juce::String formatBars (double beats, double beatsPerBar);

} // namespace halcyne
