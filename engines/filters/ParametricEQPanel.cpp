// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/filters/ParametricEQPanel.h"

#include "theme/ControlStyles.h"

namespace halcyne
{

namespace
{
// Lays out the equaliser's nine knobs as a grid of three columns and three rows, all driven by one
// table. The constructor adds a knob for each entry in table order and then formats the values by
// row, and placeControls turns each knob's index into a column and a row. Both rely on the table's
// order, so an entry that moves changes its format as well as its place.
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
    for (const auto& control : knobTable)
    {
        knobs.push_back (controls.addKnob (control.key, control.label));
        knobs.back().slider.setTooltip (control.tooltip);
    }

    // Index arithmetic picks the row: for column 1 these are knobs 1, 4 and 7, the mid band's
    // frequency, Q and gain.
    for (size_t column = 0; column < numColumns; ++column)
    {
        setSliderHzFormat (knobs[column].slider);
        setSliderValueFormat (knobs[column + numColumns].slider, {}, 2);
        setSliderValueFormat (knobs[column + 2 * numColumns].slider, "dB", 1);
    }

    labelRecolouring = true;
}

void ParametricEQPanel::placeControls()
{
    constexpr int columnWidth = 80, rowHeight = 58, gridWidth = 246;
    const int left = (getWidth() - gridWidth) / 2 + 21;

    // The remainder gives the column and the quotient the row. Knob 4 lands in column 1 of row 1,
    // at left + 80 and 48 + 58 = 106.
    for (int i = 0; i < (int) knobs.size(); ++i)
        knobs[(size_t) i].setBounds (left + i % numColumns * columnWidth, 48 + i / numColumns * rowHeight);
}

} // namespace halcyne
