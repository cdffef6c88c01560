// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/delays/delay/DelayPanel.h"

#include "engines/delays/shared/DelayControls.h"

namespace halcyne
{

using namespace delays;

// Creates the delay's controls and lays them out. Ids such as "time" and "sync" tie them to the
// descriptors of DelayTransformer, so the knobs may stand here in another order than there.
DelayPanel::DelayPanel (const Context& context)
    : EnginePanel (context, { .title = "DELAY" }),
      knobs { controls.addKnob ("time", "TIME", "Delay time").withFormat ("ms", 1),
              controls.addKnob ("feedback", "FEEDBACK", "Delay feedback"),
              controls.addKnob ("sparkle", "SPARKLE", "Presence boost"),
              controls.addKnob ("smear", "SMEAR", "Cross-feed between taps"),
              controls.addKnob ("panorama", "PANORAMA", "Draws the echoes from the sides to the middle"),
              controls.addKnob ("supcom", "SUP/COM", "Sidechain duck/compress") },
      taps (controls.addRadioRow ("taps", { "1", "2", "3", "4" })),
      sync (controls.addToggle ("sync", "SYNC", "Sync delay time to DAW tempo")),
      division (controls.addDivisionBox ("beatdiv"))
{
    controls.showInTurn ("sync", knobs.front(), division);
}

void DelayPanel::placeControls()
{
    placeKnobs (knobs, 3);
    // The box lies on the cell of the TIME knob, its partner in showInTurn().
    division.setBounds (divisionBoxAt (cell (0, 0)));

    // The row is centred: of its 190 pixels the taps take 132 and sync takes 50, which leaves a
    // gap of 8.
    juce::Rectangle row ((getWidth() - 190) / 2, 181, 190, 22);
    placeRow (taps, row.removeFromLeft (132), 4);
    sync.setBounds (row.removeFromRight (50));
}

} // namespace halcyne
