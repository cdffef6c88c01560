// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/spectral/twoinput/CrossSynthesisPanel.h"

namespace halcyne
{

// Builds the control panel of the cross-synthesis engine and lays it out in fixed positions. The
// constructor adds each control under the id of the parameter it belongs to and keeps what it gets
// back; placeControls later gives those same controls their bounds. One control depends on
// another: a watcher on the mode renames the morph knob, since that knob means something else in
// each algorithm.
CrossSynthesisPanel::CrossSynthesisPanel (const Context& context)
    : EnginePanel (context, { .title = "CROSS-SYNTHESIS", .idleTint = 0.25f, .hoverTint = 0.3f }),
      mode (controls.addComboBox ("mode", { "Morph", "Swap", "iSwap", "Multiply" })), modeLabel (controls.addLabel ("MODE")),
      amount (controls.addKnob ("morph", "MORPH").withFormat ("%", 0)), tilt (controls.addKnob ("tilt", "TILT")),
      formant (controls.addKnob ("formant", "FORMANT").withFormat ("st", 1)),
      density (controls.addKnob ("density", "DENSITY").withFormat ("%", 0)),
      modifierGain (controls.addKnob ("modgain", "MOD GAIN").withFormat ("%", 0)),
      freeze (controls.addToggle ("freeze", "FREEZE", "Freeze modifier spectrum  -  latches the current envelope")),
      fftSize (controls.addCyclingKey ("fftsize",
                                       { "512", "1024", "2048", "4096" },
                                       "FFT window size  -  smaller = less latency, larger = better frequency resolution"))
{
    mode.setTooltip (
        "Cross-synthesis algorithm  -  Morph blends spectra; Swap = |B|@phaseA; iSwap = |A|@phaseB; Multiply intersects spectra");

    // One caption for each choice of the combo box, in the same order: mode 3, Multiply, shows
    // DEPTH.
    const juce::StringArray captions { "MORPH", "SWAP", "iSWAP", "DEPTH" };
    // The lambda copies the captions, because it outlives the constructor's local array.
    controls.watch ("mode", [this, captions] (float value) {
        amount.label.setText (captions[juce::roundToInt (value)], juce::dontSendNotification);
    });
}

void CrossSynthesisPanel::placeControls()
{
    mode.setBounds (13, 117, 60, 22);
    modeLabel.setBounds (6, 150, 74, 12);
    amount.setBounds (cell (1, 1));
    tilt.setBounds (cell (2, 1));
    formant.setBounds (cell (3, 1));

    freeze.setBounds (15, 175, 56, 22);
    density.setBounds (cell (1, 2));
    modifierGain.setBounds (cell (2, 2));
    fftSize.setBounds (261, 177, 44, 18);
}

} // namespace halcyne
