// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/filters/FlangerPanel.h"

#include "theme/ControlStyles.h"

namespace halcyne
{

// Creates the flanger's knobs and buttons and lays them out in three columns. The constructor ties
// each control to a parameter id, and placeControls() sets fixed positions for the knobs and a row
// for the buttons. The button list takes the address of the rate control's sync button, so the
// rate control has to be built before the list.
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
    // The rate is left out, since it is a control of its own kind with a sync button.
    for (const auto& knob : { range, colour, manual, tone, width })
        setSliderValueFormat (knob.slider, "%", 1);
}

void FlangerPanel::placeControls()
{
    rate.setBounds (21, 48);
    range.setBounds (101, 48);
    colour.setBounds (181, 48);
    manual.setBounds (21, 106);
    tone.setBounds (101, 106);
    width.setBounds (181, 106);
    // Starting at 6 and 12 narrower than the panel, the row keeps the same margin on both sides.
    placeRow (buttons, { 6, 181, getWidth() - 12, 22 }, 3);
}

} // namespace halcyne
