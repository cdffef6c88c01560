// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/filters/OctaveFilterPanel.h"

#include "engines/filters/OctaveFilterTransformer.h"
#include "theme/ControlStyles.h"

namespace halcyne
{

namespace
{
// Builds the octave filter's panel: four general knobs, one knob for each band and a button that
// switches between sweep and bank. The band knobs come from a second set of controls, which has
// its own colours but uses the same parameter tree. placeControls() puts the general knobs in one
// row and the bands in rows below.
constexpr int numBands = OctaveFilterBank::numBands;

const PanelControls::Colours bandColours { juce::Colour (0xffbb7722), juce::Colour (0xff995511), juce::Colour (0xffdd9933) };

/** One mark for each band. */
std::vector<float> makeDetents()
{
    // Spread evenly over the knob's 0 to 100, with the first and last band at the ends; five bands
    // would give 0, 25, 50, 75 and 100. It takes at least two bands, or the division is by zero.
    std::vector<float> detents;

    for (int band = 0; band < numBands; ++band)
        detents.push_back (100.0f * (float) band / (float) (numBands - 1));

    return detents;
}
} // namespace

OctaveFilterPanel::OctaveFilterPanel (const Context& context)
    : EnginePanel (context,
                   { .title = "OCTAVE FILTER",
                     .idleTint = 0.06f,
                     .hoverTint = 0.49f,
                     .titleInAccent = true,
                     .titlePlace = juce::Justification::centredLeft,
                     .margin = 0.0f }),
      bandControls (*this, theme, context.tree, context.bindings, bandColours),
      knobs { controls.addKnob ("freq", "FREQ"),
              controls.addKnob ("Q", "Q"),
              controls.addKnob ("drive", "DRIVE"),
              controls.addKnob ("clip", "CLIP") },
      mode (controls.addToggle ("mode", {}, "Sweep (single band) or Bank (all bands)"))
{
    for (const auto& band : OctaveFilterTransformer::bandNames)
        bands.push_back (bandControls.addKnob (band.parameterId, band.name));

    // Every knob gets the percent format first; the frequency knob's is replaced below, so that
    // must come later.
    for (const auto* row : { &knobs, &bands })
        for (const auto& knob : *row)
            setSliderValueFormat (knob.slider, "%", 0);

    auto& frequency = knobs.front().slider;
    // The knob holds a percentage but shows hertz. frequencyAt() is given a share, so 50 goes in
    // as 0.5.
    setSliderHzFormatRemapped (frequency, [] (double percent) { return OctaveFilterBank::frequencyAt (percent * 0.01); });
    setSliderDetents (frequency, makeDetents());
    knobs[1].slider.setTooltip ("Filter Q / impedance / resonance");

    // The button is made without a text and gets it here, from the parameter's value: 0 shows
    // SWEEP and 1 shows BANK.
    controls.watch ("mode", [this] (float value) { mode.setButtonText (value > 0.5f ? "BANK" : "SWEEP"); });
}

void OctaveFilterPanel::placeControls()
{
    // Half the bands go in each row, so an odd number would spill into a third.
    constexpr int left = 21, columnWidth = 80, rowHeight = 58, bandsPerRow = numBands / 2;

    for (int i = 0; i < (int) knobs.size(); ++i)
        knobs[(size_t) i].setBounds (left + i * columnWidth, 48);

    // The remainder is the column and the quotient the row: with four to a row, band 5 would sit
    // in column 1 of row 1, at (101, 164).
    for (int i = 0; i < (int) bands.size(); ++i)
        bands[(size_t) i].setBounds (left + i % bandsPerRow * columnWidth, 106 + i / bandsPerRow * rowHeight);

    mode.setBounds (334, 59, 58, 22);
}

} // namespace halcyne
