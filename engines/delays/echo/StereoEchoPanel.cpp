// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/delays/echo/StereoEchoPanel.h"

#include "engines/delays/shared/DelayControls.h"
#include "plugin/transformer/AudioTransformer.h"

namespace halcyne
{

using namespace delays;

// Creates the controls of the stereo echo and arranges them as a mirror image, left side to right
// side. Each time knob is paired with a division box through its sync toggle, and placeControls()
// puts both on the same cell. That pairing takes the first and the last entry of upperKnobs, so
// the two time knobs must stay at its ends.
StereoEchoPanel::StereoEchoPanel (const Context& context)
    : EnginePanel (context, { .title = "STEREO ECHO" }, PanelControls::Colours::shadesOf (context.engine.getColour())),
      upperKnobs { controls.addKnob ("timeL", "TIME L", "Left channel delay time").withFormat ("ms", 1),
                   controls.addKnob ("fbackL", "FBACK L", "Left channel feedback amount").withFormat ("%", 0),
                   controls.addKnob ("locut", "LO CUT", "High-pass filter on echoes - removes bass"),
                   controls.addKnob ("hicut", "HI CUT", "Low-pass filter on echoes - removes treble"),
                   controls.addKnob ("fbackR", "FBACK R", "Right channel feedback amount").withFormat ("%", 0),
                   controls.addKnob ("timeR", "TIME R", "Right channel delay time").withFormat ("ms", 1) },
      crossFeed (controls.addKnob ("xfeed", "XFEED", "Cross-feed: 0%=stereo, 100%=ping-pong").withFormat ("%", 0)),
      drive (controls.addKnob ("drive", "DRIVE", "Analog-style saturation on echo output").withFormat ("%", 0)),
      syncLeft (controls.addToggle ("syncL", "SYNC", "Sync left delay to DAW tempo")),
      syncRight (controls.addToggle ("syncR", "SYNC", "Sync right delay to DAW tempo")),
      divisionLeft (controls.addDivisionBox ("beatdivL")),
      divisionRight (controls.addDivisionBox ("beatdivR"))
{
    labelRecolouring = true;
    controls.showInTurn ("syncL", upperKnobs.front(), divisionLeft);
    controls.showInTurn ("syncR", upperKnobs.back(), divisionRight);
}

void StereoEchoPanel::placeControls()
{
    // Six columns put TIME L in column 0 and TIME R in column 5, the cells that the division boxes
    // use below. Another order or column count means changing those cells too.
    placeKnobs (upperKnobs, 6);
    // The two knobs that act on both sides take the middle columns of the second row.
    crossFeed.setBounds (cell (2, 1));
    drive.setBounds (cell (3, 1));
    divisionLeft.setBounds (divisionBoxAt (cell (0, 0)));
    divisionRight.setBounds (divisionBoxAt (cell (5, 0)));
    syncLeft.setBounds (21, 117, 45, 22);
    syncRight.setBounds (421, 117, 45, 22);
}

} // namespace halcyne
