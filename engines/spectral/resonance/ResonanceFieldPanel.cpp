// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/spectral/resonance/ResonanceFieldPanel.h"

#include "engines/spectral/resonance/ResonanceFieldParameters.h"
#include "plugin/transformer/AudioTransformer.h"
#include "theme/ControlStyles.h"

namespace halcyne
{

// Lays out the controls at fixed places and ties them to parameters by their keys. The constructor
// fills the sections through small helpers that make a control, place it and hand it back.
// addVoicing() also sorts its controls into withMidi and withoutMidi, and the watch on "mode" lets
// applyModeVisibility() show one group and hide the other. That is why the lists are filled before
// the watch is set. The same call sets isTracking, which formatNote() reads to write V1 as a note
// name or as an interval.
ResonanceFieldPanel::ResonanceFieldPanel (const Context& context)
    : EnginePanel (context, { .title = "RESONANCE FIELD" }), bindings (context.bindings)
{
    // Decides both whether MIDI can be chosen in the mode box and whether the two toggles for the
    // synthesiser are made.
    const bool isInInstrument = ResonanceFieldParameters (context.engine.getParameters()).canPlaySynth();
    labelRecolouring = true;
    addVoicing (isInInstrument);
    addInput();
    addResonators();

    // makeDescriptors() adds these two keys for the instrument edition alone, so elsewhere there
    // is no parameter for the toggles to control.
    if (isInInstrument)
    {
        addToggle ({ 726, 164, 74, 43 },
                   "play_synth",
                   "PLAY SYNTH",
                   "Send the field's voice pitches as notes to the synthesiser in the topmost layer");
        addToggle ({ 806, 164, 74, 43 },
                   "track_poly",
                   "POLY",
                   "Off: follow one pitch (a bass line). On: follow every pitch heard (a pad or chord)");
    }

    // The value arrives as a float and is rounded to the index of the choice.
    controls.watch ("mode", [this] (float mode) { applyModeVisibility (juce::roundToInt (mode)); });
}

// boxLook is a member of this class and is destroyed before the base class and its controls. The
// boxes must let go of it first, or they would keep a pointer to a look that is gone.
ResonanceFieldPanel::~ResonanceFieldPanel()
{
    for (auto* box : boxes)
        box->setLookAndFeel (nullptr);
}

void ResonanceFieldPanel::addVoicing (bool getsNotes)
{
    const auto first =
        addKnob (cell (0, 0),
                 "v1_note",
                 "V1 NOTE",
                 "Voice 1 fundamental. FIXED: absolute pitch (60 = C3 middle C). TRACK: bipolar semitone offset (60 = 0 st).");
    // The function asks formatNote() at each call, so the text follows the mode of that moment and
    // not the one at construction.
    first.slider.textFromValueFunction = [this] (double value) { return formatNote (value); };
    first.slider.getProperties().set ("ds_hasRemap", true);
    first.slider.getProperties().set ("ds_formatExplicit", true);
    // Slider and label are listed separately, since each is shown and hidden by itself.
    withoutMidi = { &first.slider, &first.label };

    // The keys are put together from the number, as "v2_offset" and "v2_enable", and must match
    // those that makeDescriptors() builds in the same way.
    for (const auto& [voice, place] : { std::pair { 2, cell (0, 1) }, { 3, cell (0, 2) }, { 4, cell (1, 0) } })
    {
        const juce::String number (voice);
        const auto offset = addKnob (
            place, "v" + number + "_offset", "V" + number + " OFF", "Voice " + number + " pitch offset from V1 in semitones");
        // Lies inside the knob's own cell, so its place is counted from the corner of that cell.
        auto& enable = addToggle ({ place.x + 32, place.y + 2, 10, 10 }, "v" + number + "_enable", {}, "Voice " + number + " enable");
        withoutMidi.insert (withoutMidi.end(), { &offset.slider, &offset.label, &enable });
    }

    const auto glide = addKnob (cell (1, 1), "midi_glide", "GLIDE", "MIDI portamento time between notes");
    const auto bend = addKnob (cell (1, 2), "midi_pb", "PB", "MIDI pitch-bend range in semitones");
    addKnob (cell (2, 0), "fine", "FINE", "Fine pitch trim for the resonator harmonics");
    addKnob (cell (2, 1), "unison", "UNISON", "Sub-voices per voice (1 = mono, up to 7)");
    addKnob (cell (2, 2), "detune", "DETUNE", "Unison sub-voice detune spread");

    auto& mode = addBox (
        { 246, 48, 74, 13 },
        "mode",
        "FIXED = V1-V4 knobs set the notes. MIDI = incoming notes drive the resonator. TRACK = follow input pitch (V1 knob acts as semitone offset).");
    // Item ids in a JUCE combo box start at 1, because 0 means that nothing is selected; hence the
    // 1 added to the mode's index. Without notes to receive, MIDI stays in the list but can't be
    // picked.
    mode.setItemEnabled (1 + (int) ResonanceFieldParameters::Mode::midi, getsNotes);
    auto& polyphony = addBox ({ 246, 62, 74, 13 }, "midi_poly", "MIDI mode maximum polyphony");
    auto& latch = addToggle ({ 246, 76, 74, 13 }, "midi_latch", "LATCH", "Hold voices after note-off (MIDI mode only)");
    // FINE, UNISON and DETUNE are in neither list, as they apply in every mode.
    withMidi = { &glide.slider, &glide.label, &bend.slider, &bend.label, &polyphony, &latch };
}

void ResonanceFieldPanel::addInput()
{
    // The parameter has four choices but the row three buttons. OFF has none, so its value is
    // given separately.
    placeStack (cell (4, 0), controls.addRadioRowWithOff ("filter_type", { "LP", "HP", "BP" }, (int) SpectralFilter::Type::off));
    addKnob (cell (4, 1), "gate_thresh", "GATE", "Spectral gate threshold at 1 kHz, -3 dB/oct slope");
    addKnob (cell (4, 2), "shift", "SHIFT", "Spectral frequency shift in semitones-equivalent");
    addKnob (cell (5, 0), "filter_freq", "FREQ", "Filter centre frequency (BP) or cutoff (LP/HP)");
    addKnob (cell (5, 1), "filter_bw", "BW", "Filter bandwidth (BP) or transition width (LP/HP)");
    addKnob (cell (5, 2), "filter_shape", "SHAPE", "Filter edge shape: 0=rect, 1=raised-cos, 2=Gaussian");
    addKnob (cell (6, 0), "blur_amt", "BLUR", "Blur kernel half-width in FFT bins").withFormat ({}, 0);
    addKnob (cell (6, 1), "blur_shape", "BLR SH", "Blur kernel shape: 0=box, 1=raised-cos, 2=Gaussian");
    addKnob (cell (6, 2), "density", "DENSITY", "Proportion of resonators excited per frame");
    addBox ({ 566, 48, 74, 21 }, "stft_block", "STFT block size - larger = more latency, more resolution");
    addBox ({ 566, 70, 74, 21 }, "stft_hop", "STFT hop factor - higher = smoother but more CPU");
}

void ResonanceFieldPanel::addResonators()
{
    // The buttons stand in the order of the parameter's choices, here and for the stretch mode
    // below, where LIN, FLET and OCT are Linear, Fletcher and Octave.
    placeStack (cell (8, 0), controls.addRadioRow ("harm_filter", { "ALL", "EVEN", "ODD" }));
    addKnob (cell (9, 0), "harm_count", "HARM", "Number of harmonics per voice").withFormat ({}, 0);
    placeStack (cell (10, 0), controls.addRadioRow ("stretch_mode", { "LIN", "FLET", "OCT" }));
    addKnob (cell (11, 0), "stretch", "STRETCH", "Harmonic interval scale: 100% = natural");
    addBox ({ 966, 48, 74, 21 }, "quant_root", "Root note for the scale quantiser");
    addBox ({ 966, 70, 74, 21 }, "quant_scale", "Snap every harmonic above the fundamental to this scale. Off = as the law places it");

    addKnob (cell (8, 1), "mask_bw", "MASK BW", "Harmonic mask width per harmonic in FFT bins").withFormat ({}, 0);
    addKnob (cell (9, 1), "mask_shape", "MSK SH", "Harmonic mask edge shape");
    addKnob (cell (10, 1), "decay", "DECAY", "Resonator -60 dB decay time");
    addKnob (cell (11, 1), "hf_damp", "HF DMP", "Decay rolloff above this frequency");
    addKnob (cell (12, 1), "lf_damp", "LF DMP", "Decay rolloff below this frequency");
    addToggle ({ 646, 164, 74, 43 }, "freeze", "FRZ", "Hold the spectrum indefinitely");
}

//==============================================================================
EnginePanel::Knob ResonanceFieldPanel::addKnob (juce::Point<int> place,
                                                const juce::String& key,
                                                const juce::String& label,
                                                const juce::String& tooltip)
{
    // Takes a point only, since the size is the knob's own affair; toggles and boxes are given
    // whole rectangles.
    const auto knob = controls.addKnob (key, label, tooltip);
    knob.setBounds (place);
    return knob;
}

juce::Component& ResonanceFieldPanel::addToggle (juce::Rectangle<int> place,
                                                 const juce::String& key,
                                                 const juce::String& text,
                                                 const juce::String& tooltip)
{
    auto& button = controls.addToggle (key, text, tooltip);
    button.setBounds (place);
    return button;
}

/** With the parameter's own choices. */
juce::ComboBox& ResonanceFieldPanel::addBox (juce::Rectangle<int> place, const juce::String& key, const juce::String& tooltip)
{
    // Without a binding for the key, the box is still made, with one empty item, so that callers
    // can rely on the reference they get.
    juce::StringArray items { "" };

    if (const auto* binding = findParameterBinding (bindings, key))
        items = { binding->descriptor.choices.data(), (int) binding->descriptor.choices.size() };

    auto& box = controls.addComboBox (key, items);
    box.setTooltip (tooltip);
    box.setLookAndFeel (&boxLook);
    box.setBounds (place);
    // Remembered for the destructor, which takes the look away again.
    boxes.push_back (&box);
    return box;
}

void ResonanceFieldPanel::placeStack (juce::Point<int> place, const std::vector<juce::TextButton*>& buttons)
{
    // Rows are 14 pixels apart and buttons 13 high, which leaves a gap of one: from y = 48 they
    // start at 48, 62 and 76.
    for (int row = 0; auto* button : buttons)
        button->setBounds (place.x, place.y + 14 * row++, 44, 13);
}

void ResonanceFieldPanel::applyModeVisibility (int modeIndex)
{
    using Mode = ResonanceFieldParameters::Mode;
    // The index is cast directly, so the choices of "mode" must stay in the order of the enum.
    const auto mode = (Mode) modeIndex;
    isTracking = mode == Mode::track;

    for (auto* control : withMidi)
        control->setVisible (mode == Mode::midi);

    // FIXED and TRACK share these controls. Only the text of V1 differs between them.
    for (auto* control : withoutMidi)
        control->setVisible (mode != Mode::midi);
}

juce::String ResonanceFieldPanel::formatNote (double value) const
{
    constexpr int octaveOfMiddleC = 3;
    // Rounded and limited to the MIDI range first. While tracking, 7 above unisonNote reads "+7
    // st", 5 below reads "-5 st", and unisonNote itself "0 st". Otherwise 60 reads "C3". The minus
    // sign comes with the number, so only the plus has to be added.
    const int note = juce::jlimit (0, 127, juce::roundToInt (value)), interval = note - ResonanceFieldParameters::unisonNote;
    return isTracking ? (interval > 0 ? "+" : "") + juce::String (interval) + " st"
                      : juce::MidiMessage::getMidiNoteName (note, true, true, octaveOfMiddleC);
}

void ResonanceFieldPanel::paint (juce::Graphics& g)
{
    // The base class paints first, so that the lines lie on top of its background.
    EnginePanel::paint (g);
    const auto line = theme.getPaletteColour (DesignSystem::outline);

    g.setColour (line.withAlpha (0.9f));
    // The two upright lines run through the gaps between the sections: the boxes on the left end
    // at 246 + 74 = 320 and those in the middle at 566 + 74 = 640, while the last section starts
    // at 646.
    g.drawLine (323.0f, 46.0f, 323.0f, 222.0f);
    g.drawLine (643.0f, 46.0f, 643.0f, 222.0f);
    g.setColour (line.withAlpha (0.5f));
    // Parts the upper row of the last section from the lower one, and ends where its boxes do, at
    // 966 + 74 = 1040.
    g.drawLine (646.0f, 105.0f, 1040.0f, 105.0f);
}

} // namespace halcyne
