// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/spectral/filament/FilamentPanel.h"

namespace halcyne
{

// Sets up Filament's knobs and its AUTO toggle, each tied by its id to a parameter of the engine,
// and lays them out. The controls are made in the order in which the header declares the members,
// as that is the order C++ initialises them in. A watch on autoroot dims ROOT while the note is
// found automatically.
FilamentPanel::FilamentPanel (const Context& context)
    : EnginePanel (context, { .title = "FILAMENT", .idleTint = 0.3f, .hoverTint = 0.25f }),
      stretch (controls.addKnob ("stretch", "STRETCH")),
      curve (controls.addKnob ("curve", "CURVE", "0 is even respacing (bell, gong), 100 is the stiff-string law (tine, struck wire)")),
      order (controls.addKnob ("order", "ORDER", "Thins the even harmonics (right) or the odd ones (left)")),
      focus (controls.addKnob ("focus", "FOCUS", "How much of the breath, bow noise and room stays where it is")),
      root (controls.addKnob ("root", "ROOT")),
      glide (controls.addKnob ("glide", "GLIDE", "How quickly the engine follows a new note")),
      mix (controls.addKnob ("mix", "MIX")),
      autoRoot (controls.addToggle ("autoroot", "AUTO", "Find the note automatically. Turn off to set ROOT by hand"))
{
    // Both go from -100 to 100 with their neutral place in the middle.
    for (const auto& knob : { stretch, order })
        knob.slider.getProperties().set ("ds_bipolar", true);

    // Dimmed, but free to be set for when AUTO goes off.
    const auto dimRoot = [this] (float isAutomatic) {
        root.slider.setAlpha (isAutomatic > 0.5f ? 0.45f : 1.0f);
        root.label.setAlpha (root.slider.getAlpha());
    };

    controls.watch ("autoroot", dimRoot);
}

void FilamentPanel::placeControls()
{
    placeKnobs ({ stretch, curve, order, focus }, 4);
    root.setBounds (cell (0, 2));
    // Set in numbers of its own beside knobs that go by cell, so it doesn't follow if the cells
    // change.
    autoRoot.setBounds (91, 175, 64, 22);
    mix.setBounds (cell (2, 2));
    glide.setBounds (cell (3, 2));
}

} // namespace halcyne
