// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/filters/phaser/PhaserPanel.h"

namespace halcyne
{

// Creates the phaser's knobs and stage buttons under the ids of their parameters, and places them
// in two rows of knobs above one row of buttons.
PhaserPanel::PhaserPanel (const Context& context)
    : EnginePanel (context, { .title = "PHASER" }),
      rate (controls, "LFO sweep speed", "Sync rate to DAW tempo"),
      depth (controls.addKnob ("depth", "DEPTH", "Sweep range depth")),
      feedback (controls.addKnob ("feedback", "FEEDBACK", "Resonance/feedback intensity")),
      spread (controls.addKnob ("spread", "SPREAD", "Notch spread")),
      stereo (controls.addKnob ("stereo", "STEREO", "Stereo width")),
      buttons (controls.addRadioRow ("stages", { "4", "8", "12" }))
{
    // The sync button belongs to the rate knob but is placed in the row after the stage buttons.
    buttons.push_back (&rate.syncButton);
}

void PhaserPanel::placeControls()
{
    rate.setBounds (cell (0, 0));
    depth.setBounds (cell (1, 0));
    feedback.setBounds (cell (2, 0));
    // Half a cell in, so that two knobs sit centred below three.
    spread.setBounds (cell (0.5, 1));
    stereo.setBounds (cell (1.5, 1));
    placeRow (buttons, { 8, 168, getWidth() - 16, 22 }, 4);
}

} // namespace halcyne
