// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/spectral/twoinput/TwoInputPanels.h"

#include "plugin/transformer/AudioTransformer.h"

namespace halcyne
{

// Builds the control panels of the engines that take a second input. Five of them hand a table of
// rows to TwoInputKnobPanel, which makes one knob per row, in the order of the table. The spectral
// style panel makes its controls one by one, since it has a toggle besides its knobs, and lays
// them out itself in placeControls. The keys are the ids that the engines give their parameter
// descriptors, so a key has to change together with its descriptor.
TwoInputKnobPanel::TwoInputKnobPanel (const Context& context, const juce::String& title, std::initializer_list<KnobRow> rows)
    : EnginePanel (context, { .title = title })
{
    labelRecolouring = true;

    for (const auto& row : rows)
        knobs.push_back (controls.addKnob (row.key, row.label, row.tooltip).withFormat (row.unit, row.decimals));
}

// The single key is the id of the one descriptor in RingModTransformer. The depth is shown as a
// whole percentage.
RingModPanel::RingModPanel (const Context& context)
    : TwoInputKnobPanel (
        context, "RING MODULATOR", { { "depth", "DEPTH", "Ring modulation depth  -  0% dry, 100% full ring mod", "%", 0 } })
{
}

// The four keys are those of makeDescriptors in the morph engine, in the same order. SHIFT covers
// 24 semitones either way and shows one decimal, so settings between semitones can be read.
SpectralMorphPanel::SpectralMorphPanel (const Context& context)
    : TwoInputKnobPanel (context,
                         "SPECTRAL MORPH",
                         { { "morph", "MORPH", "Spectral morph  -  0% carrier, 100% modifier", "%", 0 },
                           { "shift", "SHIFT", "Shift modifier spectrum  -  semitones", "st", 1 },
                           { "smooth", "SMOOTH", "Temporal smoothing of spectral analysis", "%", 0 },
                           { "side", "SIDE", "Side channel level  -  0% pure morphed mono, 100% full stereo passthrough", "%", 0 } })
{
}

// BANDS is a plain count, so its unit is empty and it has no decimals. The two times show tenths
// of a millisecond, as whole numbers would hide the differences between short settings.
VocoderPanel::VocoderPanel (const Context& context)
    : TwoInputKnobPanel (context,
                         "VOCODER",
                         { { "bands", "BANDS", "Number of vocoder bands  -  8 robotic, 32 classic, 128 hi-def", "", 0 },
                           { "formant", "FORMANT", "Formant shift  -  changes perceived voice pitch", "st", 1 },
                           { "attack", "ATTACK", "Envelope attack  -  how fast bands respond to rising energy", "ms", 1 },
                           { "release", "RELEASE", "Envelope release  -  how fast bands respond to falling energy", "ms", 1 },
                           { "side", "SIDE", "Side channel level  -  0% pure vocoded mono, 100% full stereo passthrough", "%", 0 } })
{
}

// The rows follow the order of LiveConvolveTransformer::Parameter. TILT is the one knob here in
// decibels and with a decimal; the others are whole percentages.
LiveConvolvePanel::LiveConvolvePanel (const Context& context)
    : TwoInputKnobPanel (context,
                         "LIVE CONVOLVE",
                         { { "depth", "DEPTH", "Convolution depth  -  0% carrier, 100% full convolution", "%", 0 },
                           { "tilt", "TILT", "Spectral tilt  -  compensate convolution darkening", "dB", 1 },
                           { "smooth", "SMOOTH", "Temporal smoothing of modifier spectrum", "%", 0 },
                           { "side", "SIDE", "Side channel level  -  0% pure convolved mono, 100% full stereo passthrough", "%", 0 } })
{
}

// ATTACK starts at 0.1 ms and RELEASE rests at 1.5 ms in the engine's descriptors. Without the
// decimal, these would read as 0 and 2.
SpectralGatePanel::SpectralGatePanel (const Context& context)
    : TwoInputKnobPanel (context,
                         "SPECTRAL GATE",
                         { { "threshold", "THRESH", "Gate threshold  -  how much modifier energy opens a band", "%", 0 },
                           { "bands", "BANDS", "Number of frequency bands  -  4 broad, 32 classic, 128 detailed", "", 0 },
                           { "range", "RANGE", "Floor gain  -  0% hard gate, higher lets carrier bleed through", "%", 0 },
                           { "attack", "ATTACK", "Gate opening speed  -  fast preserves transients", "ms", 1 },
                           { "release", "RELEASE", "Gate closing speed  -  short is tight, long is flowing", "ms", 1 },
                           { "side", "SIDE", "Side channel level  -  0% pure gated mono, 100% full stereo passthrough", "%", 0 } })
{
    // The base constructor has already run and switched this on, so it has to be switched off here
    // in the body.
    labelRecolouring = false;
}

//==============================================================================
SpectralStylePanel::SpectralStylePanel (const Context& context)
    : EnginePanel (context,
                   { .title = "SPECTRAL STYLE", .idleTint = 0.45f, .hoverTint = 0.1f },
                   PanelControls::Colours::shadesOf (context.engine.getColour())),
      depth (controls.addKnob ("depth", "DEPTH").withFormat ("%", 0)),
      smooth (controls.addKnob ("smooth", "SMOOTH", "Envelope smoothness - low=broad, high=detailed").withFormat ({}, 0)),
      side (controls.addKnob ("side", "SIDE", "Stereo width from carrier signal").withFormat ("%", 0)),
      low (controls.addKnob ("rangelo", "LO", "Low frequency limit for transfer (Hz)")),
      high (controls.addKnob ("rangehi", "HI", "High frequency limit for transfer (Hz)")),
      freeze (controls.addToggle ("freeze", "FREEZE", "Freeze the modulator spectral envelope"))
{
}

void SpectralStylePanel::placeControls()
{
    // The four knobs go onto the grid together, in the order of this list and not of their
    // construction. HI is left out and gets its own cell below.
    placeKnobs ({ depth, smooth, side, low }, 3, 1);
    high.setBounds (cell (2, 2));
    // The toggle stands outside the grid at fixed pixels, from 95 to 151 across and 175 to 197
    // down. It doesn't move along when the cells change, so a new grid needs new numbers here.
    freeze.setBounds (95, 175, 56, 22);
}

} // namespace halcyne
