// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/shared/SyncedRateKnob.h"

#include "theme/ControlStyles.h"

namespace halcyne
{

SyncedRateKnob::SyncedRateKnob (PanelControls& controls, const juce::String& rateTooltip, const juce::String& syncTooltip)
    : syncButton (controls.addToggle ("sync", "SYNC", syncTooltip)),
      knob (controls.addKnob ("rate", "RATE", rateTooltip)),
      division (controls.addDivisionBox ("beatdiv"))
{
    setSliderHzFormat (knob.slider);

    controls.watch ("sync",
                    [rate = knob, &box = division] (float value)
                    {
                        const bool isOn = value > 0.5f;
                        rate.setVisible (! isOn);
                        box.setVisible (isOn);
                    });
}

void SyncedRateKnob::setBounds (int x, int y) const
{
    knob.setBounds (x, y);
    division.setBounds (x, y + 6, 62, 22);
}

} // namespace halcyne
