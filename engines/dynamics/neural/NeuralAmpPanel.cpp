// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/dynamics/neural/NeuralAmpPanel.h"

#include "engines/dynamics/neural/NeuralAmpTransformer.h"

namespace halcyne
{

// Adds three knobs to the panel for neural models, which brings the load key and the file handling
// and works on the engine's model slot. The load key has to be placed here along with the knobs.
NeuralAmpPanel::NeuralAmpPanel (const Context& context, NeuralAmpTransformer& engine)
    : NeuralModelPanel (context, engine.getModelSlot(), { "NEURAL AMP", "Load a .nam amp/cabinet model file", "Select NAM Model" }),
      knobs { controls.addKnob ("inputgain", "INPUT", "Drive level into the amp model"),
              controls.addKnob ("outputgain", "OUTPUT", "Output level after model"),
              controls.addKnob ("tone", "TONE", "Post-model tone - dark to bright").withFormat ("%", 0) }
{
}

void NeuralAmpPanel::placeControls()
{
    placeKnobs (knobs, 3);
    loadKey.setBounds (18, 117, 50, 22);
}

} // namespace halcyne
