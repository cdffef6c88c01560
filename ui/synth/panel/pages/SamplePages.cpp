// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/synth/panel/pages/SamplePages.h"

#include "synth/engine/SynthSource.h"
#include "ui/synth/panel/edits/SynthEdits.h"

namespace halcyne
{

// Builds the three pages for an oscillator that plays a sample: grain settings, gains of the
// partial bands, and sample processing. Most controls are bound to parameters by id, but
// time-stretch, source tempo and pitch-shift live in the synth's oscillator slot. Their keys
// therefore write through edit functions or the synth, and callbacks given to controls.follow read
// the slot back to show it. The process page serves both granular and partials modes, and swaps
// its controls by the current mode.
GrainsOverlay::GrainsOverlay (SynthPanelContext& c, int index) : OscillatorPage (c, index, "GRAINS")
{
    addKnob ("_grain_attack", "ATTACK", 10, 34);
    addKnob ("_grain_release", "RELEASE", 94, 34);
    addKnob ("_grain_pano", "PANORAMA", 178, 34);
    addKnob ("_grain_prand", "PITCH RAND", 262, 34);

    put (controls.addSwitch (idOf ("_grain_oct"), { "OCT" }, "OCT: 50% of grains shift up or down an octave"), { 348, 34, 40, 20 });
    put (controls.addSwitch (idOf ("_grain_fifth"), { "5TH" }, "5TH: 50% of grains shift up a fifth or down a fourth"),
         { 348, 58, 40, 20 });

    auto& direction = controls.addCycleKey (idOf ("_grain_dir"),
                                            parameter ("_grain_dir").getChoices(),
                                            "Grain playback direction: FORWARD, REVERSE or RANDOM (per grain)");
    // put returns the key, so it can be placed and captioned in one go. Key and caption share the
    // centre x of 200.
    addCaption (put (direction, { 145, 114, 110, 22 }), "DIRECTION", { 125, 100, 150, captionHeight });
    addPitchClassKeys();
}

// The scale parameter's index is used as a mask of twelve bits, with bit 0 for C up to bit 11 for
// B. C, E and G together are 1 + 16 + 128 = 145.
void GrainsOverlay::addPitchClassKeys()
{
    const auto scale = parameter ("_grain_scale");

    for (int pitchClass = 0; pitchClass < 12; ++pitchClass)
    {
        const int bit = 1 << pitchClass;
        const auto name = juce::MidiMessage::getMidiNoteName (pitchClass, true, false, 0);
        // XOR flips this key's bit and leaves the other eleven: from 145, pressing E (16) gives
        // 129. The index is read at the click, so changes made elsewhere in the meantime are kept.
        auto& key = controls.addKey (
            name, [scale, bit] { scale.setIndex (scale.getIndex() ^ bit); }, "Enable this pitch class for grain pitch quantise");

        // Twelve keys, 28 apart, run from 33 to 367, which leaves the same margin on both sides of
        // a width of 400.
        put (key, { 33.0f + 28.0f * (float) pitchClass, 162, 26, 22 });
        controls.follow ([&key, scale, bit] { key.setToggleState ((scale.getIndex() & bit) != 0, juce::dontSendNotification); });
    }

    // The caption belongs to the whole row and not to one key, so it takes its visibility and
    // dimming from the page itself.
    addCaption (*this, "PITCH QUANTISE (enabled notes)", { 0, 148, 400, captionHeight });
}

//==============================================================================
PartialsOverlay::PartialsOverlay (SynthPanelContext& c, int index) : OscillatorPage (c, index, "PARTIALS")
{
    // Each band is captioned with a power of two, from 1 to 128. Four bands go in a row: band 5 is
    // second in the lower one, at x 86 + 80 = 166 and y 83 + 58 = 141.
    for (int band = 0; band < numPartialBands; ++band)
        addKnob ("_partial_band" + juce::String (band),
                 juce::String (1 << band),
                 (float) (86 + 80 * (band % 4)),
                 (float) (83 + 58 * (band / 4)));

    addResetButton ("R1", 100, 93);
    addResetButton ("R.5", 50, 122);
    addResetButton ("R0", 0, 151);
}

void PartialsOverlay::addResetButton (const char* text, int percent, float y)
{
    // The percentage is of the parameter's normalised range, so 50 sets every band to 0.5. It is
    // captured by value because the key is pressed long after this method has returned.
    const auto reset = [this, percent] {
        for (int band = 0; band < numPartialBands; ++band)
            parameter ("_partial_band" + juce::String (band)).setNormalised ((float) percent / 100.0f);
    };

    put (controls.addKey (text, reset, "Reset all Harmonic Bands to " + juce::String (percent) + "%"), { 30, y, 46, 24 });
}

//==============================================================================
ProcessOverlay::ProcessOverlay (SynthPanelContext& c, int index) : OscillatorPage (c, index, "PROCESS")
{
    addKnobs();
    addStretchControls();
    addPitchShiftKeys();
}

void ProcessOverlay::addKnobs()
{
    // OFFSET and INSET are made twice, bound to the same parameters, because they sit in different
    // places in the two modes. All knobs are made up front and only shown or hidden later.
    const std::array partialsKnobs { &addKnob ("_proc_stretch", "STRETCH", 58, 101),
                                     &addKnob ("_proc_tilt", "TILT", 138, 101),
                                     &addKnob ("_proc_shift", "SHIFT", 218, 101),
                                     &addKnob ("_proc_oddeven", "ODD/EVEN", 298, 101),
                                     &addKnob ("_proc_width", "WIDTH", 58, 159),
                                     &addKnob ("_proc_air", "AIR", 138, 159),
                                     &addKnob ("_offset", "OFFSET", 218, 159),
                                     &addKnob ("_inset", "INSET", 298, 159) };
    const std::array granularKnobs { &addKnob ("_offset", "OFFSET", 58, 113), &addKnob ("_inset", "INSET", 138, 113) };

    // The arrays hold pointers and are copied into the callback, since the locals don't outlast
    // this method. Just one of the two sets is visible at a time, which matters as their places
    // overlap.
    controls.follow ([=, this] {
        for (auto* knob : partialsKnobs)
            knob->setVisible (! isGranular());

        for (auto* knob : granularKnobs)
            knob->setVisible (isGranular());
    });
}

void ProcessOverlay::addStretchControls()
{
    auto& stretch = controls.addKey (
        "TIMESTRETCH",
        [this] { setTimeStretch (context, oscillator, ! context.synth.getOscSlot (oscillator).stretchRequested); },
        "Time-stretch the loaded sample to the DAW tempo (pitch preserved). Rebuilds from the pristine master, so "
        "toggling never degrades quality. Re-toggle after a tempo change or BPM edit to re-align.");

    auto& tempo = controls.add<juce::Label>();
    tempo.setEditable (true);
    tempo.setWantsKeyboardFocus (false); // its editor has it while it is open
    tempo.setJustificationType (juce::Justification::centred);
    tempo.setTooltip ("Source loop tempo (BPM). Auto-filled from the filename; edit if wrong.");
    tempo.setColour (juce::Label::backgroundColourId, juce::Colour (0xff10151f));
    tempo.setColour (juce::Label::outlineColourId, juce::Colour (0xff3a4560));
    tempo.setColour (juce::Label::textColourId, juce::Colour (0xebffffff));
    tempo.setColour (juce::Label::textWhenEditingColourId, juce::Colours::white);
    // Text that doesn't begin with a number reads as 0, and is passed on as 0.
    tempo.onTextChange = [this, &tempo] { setSourceTempo (context, oscillator, tempo.getText().getFloatValue()); };

    put (stretch, { 105, 33, 128, 20 });
    addCaption (put (tempo, { 241, 33, 54, 20 }), "BPM", { 299, 33, 40, 20 }, juce::Justification::centredLeft);

    controls.follow ([this, &stretch, &tempo] {
        const auto slot = context.synth.getOscSlot (oscillator);
        stretch.setToggleState (slot.stretchRequested, juce::dontSendNotification);

        // Setting a label's text closes its editor, so a refresh during typing would throw the
        // user out of it. A tempo of 0 or less shows as blank, and others with one decimal: 87.46
        // shows as 87.5. No notification is sent, or the rounded text would be written back as the
        // tempo.
        if (! tempo.isBeingEdited())
            tempo.setText (slot.sourceBpm > 0.0f ? juce::String (slot.sourceBpm, 1) : juce::String(), juce::dontSendNotification);
    });
}

void ProcessOverlay::addPitchShiftKeys()
{
    // This state belongs to the synth and isn't set through a bound parameter here, so the change
    // has to be reported through onPatchChanged.
    const auto switchMode = [this] {
        context.synth.setOscGrainPitchShift (oscillator, ! context.synth.getOscSlot (oscillator).pitchShift);
        context.onPatchChanged();
    };

    // Makes the click action for one algorithm. The number is captured by value, as the argument
    // is gone by the time of the click.
    const auto chooses = [this] (int algorithm) {
        return [this, algorithm] {
            context.synth.setOscGrainPitchShiftAlgo (oscillator, algorithm);
            context.onPatchChanged();
        };
    };

    // It has no text yet, because the callback below names it after the current mode.
    auto& mode = controls.addKey ({},
                                  switchMode,
                                  "Grain playback mode. TAPE: higher notes scan the sample faster (original behaviour). P.SHIFT: all notes scan at "
                                  "one speed and the grains are pitch-shifted, so a held chord stays in sync.");
    auto& drum = controls.addKey ("DRUM",
                                  chooses (0),
                                  "P.SHIFT algorithm DRUM: dual-tap harmoniser. Lightest CPU - the default. Best on percussive material; slight "
                                  "flutter on hard transients at large shifts. Applies from the next note.");
    auto& tone = controls.addKey ("TONE",
                                  chooses (1),
                                  "P.SHIFT algorithm TONE: identity phase-locked phase vocoder (1024-point FFT). Smoother and more focused on "
                                  "sustained and tonal material; heavier CPU and transients may soften. Applies from the next note.");

    put (mode, { 105, 58, 100, 20 });
    put (drum, { 213, 58, 39, 20 });
    put (tone, { 256, 58, 39, 20 });

    controls.follow ([this, &mode, &drum, &tone] {
        const auto slot = context.synth.getOscSlot (oscillator);
        mode.setButtonText (slot.pitchShift ? "P.SHIFT" : "TAPE");

        // Any algorithm other than 0 lights TONE, so exactly one of DRUM and TONE is lit, also
        // while the mode is TAPE.
        for (const auto& [key, isLit] : { std::pair (&mode, slot.pitchShift),
                                          std::pair (&drum, slot.pitchShiftAlgo == 0),
                                          std::pair (&tone, slot.pitchShiftAlgo != 0) })
        {
            key->setToggleState (isLit, juce::dontSendNotification);
            // The page is also shown for partials, where these keys have no use and the STRETCH
            // row of knobs follows instead.
            key->setVisible (isGranular());
        }
    });
}

} // namespace halcyne
