// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/filters/VCFPanel.h"

#include "dsp/VoltageControlledFilter.h"
#include "theme/ControlStyles.h"

namespace halcyne
{

// Builds the filter's panel with two knobs between a row of modes and a row of slopes. A watcher
// on the mode parameter keeps the slope buttons' state in step with the chosen mode, and
// placeControls sets the rows from top to bottom.
VCFPanel::VCFPanel (const Context& context)
    : EnginePanel (context, { .title = "VCF" }),
      frequency (controls.addKnob ("frequency", "FREQ", "Filter cutoff frequency 20Hz-20kHz")),
      resonance (controls.addKnob ("resonance", "RESONANCE", "Resonance - self-oscillation at 100%")),
      modes (controls.addRadioRow ("mode", { "LP", "HP", "BP", "NOTCH", "COMB" })),
      slopes (controls.addRadioRow ("slope", { "6dB", "12dB", "24dB" }))
{
    setSliderHzFormat (frequency.slider);
    setSliderValueFormat (resonance.slider, "%", 1);
    labelRecolouring = true;

    controls.watch ("mode",
                    [this] (float mode)
                    {
                        // The mode arrives as a float, so it is rounded before the comparison. In
                        // comb mode the slope buttons are disabled, but the slope parameter keeps
                        // its value and applies again in the other modes.
                        const bool isComb = juce::roundToInt (mode) == (int) VoltageControlledFilter::Mode::comb;

                        for (auto* slope : slopes)
                            slope->setEnabled (! isComb);
                    });
}

void VCFPanel::placeControls()
{
    // The two knobs are centred as a block 166 wide, with 80 between their left edges.
    const int knobs = (getWidth() - 166) / 2;
    frequency.setBounds (knobs + 21, 106);
    resonance.setBounds (knobs + 101, 106);
    placeRow (modes, { 10, 52, getWidth() - 20, 22 }, 4);
    placeRow (slopes, { 10, 168, getWidth() - 20, 22 }, 4);
}

} // namespace halcyne
