// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/spectral/aperture/AperturePanel.h"

namespace halcyne
{

// Ties five knobs and a toggle to the engine's parameters and lays them out. The identifiers must
// match those of the engine's descriptors. SWEEP has a cell of its own, while the other four knobs
// are placed together in the order given.
AperturePanel::AperturePanel (const Context& context)
    : EnginePanel (context, { .title = "APERTURE", .idleTint = 0.3f, .hoverTint = 0.25f }),
      low (controls.addKnob ("lo", "LO")),
      high (controls.addKnob ("hi", "HI")),
      slope (controls.addKnob ("slope", "SLOPE", "Edge taper - 0 is brickwall")),
      tilt (controls.addKnob ("tilt", "TILT")),
      sweep (controls.addKnob ("sweep", "SWEEP")),
      invert (controls.addToggle ("invert", "INVERT", "Flip the band - pass becomes notch"))
{
    labelRecolouring = true;
}

void AperturePanel::placeControls()
{
    sweep.setBounds (cell (2, 0));
    placeKnobs ({ low, high, slope, tilt }, 4, 2);
    invert.setBounds (331, 175, 64, 22);
}

} // namespace halcyne
