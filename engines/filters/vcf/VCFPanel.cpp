// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/filters/vcf/VCFPanel.h"

#include "dsp/VoltageControlledFilter.h"

namespace halcyne
{

VCFPanel::VCFPanel (const Context& context)
    : EnginePanel (context, { .title = "VCF" }),
      frequency (controls.addKnob ("frequency", "FREQ", "Filter cutoff frequency 20Hz-20kHz")),
      resonance (controls.addKnob ("resonance", "RESONANCE", "Resonance - self-oscillation at 100%")),
      modes (controls.addRadioRow ("mode", { "LP", "HP", "BP", "NOTCH", "COMB" })),
      slopes (controls.addRadioRow ("slope", { "6dB", "12dB", "24dB" }))
{
    labelRecolouring = true;

    // The mode arrives as a float and is rounded before the comparison, as an exact match with a
    // whole number could fail. The buttons must stand in the order of the filter's Mode enum.
    controls.watch ("mode",
                    [this] (float mode) {
                        const bool isComb = juce::roundToInt (mode) == (int) VoltageControlledFilter::Mode::comb;

                        // Set in both directions, so that leaving the comb gives the slope buttons
                        // back.
                        for (auto* slope : slopes)
                            slope->setEnabled (! isComb);
                    });
}

void VCFPanel::placeControls()
{
    frequency.setBounds (cell (1, 1));
    resonance.setBounds (cell (2, 1));
    // Both rows keep 10 pixels free at the left and the right, whatever the width of the panel.
    placeRow (modes, { 10, 52, getWidth() - 20, 22 }, 4);
    placeRow (slopes, { 10, 168, getWidth() - 20, 22 }, 4);
}

} // namespace halcyne
