// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/delays/pitch/PitchShifterPanel.h"

#include "dsp/pitch/PitchScale.h"
#include "engines/delays/shared/DelayControls.h"
#include "plugin/transformer/AudioTransformer.h"
#include "theme/ControlStyles.h"

namespace halcyne
{

using namespace delays;

namespace
{
// Builds the pitch shifter's controls and sets them out in a fixed layout: three knobs with one
// row of boxes and a toggle beneath. The names of the scales come from the same table that the
// core and the visualiser index, in the same order, so a new scale appears here by itself.
juce::StringArray getScaleNames()
{
    juce::StringArray names;

    for (const auto& scale : pitchScales)
        names.add (scale.name);

    return names;
}
} // namespace

// SHIFT moves in whole semitones, and FINE covers what lies between them.
PitchShifterPanel::PitchShifterPanel (const Context& context)
    : EnginePanel (context, { .title = "PITCH SHIFTER" }, PanelControls::Colours::shadesOf (context.engine.getColour())),
      knobs { inWholeSteps (controls.addKnob ("shift", "SHIFT", "Pitch shift (-24 to +24 semitones)"), "st"),
              controls.addKnob ("fine", "FINE", "Fine tuning (-100 to +100 cents)").withFormat ("ct", 0),
              controls.addKnob ("formant", "FORMANT", "Formant preservation (0% = off, +100% = full preservation, -100% = inverse)")
                  .withFormat ("%", 0) },
      scale (controls.addComboBox ("scale", getScaleNames())),
      quality (controls.addComboBox ("fftsize", { "512 (fast)", "1024 (default)", "2048 (HQ)", "4096 (ultra)" })),
      chords (controls.addToggle ("chords", "CHORDS", "Harmonic reshaping - snaps all frequencies to the selected scale"))
{
    labelRecolouring = true;
    // The detent at zero is meant for FORMANT, found as the last knob; a knob added after it would
    // take the detent instead.
    setSliderDetents (knobs.back().slider, { 0.0f });
    scale.setTooltip ("Constrains shift to scale intervals, or selects scale for CHORDS mode");
    quality.setTooltip ("FFT window size  -  larger = better quality but more latency");

    for (auto* box : { &scale, &quality })
        box->setJustificationType (juce::Justification::centred);
}

void PitchShifterPanel::placeControls()
{
    placeKnobs (knobs, 3);
    scale.setBounds (3, 118, 80, 20);
    // One pixel higher and two taller than the boxes, so all three share a centre line at 128.
    chords.setBounds (95, 117, 56, 22);
    quality.setBounds (154, 118, 89, 20);
}

} // namespace halcyne
