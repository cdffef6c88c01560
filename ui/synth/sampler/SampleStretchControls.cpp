// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/synth/sampler/SampleStretchControls.h"

#include "processor/TransformerProcessor.h"
#include "theme/ControlStyles.h"
#include "theme/DesignSystem.h"

namespace halcyne
{

namespace
{
using Parameter = SampleParameter;

// Builds the stretch column of a sample's panel and keeps it in step with the parameters. The
// stretch key and the tempo field change parameters, and the watches set in the constructor answer
// with refresh(). That method derives from getStretchMode() what is visible and usable, then fills
// in the readouts. shownTempo remembers the text last put in the tempo field, so that enterTempo()
// can tell typing from looking. The order of these texts has to follow the values of StretchMode,
// which index them.
constexpr std::array stretchModeTexts { "OFF", "PITCH", "BPM", "BOTH" };
} // namespace

// The members are initialised in the order of the class, so isInstrument has to stay ahead of
// stretchKey, as addStretchKey() reads it. The link is kept by reference and must outlive this
// object.
SampleStretchControls::SampleStretchControls (
    juce::Component& panel, PanelControls& controls, const SampleLink& linkToUse, PanelControls::Knob speedKnob, bool isFullPanel)
    : link (linkToUse), isInstrument (link.processor.isInstrument()), isFull (isFullPanel), speed (speedKnob),
      shift (controls.addKnob<DetentSlider> ("shift_st", "SHIFT").withFormat ("st", 0)), stretchKey (addStretchKey (controls)),
      fftKey (controls.addCyclingKey (
          "fft_size", { "512", "1024", "2048", "4096" }, "Stretch FFT size: smaller=less latency, larger=better quality")),
      rootReadout (controls.addLabel ({})), tempoCaption (controls.addLabel ("ORIG:")), hostTempoReadout (controls.addLabel ({}))
{
    shift.slider.setRange (shift.slider.getRange(), 1.0);
    setSliderDetents (shift.slider, { 0.0f });
    tempoCaption.setJustificationType (juce::Justification::centredRight);
    setUpTempoField (panel);

    rootReadout.setBounds (246, 63, 74, 14);
    tempoCaption.setBounds (246, 79, 36, 14);
    tempoField.setBounds (284, 79, 36, 14);
    hostTempoReadout.setBounds (246, 95, 74, 14);
    shift.setBounds (261, 106);
    fftKey.setBounds (261, 166, 44, 18);
    stretchKey.setBounds (253, 186, 60, 22);

    // The value handed over is ignored, because refresh() reads several parameters together: the
    // mode depends on both stretchOn and stretchMode.
    for (const auto parameter : { Parameter::stretchOn, Parameter::stretchMode, Parameter::originalBpm })
        controls.watch (link.keyOf (parameter), [this] (float) { refresh(); });
}

juce::TextButton& SampleStretchControls::addStretchKey (PanelControls& controls)
{
    if (! isInstrument)
        return controls.addToggle ("stretch_on", "STRETCH", "Enable time-stretch to match DAW tempo");

    return controls.addKey ({}, "Playback mode: OFF (vinyl) / PITCH / BPM / BOTH", [this] {
        // The modes come round in turn: BOTH is 3, so 4 % 4 gives 0, which is OFF and also clears
        // stretchOn. From OFF the next is 1, which sets it.
        const int next = ((int) getStretchMode() + 1) % (int) stretchModeTexts.size();
        link.set (Parameter::stretchMode, (float) next);
        link.set (Parameter::stretchOn, next != 0 ? 1.0f : 0.0f);
    });
}

void SampleStretchControls::setUpTempoField (juce::Component& panel)
{
    using Field = juce::TextEditor;
    const auto text = link.theme.getPaletteColour (DesignSystem::labelText);

    tempoField.setInputRestrictions (3, "0123456789");
    tempoField.setSelectAllWhenFocused (true);
    tempoField.setJustification (juce::Justification::centred);
    tempoField.setIndents (2, 0);
    tempoField.setBorder (juce::BorderSize (1));
    tempoField.setFont (link.theme.getRegularFont11());
    tempoField.setColour (Field::backgroundColourId, juce::Colours::transparentBlack);
    tempoField.setColour (Field::outlineColourId, sampleAccent);
    tempoField.setColour (Field::focusedOutlineColourId, sampleAccent);
    tempoField.setColour (Field::textColourId, text);
    tempoField.setColour (Field::highlightedTextColourId, text);
    tempoField.setColour (juce::CaretComponent::caretColourId, text);
    tempoField.onFocusLost = [this] { enterTempo(); };
    // Giving the focus away leads to enterTempo() again through onFocusLost. No parameter is
    // written that time, as the field already shows shownTempo.
    tempoField.onReturnKey = [this] {
        enterTempo();
        tempoField.giveAwayKeyboardFocus();
    };

    panel.addAndMakeVisible (tempoField);
}

/** A text that was only looked at is not entered: it has lost the fraction of a detected tempo. */
void SampleStretchControls::enterTempo()
{
    const auto text = tempoField.getText();

    // A detected 127.6 is shown as 128, and leaving that text alone keeps the 127.6. A number out
    // of range is dropped, and the next line puts the current tempo back.
    if (const int bpm = text.getIntValue(); text != shownTempo && bpm >= lowestSampleBpm && bpm <= highestSampleBpm)
        link.set (Parameter::originalBpm, (float) bpm);

    tempoField.setText (shownTempo = getTempoText(), false);
}

StretchMode SampleStretchControls::getStretchMode() const
{
    return toStretchMode (isInstrument ? link.getInt (Parameter::stretchMode) : -1, link.getInt (Parameter::stretchOn) > 0);
}

juce::String SampleStretchControls::getTempoText() const
{
    const auto sample = link.player.getSampleBuffer();
    const float given = link.get (Parameter::originalBpm);
    // A tempo given as 1 or more goes before the detected one. With 0 given and no sample the
    // result is 0, shown as dashes.
    const int bpm = juce::roundToInt (given >= 1.0f || sample == nullptr ? given : sample->detected.bpm);
    return bpm > 0 ? juce::String (bpm) : "--";
}

juce::String SampleStretchControls::getRootText() const
{
    // An instrument's own root note, 0 included, goes before the detected one; a negative value
    // means that none is given.
    if (const int given = isInstrument ? link.getInt (Parameter::rootNote) : -1; given >= 0)
        return getMidiNoteName (given);

    const auto sample = link.player.getSampleBuffer();
    return sample != nullptr && sample->detected.rootNote >= 0 ? sample->detected.keyName : juce::String::fromUTF8 ("—");
}

void SampleStretchControls::refresh()
{
    const auto mode = getStretchMode();
    const bool stretches = mode != StretchMode::off;

    if (isInstrument)
    {
        stretchKey.setButtonText (stretchModeTexts[(size_t) mode]);
        stretchKey.setToggleState (stretches, juce::dontSendNotification);
    }

    speed.setUsable (! stretches);
    shift.setVisible (stretches);
    fftKey.setVisible (stretches);
    hostTempoReadout.setVisible (stretches && ! isFull);

    for (auto* readout : std::initializer_list<juce::Component*> { &rootReadout, &tempoCaption, &tempoField })
        readout->setVisible (stretches || isFull);

    const int hostBpm = juce::roundToInt ((float) link.player.getDisplay().hostBpm);
    hostTempoReadout.setText ("DAW: " + juce::String (hostBpm) + " bpm", juce::dontSendNotification);
    rootReadout.setText ("ROOT: " + getRootText(), juce::dontSendNotification);

    // While the field has the focus its text is left alone, or a refresh would wipe out a
    // half-typed number.
    if (! tempoField.hasKeyboardFocus (true))
        tempoField.setText (shownTempo = getTempoText(), false);
}

} // namespace halcyne
