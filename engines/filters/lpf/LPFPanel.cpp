// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/filters/lpf/LPFPanel.h"

namespace halcyne
{

// Makes two knobs and two rows of radio buttons for the LP/HP filter and places them. The choices
// have to stand in the order of the descriptors, since LPFTransformer works with their positions.
LPFPanel::LPFPanel (const Context& context)
    : EnginePanel (context, { .title = "LP / HP FILTER" }),
      cutoff (controls.addKnob ("cutoff", "CUTOFF")),
      resonance (controls.addKnob ("resonance", "RESONANCE")),
      modes (controls.addRadioRow ("mode", { "LP", "HP" })),
      slopes (controls.addRadioRow ("slope", { "12dB", "24dB", "36dB", "48dB" }))
{
    for (auto* button : slopes)
        button->setTooltip (button->getButtonText() + " / octave");

    labelRecolouring = true;
}

void LPFPanel::placeControls()
{
    // Half of the 88 pixels lies on each side of the middle.
    placeRow (modes, { getWidth() / 2 - 44, 60, 88, 20 });
    placeRow (slopes, { 8, 118, getWidth() - 16, 20 });
    cutoff.setBounds (cell (0, 2));
    resonance.setBounds (cell (1, 2));
}

} // namespace halcyne
