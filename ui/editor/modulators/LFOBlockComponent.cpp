// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/editor/modulators/LFOBlockComponent.h"

namespace halcyne
{

// Adds a retrigger key to the modulator block, made anew for each valid LFO that gets selected.
LFOBlockComponent::LFOBlockComponent (const Context& c) : ModulatorBlockComponent (c, "LFO", ModulationKind::lfo)
{
    // Called here because a call from the base constructor would not reach this class's
    // showOwnControls.
    selectModulator (0);
}

void LFOBlockComponent::showOwnControls (const ParameterBindings& bindings)
{
    controls = std::make_unique<PanelControls> (
        *this, context.theme, context.tree, bindings, PanelControls::Colours { colour, colour, colour });
    // The old toggle went with the old controls, so the pointer must be renewed at once.
    retrigger = &controls->addToggle ("retrig", "R", "Restart LFO phase on every MIDI note-on and DAW transport start");
}

void LFOBlockComponent::resized()
{
    ModulatorBlockComponent::resized();

    if (retrigger != nullptr)
        retrigger->setBounds (getContentArea().removeFromRight (tabWidth).removeFromBottom (44).withHeight (22));
}

} // namespace halcyne
