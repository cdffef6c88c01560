// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/dynamics/levelpan/LevelPanPanel.h"

namespace halcyne
{

// Builds the level and pan knobs on top of the common engine panel, and lays them out when asked;
// the knobs are tied to the engine's parameters by id.
LevelPanPanel::LevelPanPanel (const Context& context)
    : EnginePanel (context, { .title = "LEVEL/PAN", .idleTint = 0.1f, .hoverTint = 0.45f, .titleInAccent = true }),
      knobs { controls.addKnob ("level", "LEVEL").withFormat ("%", 0),
              controls.addKnob ("pan", "PAN", "Stereo pan  -  centre is 0").withFormat ({}, 0) }
{
    labelRecolouring = true;
}

void LevelPanPanel::placeControls()
{
    placeKnobs (knobs, 1);
}

} // namespace halcyne
