// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/spectral/flow/FlowPanel.h"

namespace halcyne
{

// Sets up Flow's three knobs and two toggles, tied by id to the engine's parameters, and lays them
// out. The MELODIC toggle is the one with the id "mode".
FlowPanel::FlowPanel (const Context& context)
    : EnginePanel (context, { .title = "FLOW", .idleTint = 0.3f, .hoverTint = 0.25f }),
      decay (controls.addKnob ("decay", "DECAY", "How long the spectrum holds - 0 follows your playing")),
      width (controls.addKnob ("width", "WIDTH")), mix (controls.addKnob ("mix", "MIX")),
      freeze (controls.addToggle ("freeze", "FREEZE", "Latch the spectrum - it holds until released")),
      melodic (controls.addToggle (
          "mode",
          "MELODIC",
          "MELODIC tracks the partials as real sinusoids and holds a pitched chord; off is PHASING - everything rebuilt with random phase"))
{
    labelRecolouring = true;
}

void FlowPanel::placeControls()
{
    // The knobs go by the grid, the toggles by fixed bounds, 80 apart and 64 wide.
    placeKnobs ({ decay, width, mix }, 3, 1);
    freeze.setBounds (251, 117, 64, 22);
    melodic.setBounds (331, 117, 64, 22);
}

} // namespace halcyne
