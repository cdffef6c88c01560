// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/dynamics/compressor/CompressorPanel.h"

namespace halcyne
{

// Builds six knobs from the ids in the compressor's descriptors, so an id must change in both
// places. The order of the list is the order in which they are placed; ratio and release set their
// own format.
CompressorPanel::CompressorPanel (const Context& context)
    : EnginePanel (context, { .title = "COMPRESSOR" }),
      knobs { controls.addKnob ("thresh", "THRESH"),
              controls.addKnob ("ratio", "RATIO").withFormat (":1", 1),
              controls.addKnob ("knee", "KNEE"),
              controls.addKnob ("attack", "ATTACK"),
              controls.addKnob ("release", "RELEASE").withFormat ("ms", 0),
              controls.addKnob ("makeup", "GAIN") }
{
    labelRecolouring = true;
}

void CompressorPanel::placeControls()
{
    placeKnobs (knobs, 6, 1);
}

} // namespace halcyne
