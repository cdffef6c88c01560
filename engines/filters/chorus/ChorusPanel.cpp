// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/filters/chorus/ChorusPanel.h"

namespace halcyne
{

// Binds six knobs, a choice of voices and two mode switches to parameters by their keys, then lays
// them out. The mode switches join the radio buttons in one list, so placeControls() can fit all
// five in a single row. "widedepth" and "wide" are different parameters: a knob for the amount and
// a switch for the mode, as with "hyperdepth" and "hyper".
ChorusPanel::ChorusPanel (const Context& context)
    : EnginePanel (context, { .title = "CHORUS" }),
      rate (controls, "LFO modulation speed", "Sync rate to DAW tempo"),
      depth (controls.addKnob ("depth", "DEPTH", "Pitch modulation depth")),
      width (controls.addKnob ("width", "WIDTH", "Stereo spread of chorus voices")),
      tone (controls.addKnob ("tone", "TONE", "Brightness of chorus signal")),
      wide (controls.addKnob ("widedepth", "WIDE", "Extended stereo widening depth")),
      hyper (controls.addKnob ("hyperdepth", "HYPER", "Hyper-chorus shimmer intensity")),
      buttons (controls.addRadioRow ("voices", { "2", "3", "4" }))
{
    buttons.push_back (&controls.addToggle ("wide", "W", "Extended stereo widening mode"));
    buttons.push_back (&controls.addToggle ("hyper", "H", "Hyper-chorus shimmer mode"));
}

void ChorusPanel::placeControls()
{
    rate.setBounds (cell (0, 0));
    depth.setBounds (cell (1, 0));
    width.setBounds (cell (2, 0));
    tone.setBounds (cell (0, 1));
    wide.setBounds (cell (1, 1));
    hyper.setBounds (cell (2, 1));

    constexpr int gap = 3;
    juce::Rectangle row (6, 181, getWidth() - 12, 22);
    // Cuts its 69 pixels off the row first, so that the five buttons share what is left: 216 of a
    // panel 300 wide, after the margins and the gap.
    rate.syncButton.setBounds (row.removeFromRight (69));
    placeRow (buttons, row.withTrimmedRight (gap), gap);
}

} // namespace halcyne
