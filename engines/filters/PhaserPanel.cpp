// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/filters/PhaserPanel.h"

#include "theme/ControlStyles.h"

namespace halcyne
{

// Sets up the phaser's controls: a rate control with tempo sync, four percentage knobs and a row
// of stage buttons. The constructor creates and formats them, and placeControls arranges them in
// two rows of knobs above the buttons.
PhaserPanel::PhaserPanel (const Context& context)
    : EnginePanel (context, { .title = "PHASER" }),
      rate (controls, "LFO sweep speed", "Sync rate to DAW tempo"),
      depth (controls.addKnob ("depth", "DEPTH", "Sweep range depth")),
      feedback (controls.addKnob ("feedback", "FEEDBACK", "Resonance/feedback intensity")),
      spread (controls.addKnob ("spread", "SPREAD", "Notch spread")),
      stereo (controls.addKnob ("stereo", "STEREO", "Stereo width")),
      buttons (controls.addRadioRow ("stages", { "4", "8", "12" }))
{
    // Joins the sync button to the row for layout only, so placeRow spaces it like the stage
    // buttons.
    buttons.push_back (&rate.syncButton);

    for (const auto& knob : { depth, feedback, spread, stereo })
        setSliderValueFormat (knob.slider, "%", 1);
}

void PhaserPanel::placeControls()
{
    rate.setBounds (21, 48);
    depth.setBounds (101, 48);
    feedback.setBounds (181, 48);

    // Centres a block 166 wide: a panel of 262 gives 48, so the two knobs start at 69 and 149.
    const int secondRow = (getWidth() - 166) / 2;
    spread.setBounds (secondRow + 21, 106);
    stereo.setBounds (secondRow + 101, 106);

    placeRow (buttons, { 8, 168, getWidth() - 16, 22 }, 4);
}

} // namespace halcyne
