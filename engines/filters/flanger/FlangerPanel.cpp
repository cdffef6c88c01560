// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/filters/flanger/FlangerPanel.h"

namespace halcyne
{

// Makes a knob or button for each parameter of the flanger and lays them out. The ids are those of
// the descriptors in FlangerTransformer.cpp. The rate has to be declared before the buttons, as
// members are initialised in that order and the last button is the one that the rate owns or
// refers to.
FlangerPanel::FlangerPanel (const Context& context)
    : EnginePanel (context, { .title = "FLANGER" }),
      rate (controls, "Sweep speed", "Sync sweep rate to DAW tempo"),
      range (controls.addKnob ("range", "RANGE", "Width of the sweep")),
      colour (controls.addKnob ("color", "COLOR", "Regeneration - the character lives above two-thirds")),
      manual (controls.addKnob ("manual", "MANUAL", "Centre of the sweep; tunes the comb when MATRIX is on")),
      tone (controls.addKnob ("tone", "TONE", "Brightness of the regeneration")),
      width (controls.addKnob ("width", "WIDTH", "Stereo offset between the two sweeps")),
      buttons { &controls.addToggle ("matrix", "MATRIX", "FILTER MATRIX: freeze the sweep into a fixed comb"),
                &controls.addToggle ("invert", "INV", "Invert the wet signal for a hollow, negative flange"),
                &rate.syncButton }
{
}

void FlangerPanel::placeControls()
{
    rate.setBounds (cell (0, 0));
    range.setBounds (cell (1, 0));
    colour.setBounds (cell (2, 0));
    manual.setBounds (cell (0, 1));
    tone.setBounds (cell (1, 1));
    width.setBounds (cell (2, 1));
    // Takes the buttons in the order of their list: MATRIX, INV, sync.
    placeRow (buttons, { 6, 181, getWidth() - 12, 22 }, 3);
}

} // namespace halcyne
