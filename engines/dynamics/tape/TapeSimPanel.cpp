// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/dynamics/tape/TapeSimPanel.h"

#include "engines/dynamics/tape/TapeSimTransformer.h"
#include "theme/ControlStyles.h"

namespace halcyne
{

// Builds and places the controls of the tape machine. The constructor gives the engine's model
// slot to the base class, which brings the load key, and ties each control to a parameter by its
// id, so these ids must match the engine's descriptors. The neural switch is watched, and its
// value decides which controls can be used.
TapeSimPanel::TapeSimPanel (const Context& context, TapeSimTransformer& engine)
    : NeuralModelPanel (context, engine.getModelSlot(), { "VIVODE+RAV TAPE SIM", "Load a .nam tape model file", "Select NAM Tape Model" }),
      drive (controls.addKnob ("drive", "DRIVE")),
      saturation (controls.addKnob ("sat", "SAT")),
      bias (controls.addKnob ("bias", "BIAS", "Recording bias  -  under-biased (warm) to over-biased (clean)")),
      speed (controls.addKnob ("speed", "SPEED", "Tape speed  -  3.75 ips (lo-fi) to 30 ips (hi-fi)")),
      wow (controls.addKnob ("wow", "WOW", "Slow pitch wobble from capstan/reel eccentricity")),
      flutter (controls.addKnob ("flutter", "FLUTTER", "Fast pitch flutter from tape stiction and motor cogging")),
      bump (controls.addKnob ("bump", "BUMP", "Head bump low-frequency resonance (60-100Hz)")),
      noise (controls.addKnob ("noise", "NOISE", "Tape hiss level (louder during quiet passages)")),
      neural (controls.addToggle ("neural", "NEURAL", "Use a neural tape model (.nam file)"))
{
    // Speed is missing here because it gets a format of its own below.
    for (const auto& knob : { drive, saturation, bias, wow, flutter, bump, noise })
        knob.withFormat ("%", 0);

    setSliderTapeSpeedFormat (speed.slider);
    controls.watch ("neural", [this] (float value) { updateNeuralControls (value > 0.5f); });
}

void TapeSimPanel::updateNeuralControls (bool isNeural)
{
    // The switch alone decides this, whether or not a model is loaded.
    for (const auto& knob : { drive, saturation, bias })
        knob.setUsable (! isNeural);

    PanelControls::setUsable (loadKey, isNeural);
}

void TapeSimPanel::placeControls()
{
    placeKnobs ({ drive, saturation, bias, speed, wow, flutter, bump, noise }, 6);
    // The switch ends at x = 231 and the load key starts at 261, in the same row, so a wider
    // switch has 30 to grow into.
    neural.setBounds (175, 117, 56, 22);
    loadKey.setBounds (261, 117, 44, 22);
}

} // namespace halcyne
