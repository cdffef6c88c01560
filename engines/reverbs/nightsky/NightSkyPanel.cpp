// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/reverbs/nightsky/NightSkyPanel.h"

#include "engines/reverbs/nightsky/NightSkyCore.h"
#include "theme/ControlStyles.h"

namespace halcyne
{

// Builds the knobs of the reverb, each tied by its key to a parameter of the engine, and gives the
// modulation rate a readout in hertz. The order of the list is also the order in which the knobs
// are placed.
NightSkyPanel::NightSkyPanel (const Context& context)
    : EnginePanel (context, { .title = "DIDOZUR" }),
      knobs { controls.addKnob ("decay", "DECAY", "Reverb tail length"),
              controls.addKnob ("size", "SIZE", "Room/space size"),
              controls.addKnob ("shimmer", "SHIMMER", "How much of the tail comes back backwards, in grains"),
              controls.addKnob ("tone", "TONE", "Darkens the reverb tail"),
              controls.addKnob ("texture", "TEXTURE", "Granularity of reverb texture"),
              controls.addKnob ("moddepth", "MOD", "Pitch modulation depth"),
              controls.addKnob ("low", "LOW", "Low-frequency EQ boost/cut"),
              controls.addKnob ("high", "HIGH", "High-frequency EQ boost/cut"),
              controls.addKnob ("modrate", "MOD RT", "Pitch modulation rate") }
{
    labelRecolouring = true;
    // The rate knob has to stay last in the list, as it is found by its position. The readout uses
    // the core's own formula, so both agree: 30% shows as 1.235 Hz.
    setSliderHzFormatRemapped (knobs.back().slider, [] (double percent) { return NightSkyCore::modRateInHz ((float) percent / 100.0f); });
}

} // namespace halcyne
