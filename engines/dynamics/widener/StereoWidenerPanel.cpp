// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/dynamics/widener/StereoWidenerPanel.h"

namespace halcyne
{

// Builds four knobs and a toggle whose identifiers match the transformer's descriptors, then lays
// them out in placeControls: the two band widths and the crossover as a group, the master width in
// a cell of its own and the toggle at fixed coordinates.
StereoWidenerPanel::StereoWidenerPanel (const Context& context)
    : EnginePanel (context, { .title = "WIDENER" }),
      low (controls.addKnob ("width_lo", "LO").withFormat ("%", 0)),
      high (controls.addKnob ("width_hi", "HI").withFormat ("%", 0)),
      crossover (controls.addKnob ("xover", "XOVER", "Crossover frequency (Hz)")),
      width (controls.addKnob ("width", "WIDTH", "Master stereo width").withFormat ("%", 0)),
      side (controls.addToggle ("side", "SIDE"))
{
    labelRecolouring = true;
}

void StereoWidenerPanel::placeControls()
{
    placeKnobs ({ low, high, crossover }, 3);
    width.setBounds (cell (1, 1));
    side.setBounds (93, 175, 60, 22);
}

} // namespace halcyne
