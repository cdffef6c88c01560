// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/filters/equaliser/ParametricEQPanel.h"

namespace halcyne
{

namespace
{
// Builds the nine knobs of the equaliser from a table and sets them out in a grid of three
// columns. The order of the table is the order on screen, so each column becomes a band.
constexpr int numColumns = 3;

struct Control
{
    const char* key;
    const char* label;
    const char* tooltip;
};

/** Row by row: frequencies, Qs and gains. */
constexpr Control knobTable[] {
    { "lo_freq", "LO FREQ", "Low shelf frequency" },
    { "mid_freq", "MID FREQ", "Mid peaking frequency" },
    { "hi_freq", "HI FREQ", "High shelf frequency" },
    { "lo_q", "LO Q", "Low shelf Q" },
    { "mid_q", "MID Q", "Mid peaking Q" },
    { "hi_q", "HI Q", "High shelf Q" },
    { "lo_gain", "LO GAIN", "Low shelf gain" },
    { "mid_gain", "MID GAIN", "Mid peaking gain" },
    { "hi_gain", "HI GAIN", "High shelf gain" },
};
} // namespace

ParametricEQPanel::ParametricEQPanel (const Context& context)
    : EnginePanel (context, { .title = "PARAMETRIC EQ" })
{
    // Each knob finds its parameter by key, so this order may differ from that of the parameters,
    // which go band by band.
    for (const auto& control : knobTable)
        knobs.push_back (controls.addKnob (control.key, control.label, control.tooltip));

    labelRecolouring = true;
}

void ParametricEQPanel::placeControls()
{
    placeKnobs (knobs, numColumns);
}

} // namespace halcyne
