// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/dynamics/autopan/AutoPanPanel.h"

namespace halcyne
{

// Creates the rate and depth controls and gives each a cell. The sync button belongs to the rate
// control, but is placed separately, centred across the panel.
AutoPanPanel::AutoPanPanel (const Context& context)
    : EnginePanel (context, { .title = "AUTO PAN" }),
      rate (controls, "LFO rate (Hz)", "Sync rate to DAW tempo"),
      depth (controls.addKnob ("depth", "DEPTH", "Pan depth (%)"))
{
    labelRecolouring = true;
}

void AutoPanPanel::placeControls()
{
    rate.setBounds (cell (0, 0));
    depth.setBounds (cell (1, 0));
    rate.syncButton.setBounds ((getWidth() - 60) / 2, 168, 60, 22);
}

} // namespace halcyne
