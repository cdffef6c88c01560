// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/reverbs/blackhole/BlackholePanel.h"

namespace halcyne
{

// The ids must be those of the descriptors in BlackholeTransformer. The knobs are built in the
// order of this list and handed to placeKnobs() in it, so a change of order here also moves them
// on the panel. Gravity and size show bare numbers without a unit.
BlackholePanel::BlackholePanel (const Context& context)
    : EnginePanel (context, { .title = "DEZIVEVA" }),
      knobs { controls.addKnob ("gravity", "GRAVITY").withFormat ("", 0),
              controls.addKnob ("size", "SIZE").withFormat ("", 0),
              controls.addKnob ("predelay", "PRE-DLY", "Pre-delay before the reverb begins").withFormat ("ms", 0),
              controls.addKnob ("feedback", "FEEDBACK").withFormat ("%", 0),
              controls.addKnob ("low", "LO CUT", "High-pass corner in the feedback path - fully left is off"),
              controls.addKnob ("high", "HI CUT", "Low-pass corner in the feedback path - fully right is off"),
              controls.addKnob ("reso", "RESO").withFormat ("%", 0),
              controls.addKnob ("moddepth", "MOD").withFormat ("%", 0),
              controls.addKnob ("modrate", "MOD RT").withFormat ("%", 0) },
      freeze (controls.addToggle ("freeze", "FREEZE", "Infinite hold - input muted, modulation stopped")),
      reverse (controls.addToggle ("reverse", "REV", "Reverse mode"))
{
    labelRecolouring = true;
}

void BlackholePanel::placeControls()
{
    placeKnobs (knobs, 4);
    // The keys have fixed places with 20 pixels between them: the first ends at 93 + 60 = 153, the
    // second starts at 173. They do not move along if the knobs are laid out differently.
    freeze.setBounds (93, 175, 60, 22);
    reverse.setBounds (173, 175, 60, 22);
}

} // namespace halcyne
