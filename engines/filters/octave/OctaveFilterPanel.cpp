// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/filters/octave/OctaveFilterPanel.h"

#include "engines/filters/octave/OctaveFilterTransformer.h"
#include "theme/ControlStyles.h"

namespace halcyne
{

namespace
{
// Makes the controls of the octave filter: the general knobs, a level for each band and the switch
// between sweep and bank. The bands come from the table in OctaveFilterTransformer, so their ids
// agree with the descriptors.
constexpr int numBands = OctaveFilterBank::numBands;

const PanelControls::Colours bandColours { juce::Colour (0xffbb7722), juce::Colour (0xff995511), juce::Colour (0xffdd9933) };

/** One mark for each band. */
std::vector<float> makeDetents()
{
    // Evenly spaced from 0 to 100; with ten bands they are 11.1 percent apart. At these places
    // getWeights() in the transformer lets a single band through rather than a blend of two.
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
      knobs { controls.addKnob ("freq", "FREQ"),
              controls.addKnob ("Q", "Q", "Filter Q / impedance / resonance").withFormat ("%", 0),
              controls.addKnob ("drive", "DRIVE").withFormat ("%", 0),
              controls.addKnob ("clip", "CLIP").withFormat ("%", 0) },
      mode (controls.addToggle ("mode", {}, "Sweep (single band) or Bank (all bands)"))
{
    for (const auto& band : OctaveFilterTransformer::bandNames)
        bands.push_back (controls.addKnob (band.parameterId, band.name).withFormat ("%", 0).withColours (bandColours));

    // The frequency has to stay the first of the knobs, or another slider gets the marks and the
    // format in Hz.
    auto& frequency = knobs.front().slider;
    // The parameter remains a percentage; only its display is turned into a frequency, from a
    // share of 0..1.
    setSliderHzFormatRemapped (frequency, [] (double percent) { return OctaveFilterBank::frequencyAt (percent * 0.01); });
    setSliderDetents (frequency, makeDetents());

    // The button is made without a text and gets it here, from the value of the parameter.
    controls.watch ("mode", [this] (float value) { mode.setButtonText (value > 0.5f ? "BANK" : "SWEEP"); });
}

void OctaveFilterPanel::placeControls()
{
    placeKnobs (knobs, (int) knobs.size());
    placeKnobs (bands, numBands / 2, 1);
    mode.setBounds (334, 59, 58, 22);
}

} // namespace halcyne
