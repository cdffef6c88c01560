// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/delays/granular/GranularPanel.h"

#include "engines/delays/shared/DelayControls.h"

namespace halcyne
{

using namespace delays;

// Creates the granular delay's knobs, size row and three toggles, and lays them out. Controls are
// named by keys, such as "pitch" and "size", that recur in the engine's descriptors, so the order
// here serves the screen alone and may differ from theirs. The constructor fills the lists, and
// placeControls() gives their members bounds.
GranularPanel::GranularPanel (const Context& context)
    : EnginePanel (context, { .title = "GRANULAR" }),
      knobs { inWholeSteps (controls.addKnob ("pitch", "PITCH", "Grain pitch shift"), "st"),
              controls.addKnob ("spray", "SPRAY", "Grain reach depth"),
              controls.addKnob ("density", "DENSITY", "Grain spawn rate"),
              controls.addKnob ("pitchrand", "P.RAND", "Random pitch variation"),
              controls.addKnob ("fwd", "FWD", "Mix in the forward grain stream"),
              controls.addKnob ("rev", "REV", "Mix in a parallel reverse-grain stream"),
              controls.addKnob ("smear", "SMEAR", "Per-grain pitch instability"),
              controls.addKnob ("panorama", "PANORAMA", "Stereo grain scatter"),
              controls.addKnob ("supcom", "SUP/COM", "Sidechain duck/compress"),
              controls.addKnob ("attack", "ATTACK", "Grain envelope attack time").withFormat ("s", 2),
              controls.addKnob ("release", "RELEASE", "Grain envelope release time").withFormat ("s", 2),
              inWholeSteps (controls.addKnob ("grains", "GRAINS", "Max simultaneous grains (1-24)"), {}) },
      sizes (controls.addRadioRow ("size", { "S", "M", "L", "T" })),
      octaves (controls.addToggle ("octaves", "OCT")),
      fifths (controls.addToggle ("fifths", "5THS")),
      sync (controls.addToggle ("sync", "SYNC"))
{
}

void GranularPanel::placeControls()
{
    placeKnobs (knobs, 6);

    // The row is cut from both ends: 132 px for the sizes and 45 px for sync. The 100 px between
    // them lose 8 and 4 px as gaps, which leaves 88 px for octaves and fifths. Each cut shrinks
    // row itself, so the last step must come after both.
    juce::Rectangle row ((getWidth() - 277) / 2, 181, 277, 22);
    placeRow ({ sizes[3], sizes[0], sizes[1], sizes[2] }, row.removeFromLeft (132), 4); // from tiny to large
    sync.setBounds (row.removeFromRight (45));
    placeRow ({ &octaves, &fifths }, row.withTrimmedLeft (8).withTrimmedRight (4), 4);
}

} // namespace halcyne
