// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/shared/SyncedRateKnob.h"

namespace halcyne
{

// Creates the three controls and hands the knob and the box to showInTurn under "sync", so that
// both can share one place.
SyncedRateKnob::SyncedRateKnob (PanelControls& controls, const juce::String& rateTooltip, const juce::String& syncTooltip)
    : syncButton (controls.addToggle ("sync", "SYNC", syncTooltip)),
      knob (controls.addKnob ("rate", "RATE", rateTooltip)),
      division (controls.addDivisionBox ("beatdiv"))
{
    controls.showInTurn ("sync", knob, division);
}

void SyncedRateKnob::setBounds (juce::Point<int> place) const
{
    // Both are placed whichever one shows, so switching SYNC needs no new layout.
    knob.setBounds (place);
    division.setBounds (place.x, place.y + 6, 62, 22);
}

} // namespace halcyne
