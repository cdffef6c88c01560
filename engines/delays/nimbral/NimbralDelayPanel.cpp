// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/delays/nimbral/NimbralDelayPanel.h"

#include "engines/delays/shared/DelayControls.h"
#include "theme/ControlStyles.h"

namespace halcyne
{

using namespace delays;

// Creates the controls of the three-headed delay and places them on a grid of cells. The two
// levels and the high-pass stand apart as members because they go to chosen cells of the top row,
// while the other nine knobs sit in a list and are placed in its order. Two helpers give the time
// and shift knobs their detents and whole steps. The constructor calls them while it fills the
// list, so they may rely only on what is already built, such as controls.
NimbralDelayPanel::NimbralDelayPanel (const Context& context)
    : EnginePanel (context, { .title = "NIMBRAL DELAY" }),
      centreLevel (controls.addKnob ("centervol", "CENTRE VOL").withFormat ("%", 0)),
      sideLevel (controls.addKnob ("sidevol", "SIDE VOL").withFormat ("%", 0)),
      highPass (controls.addKnob ("hp", "INNER HP").withFormat ("Hz", 0)),
      lowerKnobs { addTimeKnob ("left", "L TIME", {}),
                   addTimeKnob ("center", "C TIME", "Centre tap delay - also defines feedback period"),
                   addTimeKnob ("right", "R TIME", {}),
                   controls.addKnob ("wow", "WOW", "Tape wobble: 0% = off; above zero controls rate").withFormat ("%", 0),
                   controls.addKnob ("feedback", "FEEDBACK", "Regeneration; HP min + LP max + 100% = infinite").withFormat ("%", 0),
                   controls.addKnob ("lp", "INNER LP").withFormat ("Hz", 0),
                   addShiftKnob ("lshift", "L SHIFT"),
                   addShiftKnob ("cshift", "C SHIFT"),
                   addShiftKnob ("rshift", "R SHIFT") },
      inLoop (controls.addToggle ("inloop", "IN LOOP", "On = pitch shift inside feedback loop (cascading shimmer). Off = at output only"))
{
}

EnginePanel::Knob NimbralDelayPanel::addTimeKnob (const juce::String& key, const juce::String& label, const juce::String& tooltip)
{
    const auto knob = controls.addKnob<MagneticDetentSlider> (key, label, tooltip);
    // The cast is unchecked and holds only because addKnob was given this very slider type. The
    // detents count thirty-seconds: 8 is a quarter, 32 a whole note and 48 one and a half.
    static_cast<MagneticDetentSlider&> (knob.slider).detents = { 1, 2, 4, 8, 16, 32, 48, 64, 96, 128 };
    return inWholeSteps (knob, "/32");
}

EnginePanel::Knob NimbralDelayPanel::addShiftKnob (const juce::String& key, const juce::String& label)
{
    const auto knob = controls.addKnob (key, label);
    // The one detent marks 0 st, the setting without any shift.
    setSliderDetents (knob.slider, { 0.0f });
    return inWholeSteps (knob, "st");
}

void NimbralDelayPanel::placeControls()
{
    centreLevel.setBounds (cell (1, 0));
    sideLevel.setBounds (cell (2, 0));
    highPass.setBounds (cell (5, 0));
    // The order of the list decides the places: six to a row puts the times, wow, feedback and
    // low-pass first, and the three shifts after them.
    placeKnobs (lowerKnobs, 6, 1);
    inLoop.setBounds (261, 175, 76, 22);
}

} // namespace halcyne
