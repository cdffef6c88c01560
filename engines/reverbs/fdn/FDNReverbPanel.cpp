// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/reverbs/fdn/FDNReverbPanel.h"

namespace halcyne
{

// Builds the panel from ten knobs and a toggle, each tied by its identifier to a parameter that
// FDNReverbTransformer describes. The vector keeps the knobs in the order in which they are listed
// here, and placeControls lays them out from it, so the order here decides about the layout and
// need not follow that of the parameters.
FDNReverbPanel::FDNReverbPanel (const Context& context)
    : EnginePanel (context, { .title = "FDN REVERB" }),
      knobs { controls.addKnob ("smear", "SMEAR", "Diffusion/smearing of reflections"),
              controls.addKnob ("panorama", "PANORAMA"),
              controls.addKnob ("size", "SIZE", "Room/space size  -  affects delay times only"),
              controls.addKnob ("weave",
                                "WEAVE",
                                "How entangled the eight feedback paths are. At 100 it is a full reverb; wind it down and they "
                                "separate into independent echoes, with SIZE becoming a repeat rate"),
              controls.addKnob ("shimmer", "SHIMMER"),
              controls.addKnob ("wander", "WANDER"),
              controls.addKnob (
                  "skew", "SKEW", "Makes the room ring for longer on one side than the other. At zero both sides decay together"),
              controls.addKnob ("decay", "DECAY", "Tail length  -  short percussive to near-infinite"),
              controls.addKnob ("low", "LOW", "Low-frequency reverb EQ"),
              controls.addKnob ("high", "HIGH", "High-frequency reverb EQ") },
      reverse (controls.addToggle ("reverse", "REV"))
{
    labelRecolouring = true;
}

void FDNReverbPanel::placeControls()
{
    placeKnobs (knobs, 4);
    // Placed by hand, apart from the knobs: from 173 to 233 across and from 175 to 197 down.
    reverse.setBounds (173, 175, 60, 22);
}

} // namespace halcyne
