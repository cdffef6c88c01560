// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/dynamics/binaural/BinauralPanel.h"

namespace halcyne
{

// Creates the knobs for azimuth, elevation and width and lays them out three by one. Their ids are
// those of the descriptors in BinauralTransformer.
BinauralPanel::BinauralPanel (const Context& context)
    : EnginePanel (context, { .title = "BINAURAL" }),
      knobs { controls.addKnob ("azimuth", "AZIMUTH", "Azimuth  -  horizontal position"),
              controls.addKnob ("elevation", "ELEVATION", "Elevation  -  vertical position"),
              controls.addKnob ("width", "WIDTH", "Width  -  0%=full binaural, 100%=stereo bypass").withFormat ("%", 0) }
{
    labelRecolouring = true;
}

void BinauralPanel::placeControls()
{
    placeKnobs (knobs, 3, 1);
}

} // namespace halcyne
