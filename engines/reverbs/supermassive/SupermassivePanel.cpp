// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/reverbs/supermassive/SupermassivePanel.h"

#include "engines/reverbs/supermassive/SupermassiveCore.h"
#include "theme/ControlStyles.h"

namespace halcyne
{

namespace
{
// Builds the engine's row of keys and two rows of knobs, each made through `controls` under the
// identifier that its parameter has in the engine. The constructor creates them and keeps what it
// needs for `placeControls`, which sets their bounds later.
PanelControls::Knob showingRateInHz (PanelControls::Knob knob)
{
    // The knob still turns in percent, and the core's own formula gives the rate to show: 30 %
    // reads as 0.1 + 4.9 * 0.3 = 1.57 Hz.
    setSliderHzFormatRemapped (knob.slider, [] (double percent) { return SupermassiveCore::modRateInHz ((float) percent / 100.0f); });
    return knob;
}
} // namespace

SupermassivePanel::SupermassivePanel (const Context& context)
    : EnginePanel (context, { .title = "RAZEVARAZI" }),
      modes (controls.addRadioRow ("mode", { "GEM", "HYD", "SAG", "AQU", "PLE" })),
      sync (controls.addToggle ("sync", "SYNC")),
      upperKnobs { controls.addKnob ("delay", "DELAY"),
                   controls.addKnob ("warp", "WARP", "Delay time warping/chaos"),
                   controls.addKnob ("feedback", "FEEDBACK", "Feedback amount - infinite at 100%"),
                   controls.addKnob ("density", "DENSITY", "Echo density/diffusion") },
      lowerKnobs { controls.addKnob ("low", "LOW", "Low-frequency damping cutoff"),
                   controls.addKnob ("high", "HIGH", "High-frequency damping cutoff"),
                   controls.addKnob ("moddepth", "MOD", "Internal modulation depth"),
                   showingRateInHz (controls.addKnob ("modrate", "MOD RT", "Internal modulation rate")),
                   controls.addKnob ("width", "WIDTH", "Stereo width of reverb field") },
      division (controls.addDivisionBox ("beatdiv"))
{
    labelRecolouring = true;
    controls.showInTurn ("sync", upperKnobs.front(), division);
}

void SupermassivePanel::placeControls()
{
    // A copy, since `modes` is const; SYNC joins it to share the row.
    auto keys = modes;
    keys.push_back (&sync);
    placeRow (keys, { 6, 56, getWidth() - 12, 22 }, 2);

    placeKnobs (upperKnobs, 5, 1);
    placeKnobs (lowerKnobs, 5, 2);
    // The box lies over the first cell of the upper row, where DELAY sits, so the two must take
    // turns.
    division.setBounds (cell (0, 1).x, cell (0, 1).y + 6, 62, 22);
}

} // namespace halcyne
